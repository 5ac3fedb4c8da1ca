/*
 * Judges from plain facts alone whether a tag is hidden, shown or seen, and whether it may open;
 * the first test that applies decides.
 */
#include "hud/markers/name_tag_rules.h"

static TagVisibility ShownIf(bool condition) {
  return condition ? TagVisibility::Shown : TagVisibility::Hidden;
}

TagVisibility NameTagVisibility(const TagSituation& tag) {
  constexpr float Near = 40, Abreast = 90;
  if (!tag.isInView || !(tag.isTeammate || tag.modeShowsEnemies)) return TagVisibility::Hidden;
  if (!tag.isViewerAlive && tag.isViewersKiller) return TagVisibility::Hidden;
  if (tag.isBehindWall)
    return ShownIf(tag.isTeammate && (tag.distance < tag.teammateRangeThroughWalls || tag.wasJustSeen));
  if (!tag.isViewerAlive) return TagVisibility::Hidden;
  if (tag.isUnderCrosshair) return TagVisibility::Seen;
  // An enemy out at 60, neither spotted nor held in aim, only lingers if it was just seen.
  if (!(tag.isTeammate || tag.isSpotted || tag.distance < Near || tag.isHeldInAim))
    return ShownIf(tag.wasJustSeen);
  return tag.angle < Abreast ? TagVisibility::Seen : TagVisibility::Hidden;
}

bool IsHovered(const TagFocus& tag) {
  constexpr float Beside = 25;
  // A mate at 20 opens at whatever angle, even while the aim assist holds another robot.
  if (tag.isTeammate && tag.distance < Beside) return true;
  return tag.angle < tag.fullAngle &&
         (!tag.isAssistElsewhere || (tag.isTeammate && tag.isAssistedRobotAside));
}
