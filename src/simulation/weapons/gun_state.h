// What a gun on a robot knows, by concern.
#pragma once
#include "base/space.h"

struct GunAmmo {
  int shotsRemainingInCharge = 0, shotsStored = 0;
  bool recharging = false;
  bool adsAfterRecharge = false;  // the owner looked through the sights when the reload began
  float timeLastStartedRecharge = 0, timeRechargeWillFinish = 0;

  bool overheated = false;
  float currentOverheatValue = 0, currentOverheatValueSmooth = 0, timeLastHadOverheatValue = 0;
};

struct GunAim {
  Rotation aim, targetTurretRotation;
  float turretXAxisValue = 0;  // of a turret that pitches
  float currentTurretRotationSpeed = 0, currentTurretDeltaFromCorrect = 0;
  Vector3 defaultPosition, turretDefaultLocalPosition;
  bool gunReadyToAim = false;
};

struct GunTrigger {
  float timeLastShot = -100, timeLastShotFullBurst = -100, timeLastWasShooting = 0;
  bool shootAtNextChance = false, shootBurstNextChance = false, shotLastFrame = false;
  int bulletsShotThisBurst = 0;
  bool isChargingUp = false;
  float timeToShootOnceChargeUpFinished = 0;
};

struct GunRecoil {
  float currentSpread = 0, addSpread = 0;  // degrees
  float shotsInCurrentBurstFloat = 0;
  Vector3 recoilAngles, recoilAnglesVisual;
  Vector3 baseVisualRecoil, currentGunVisualRecoil;
  Rotation baseVisualRecoilRotation;
};
