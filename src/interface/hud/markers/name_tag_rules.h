// Whose name tag the player may see, and when it opens to show all that it knows.
#pragma once

struct TagSituation {
  bool isTeammate = false;
  bool isInView = true;  // alive, ahead of the camera and drawn
  bool isBehindWall = false;
  float distance = 0, angle = 0;  // from the camera and its crosshair
  bool isSpotted = false, isHeldInAim = false, isUnderCrosshair = false;
  bool wasJustSeen = false;
  bool isViewerAlive = true, isViewersKiller = false;
  bool modeShowsEnemies = true;
  float teammateRangeThroughWalls = 200;
};

// One that lingers or shows through a wall does not count as seen.
enum class TagVisibility { Hidden, Shown, Seen };
TagVisibility NameTagVisibility(const TagSituation& tag);

struct TagFocus {
  bool isTeammate = false;
  float distance = 0, angle = 0;
  float fullAngle = 0;                // within which a tag at this distance opens
  bool isAssistElsewhere = false;     // the aim assist holds another robot
  bool isAssistedRobotAside = false;  // which lies beyond that angle
};
bool IsHovered(const TagFocus& tag);
