// A turret as the catalogue describes it. Its factors apply to the guns on it.
#pragma once
#include <string>
#include <vector>

#include "catalogue/player_customizable.h"

struct GunOnTurret {
  MEMBERS(GunOnTurret);
  FIELD(std::string, name);
  FIELD(int, extraID) = 0;  // the EquipType that fits there
};

struct Turret : PlayerCustomizable {
  MEMBERS(Turret, PlayerCustomizable);

  // Guns
  FIELD(TurretType, TypeOfTurret){};
  FIELD(float, ammoMultiplier) = 1;
  FIELD(float, reloadTimeMultiplier) = 1;
  FIELD(float, reloadTimeAdd) = 0;
  FIELD(float, recoilMultiplier) = 1;
  FIELD(float, overheatDecreaseSpeedMultiplier) = 1;
  FIELD(std::vector<GunOnTurret>, guns);

  // Turning and its sound
  FIELD(float, maxRotationSpeed) = 300;  // degrees a second
  FIELD(float, turretRotationSmoothTime) = 0.09f;
  FIELD(std::string, rotateSound);
  FIELD(float, rotateSoundPitchMultiplier) = 1;
  FIELD(float, rotateSoundVolume) = 1;

  // Camera
  FIELD(float, cameraFollowHeightAdd) = 0;
  FIELD(float, cameraFollowDistanceMultiplier) = 1;
  FIELD(float, cameraFollowHeightMultiplier) = 1;
  FIELD(float, cameraBotVelocityMultiplier) = 1;
};
