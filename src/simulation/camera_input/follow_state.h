// What the follow camera knows, by concern. Fields are authored in content/tuning/CarSmoothFollow.json.
#pragma once
#include "base/curve.h"
#include "base/members.h"
#include "objects/ref.h"
#include "player/aim.h"

class Player;
class RigidBody;

struct FollowPlacement {
  MEMBERS(FollowPlacement);
  FIELD(float, globalVehicleDistanceOffset) = 1.3f;
  // Length asked of the boom per unit of the robot's speed; at 0, speed adds nothing.
  FIELD(float, distanceMultiplier) = 0;
  FIELD(float, sidewaysCamera) = 1;
  FIELD(float, nearClipPlane) = 0.1f;
  // Turns with the view, the next one with the robot.
  FIELD(Vector3, cameraFollowVehicleOffset);
  FIELD(Vector3, cameraFollowStuckToVehicleOffset);
  // Read at the roll in quarter turns, folded back past 90 degrees, then scaled by 90: a roll of
  // 150 reads it at 1/3.
  FIELD(Curve, upInTurretSpaceRotationCurve);
  float cameraFollowDistance = 0, cameraFollowHeight = 2;

  Vector3 posLastFrame;
  Rotation rotationBeforeShake;
  bool cameraOnCollider = false, cameraCloseToVehicle = false;
};

struct LookState {
  // The second eases after the first; in the sights both are set to the same angles.
  Rotation angleOffset, lerpedAngleOffset;  // where the player looks, in the world
  // Pitch and yaw in degrees: the first is this frame's turn, the second collects until DoLooking
  // empties it.
  Vector3 lookDelta, lookDeltaAddThisFrame;
  bool userInput = true;
  float sensitivityMultiplier = 1, aimAssistSensitivityMultiplier = 1;
};

struct SightView {
  ActiveControlType activeControlBefore = ActiveControlType::Vehicle;
  Vector3 lerpedEulerAngles, aimDirectionBefore;
  Rotation cameraRotationInGun;
  float timeInGunView = 0, currentGunRange = 0;
  bool hideGun = false, cameraCloseEnoughToAim = false;
  Ref<Player> playerAimingOn;
};

struct ShakeState {
  // Laid on the lens after the guns are aimed, so it moves the picture but not that frame's aim.
  Rotation addedRecoilRotation;
  float crosshairAlpha = 1;
};

struct DeathView {
  MEMBERS(DeathView);
  FIELD(float, deathCamFOVMultiplier) = 1;
  Ref<Player> killerPlayer, spectatingPlayer;
  bool killerPlayerDied = false;
  bool isSpectator = false;  // the player chose to watch instead of play
  Ref<RigidBody> destroyedBody;
  Vector3 posLastTimeAlive;
};
