/*
 * Chooses the distance, height, sideways shift and share of roll with which the camera follows a
 * robot. First person and then the player's custom settings return early; otherwise SizesOfKind
 * gives a base by legs, rotor, wings or none of them, and the movement part scales, replaces and
 * shifts it.
 */
#include "camera/follow_sizes.h"

#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/turret.h"
#include "core/ui_settings.h"
#include "robot/player.h"
#include "tuning/camera_settings.h"
#include "tuning/game_settings.h"

bool IsInFirstPerson(const Player& robot) {
  return UISettings::Current().fpsMode && robot.isMine;
}

static FollowSizes SizesOfKind(const Player& robot, float usualSideways) {
  const Body& body = *robot.body;
  const Turret& turret = *robot.turret;
  const CameraSettings& settings = GameSettings::Camera();
  // Legs are asked for first and take their distance from the robot's own height: 3 high, with a
  // factor of 2 and 1 added, gives 7 before the body's multiplier.
  if (robot.HasLegs())
    return {
        (robot.dimensionsCached.y * settings.legYCamDistancePlayerHeightFactor + settings.legCamDistanceAdd) *
            body.legCameraDistanceMultiplier,
        (settings.legYCamHeight + turret.cameraFollowHeightAdd) * body.legCameraHeightMultiplier, 0, 0};

  const float distance = body.cameraFollowDistance * turret.cameraFollowDistanceMultiplier;
  const float height =
      body.cameraFollowHeight * turret.cameraFollowHeightMultiplier + turret.cameraFollowHeightAdd;
  // A body distance of 5 and a turret multiplier of 1.2 give 6; a rotor makes that 9, wings 9.5.
  if (robot.HasRotor()) return {distance * 1.5f, height + 1, 0, 0.5f};
  if (robot.HasWings()) return {distance * 1.5f + 0.5f, height + 0.5f, usualSideways, 0};
  return {distance, height, usualSideways, 0};
}

FollowSizes FollowSizesOf(const Player& robot, float usualSideways) {
  // Long legs sway: from the middle, the own turret would hang into the picture. Tall ones raise the eye.
  if (const Body& body = *robot.body; IsInFirstPerson(robot))
    return {body.fpsFollowDistance, body.fpsFollowHeight + robot.turret->cameraFollowHeightAdd,
            body.fpsSideways + robot.movement->camSidewaysAdd, 0};
  // Neither the multipliers below nor the doubled distance in the spawn box touch these.
  if (const UISettings& chosen = UISettings::Current(); chosen.customCameraSettings)
    return {chosen.cameraDistance, chosen.cameraHeight, chosen.sidewaysCamera,
            chosen.attachCameraToBotPercentage};

  const Movement& movement = *robot.movement;
  FollowSizes sizes = SizesOfKind(robot, usualSideways);
  sizes.distance *= movement.camDistanceMultiplier * (robot.InSpawnBox() ? 2 : 1);
  sizes.height *= movement.camHeightMultiplier;
  // An override replaces the scaled sizes outright and keeps only rollShare. If several entries
  // match, the last one wins.
  for (const OverrideCam& entry : movement.overrideCams)
    if (int(entry.bodyType) == robot.body->customizationID)
      sizes = {entry.camDistance, entry.camHeight, entry.camSideways, sizes.rollShare};
  // Added after the overrides, so it shifts their sideways value too: 1 with 0.5 added and a leg
  // multiplier of 2 ends at 3.
  sizes.sideways += movement.camSidewaysAdd;
  if (movement.legs) sizes.sideways *= robot.body->legCameraSidewaysMultiplier;
  if (!robot.isMine) sizes.rollShare = 0;
  return sizes;
}
