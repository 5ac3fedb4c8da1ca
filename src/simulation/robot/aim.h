// Where the robot's guns point, and at whom.
#pragma once
#include <vector>

#include "base/enumeration.h"
#include "base/space.h"
#include "objects/ref.h"

class Player;
class SceneObject;

// From behind, through the sights, and the same two from the driver's seat.
ENUMERATION(ActiveControlType, Vehicle, Gun, FP, FPGun);

struct Aim {
  ActiveControlType activeControl = ActiveControlType::Vehicle;
  bool shooting = false, aiming = false;
  bool firesSilently = false;
  float timeLastStartedAiming = 0, timeLastStoppedAiming = 0;
  Vector3 cameraPosWhenStoppedAiming;
  float timeLastSwitchedWeapons = 0;
  int switchWeaponDirection = 0;

  Vector3 gunEulerAngles;
  Rotation easedGunRotation;               // for who watches
  Vector3 gunTarget, gunTargetUnassisted;  // in the world
  float gunHeightFromGround = 0.5f, calculatedGunYPosition = gunHeightFromGround;

  std::vector<Ref<SceneObject>> turrets;
  Ref<SceneObject> activeTurret;  // turn this: it carries the turret and its guns, and outlasts them
  Vector3 activeTurretDefaultPosition;
  Rotation hullUnderTurret;  // as it lay when the turret last turned

  // The camera circles a point that follows the turret softly.
  Vector3 lerpedPosition, currentLerpPosVelocity, lerpedTurretOffset, smoothVelocity;
  float currentPosLerpSpeedCam = 0;     // seconds
  float currentDampToTurretSpeed = -1;  // until the first frame

  Ref<Player> playerAimAssistAimingAt;
  float timeAimAssistingAt = 0, timeLastDidAimAssistCheck = 0;
  bool aimingDirectlyOnThisPlayer = false;

  int playerIDLockingOnto = 0;
  Ref<Player> playerLockingOnto;
};
