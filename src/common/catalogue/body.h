// A hull as the catalogue describes it.
#pragma once
#include <string>
#include <vector>

#include "base/curve.h"
#include "catalogue/player_customizable.h"

struct BodyClass;

struct Body : PlayerCustomizable {
  MEMBERS(Body, PlayerCustomizable);

  // What it is
  FIELD(BodyType, TypeOfBody){};
  FIELD(ClassType, classType){};
  FIELD(float, hangarRespawnDelay) = 0;  // seconds after a death until the garage hands it out again

  // What it comes with
  FIELD(std::vector<WeaponType>, defaultWeaponTypes);  // by slot
  FIELD(MovementType, defaultMovementType){};
  FIELD(TurretType, defaultTurretType){};
  FIELD(std::vector<AddonType>, defaultAddonTypes);  // by slot

  // Size and weight
  FIELD(float, sizeMultHeli) = 1;
  FIELD(float, sizeMultWings) = 1;
  FIELD(float, sizeMultLegs) = 1;
  FIELD(float, optimalWeight) = 180;  // a heavier robot is slower
  FIELD(Vector3, vehicleDimensions);
  FIELD(float, mass) = 0;
  FIELD(float, movementSizeMultiplier) = 1;
  FIELD(float, legSizeMultiplier) = 1;

  // Health and guns
  FIELD(float, health) = 100;
  FIELD(float, shield) = 50;
  FIELD(Curve, healthRegenSpeedVsTime);
  FIELD(float, aimPunchMultiplier) = 1;
  FIELD(float, damageMultiplier) = 1;
  FIELD(float, ammoMultiplier) = 1;
  FIELD(bool, switchesWeapons) = false;

  // Camera
  FIELD(float, camShakeMultiplier) = 1;
  FIELD(float, cameraFollowHeight) = 1;
  FIELD(float, cameraFollowDistance) = 10;
  FIELD(float, legCameraHeightMultiplier) = 1;
  FIELD(float, legCameraDistanceMultiplier) = 1;
  FIELD(float, legCameraSidewaysMultiplier) = 1;
  FIELD(float, cameraBotVelocityMultiplier) = 1;
  FIELD(float, cameraDistanceSideViewMult) = 1;
  FIELD(float, fpsFollowDistance) = 0.18f;  // in first person
  FIELD(float, fpsFollowHeight) = 0.89f;
  FIELD(float, fpsSideways) = -1.2f;
  FIELD(float, PushCameraForwardWhenAimingDownAmount) = 1.5f;

  // Sounds
  FIELD(float, enginePitchMultiplier) = 1;
  FIELD(float, finalEnginePitchMultiplier) = 1;
  FIELD(float, enginePuffsMultiplier) = 1;
  FIELD(float, drivingAudioVolume) = 0.7f;
  FIELD(std::string, engineLoop);
  FIELD(std::vector<std::string>, spawnSound);
  FIELD(std::vector<std::string>, gotKillSound);
  FIELD(std::vector<std::string>, deathSound);

  // Surface
  FIELD(float, reflectionMipmapMultiplier) = 1;
  FIELD(float, reflectionBrightnessMultiplier) = 1;
  FIELD(float, albedoMultiplier) = 1;

  // Driving
  FIELD(float, finalDriveRatio) = 1;
  FIELD(float, jumpMultiplier) = 1;
  FIELD(float, wheelSuspensionDistanceMultiplier) = 1;
  FIELD(float, legGrounderMaxStep) = 0.7f;
  FIELD(float, legRotateYSpeedMultiplier) = 1;
  FIELD(float, heliRotateYSpeedMultiplier) = 1;
  FIELD(float, wingsRotateYSpeedMultiplier) = 1;
  FIELD(float, botSteerWheelbaseMultiplier) = 1;
  FIELD(Curve, torqueCurve);     // by revolutions a minute
  FIELD(Curve, gearRatioCurve);  // by gear
  FIELD(float, maxSpeed) = 100;  // before weight and factors
  FIELD(float, minRPM) = 1100;
  FIELD(float, maxRPM) = 6000;  // twice that under turbo
  FIELD(float, vehicleAcceleration) = 10;
  FIELD(float, legAccelMultiplier) = 1;
  FIELD(float, brakeTorque) = 8500;
  FIELD(bool, canFlip) = true;
  FIELD(float, flipVelocityPercentage) = 1;
  FIELD(float, steerVisualMultiplier) = 1;
  FIELD(float, speedToRotateWithGroundInAir) = 1;

  const BodyClass* bodyClass = nullptr;
  mutable float timeLastDiedUsingThisBody = -10000, delayFactor = 1;

  void Died(float factor = 1) const;    // on the delay that follows
  float DelayUntilNextRespawn() const;  // negative once it may
  // The owner is the account's name or else the name in rooms, and may be empty.
  std::string LocalSavedBotName(std::string_view ownerName) const;
  void SaveBotName(const std::string& botName) const;
};
