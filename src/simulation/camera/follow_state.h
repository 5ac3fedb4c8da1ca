// What the follow camera knows, by concern. Fields are authored in content/tuning/CarSmoothFollow.json.
#pragma once
#include <optional>

#include "base/curve.h"
#include "base/members.h"
#include "camera/camera_boom.h"
#include "objects/ref.h"
#include "robot/aim.h"

class CarGun;
class Player;

struct FollowPlacement {
  MEMBERS(FollowPlacement);
  FIELD(float, globalVehicleDistanceOffset) = 1.3f;
  FIELD(float, distanceMultiplier) = 0;  // metres for each metre a second
  FIELD(float, sidewaysCamera) = 1;
  FIELD(float, nearClipPlane) = 0.1f;
  FIELD(Vector3, cameraFollowVehicleOffset);         // of the pivot; turns with the look
  FIELD(Vector3, cameraFollowStuckToVehicleOffset);  // turns with the robot
  FIELD(Curve, upInTurretSpaceRotationCurve);

  Ref<Player> activePlayerLookingAt;
  bool cameraCloseToVehicle = false;  // a wall or roof has pushed it so near that the robot should fade
};

// What the view from behind carries from one frame to the next. Follow and EaseLean move it on, once in each;
// what is const only asks where the camera would be.
struct FollowDamping {
  std::optional<CameraBoom> boom;  // none after a cut: the next frame owes nothing to the last
  Rotation playerRotationDampedForAttachZ;
  Pose poseWithoutAdjustments;  // looks along the aim, and is not shaken
  Vector3 posLastTimeAlive;
  float upInTurretSpaceValue = 0;                              // the share of the robot's roll
  float currentAddZAttach = 0, currentAddZAttachVelocity = 0;  // degrees by which the horizon leans
};

struct LookState {
  Rotation angleOffset, lerpedAngleOffset;  // where the player looks, in the world and without recoil
  Vector3 lookDelta, lookDeltaSpeed;        // degrees in this frame and in a second
};

// For guns and the crosshair.
struct SightView {
  Ref<Player> playerAimingOn;  // the living robot right under the crosshair
  Vector3 centerAimedOn;       // where that was then
  bool aimsAtTeammate = false;
  bool aimsAtNoEnemy = false;  // nor close past one
  float currentGunRange = 0;
  float crosshairAlpha = 1;
  Vector2 fpLookDelta;              // pixels by which the first-person crosshair has left the middle
  float localPositionInAdsPct = 0;  // how far the camera has moved into the sights
  bool hideGun = false, cameraCloseEnoughToAim = false;
};

// The way from behind the robot into its sights, and back.
struct SightEntry {
  float timeEntered = 0, leanBefore = 0;  // of the other view
  Ref<CarGun> gunInSights;
  Vector3 localCamPositionWhenStartedAiming;
  float glideRange = 1;  // from where the eye is going to what lay under the crosshair
  Vector3 lerpedEulerAngles, fpAimAngles;
};

struct DeathView {
  MEMBERS(DeathView);
  FIELD(float, deathCamFOVMultiplier) = 1;
  Ref<Player> killerPlayer, spectatingPlayer;
  bool killerPlayerDied = false;
  bool isSpectator = false;  // the player chose to watch instead of play
};
