// What a gun on a robot knows, by concern.
#pragma once
#include <cstdint>
#include <optional>

#include "base/clock.h"
#include "base/space.h"
#include "catalogue/stats_change.h"

struct GunOptions {
  WeaponStats optionStats;  // of its sight and perks together
  bool isStealthy = false;  // neither its flash nor the map gives it away
};

struct GunAmmo {
  int shotsRemainingInCharge = 0, shotsStored = 0;
  bool recharging = false;
  float timeLastStartedRecharge = 0, timeRechargeWillFinish = 0;

  bool overheated = false;
  float currentOverheatValue = 0, currentOverheatValueSmooth = 0;  // in shots
};

struct GunAim {
  Rotation aim;
  float pitch = 0;  // of the model on its turret
  float currentTurretRotationSpeed = 0, currentTurretDeltaFromCorrect = 0;
  float timeLastUpdated = 0;
  bool gunReadyToAim = false;
  float lowered = 0;                            // metres, on a body that stows the guns which it doesn't use
  std::optional<Vector3> turretPlayerPosition;  // within the robot, while the sights hold the turret still
};

struct GunTrigger {
  float timeLastShot = LongAgo, timeLastWasShooting = 0;
  float timeLastShotFullBurst = LongAgo;  // when the last shot that the trigger started was due
  bool shootAtNextChance = false;
  int shotsLeftInBurst = 0;
  float timeOfNextInBurst = 0;
  bool isChargingUp = false;
  float timeToShootOnceChargeUpFinished = 0;

  // Other machines fire as many as the owner has counted.
  std::uint8_t shotCount = 0;
  std::optional<std::uint8_t> ownersShotCount;
  int shotsOwed = 0;
};

struct GunRecoil {
  float currentSpread = 0, addSpread = 0;  // degrees
  int shotsInCurrentBurst = 0;             // since the last pause
  float timeLastReplayed = LongAgo;
  Vector3 recoilAngles, recoilAnglesVisual;  // x is pitch, y is yaw
  bool isRecoilForLook = false;              // what is shown is that of the gun before
};
