// Wheels, tracks, legs, rotors or wings as the catalogue describes them.
#pragma once
#include <vector>

#include "base/curve.h"
#include "catalogue/player_customizable.h"

// Camera values for one type of hull. A Movement holds a list of them, and nothing in these types
// keeps a hull from being listed twice.
struct OverrideCam {
  MEMBERS(OverrideCam);
  FIELD(BodyType, bodyType){};
  FIELD(float, camDistance) = 1;
  FIELD(float, camHeight) = 1;
  FIELD(float, camSideways) = 0;
};

// A catalogue entry for what a robot moves on, with its handling, camera and combat values. Many
// factors start at 1 and addends such as maxSpeedAdd at 0, the values that change nothing, but not
// all defaults are neutral, so look at each before relying on it.
struct Movement : PlayerCustomizable {
  MEMBERS(Movement, PlayerCustomizable);

  // What it is
  FIELD(MovementType, TypeOfMovement){};
  // The type doesn't make these flags exclude each other. Where several are set, ByKind decides by
  // its own order; it never asks about tracks or hover, so an entry with only those counts as
  // wheels there.
  FIELD(bool, legs) = false;
  FIELD(bool, tracks) = false;
  FIELD(bool, helicopter) = false;
  FIELD(bool, wings) = false;
  FIELD(bool, hover) = false;
  FIELD(bool, canLand) = true;
  // Starts at 4 whatever the kind, so the count alone doesn't tell that a part has wheels.
  FIELD(int, wheelCount) = 4;

  // Camera
  FIELD(std::vector<OverrideCam>, overrideCams);
  FIELD(float, camShakeMultiplier) = 1;
  FIELD(bool, attachCamToTurret) = false;
  FIELD(float, camHeightMultiplier) = 1;
  FIELD(float, camDistanceMultiplier) = 1;
  FIELD(float, camSidewaysAdd) = 0;
  // Taken as degrees, 1000 is more than two full turns, so the defaults put no practical limit on
  // the aim.
  FIELD(float, xAngleMax) = 1000;  // how far the aim pitches
  FIELD(float, xAngleMin) = -1000;
  FIELD(float, yAngleLimit) = 1000;
  FIELD(float, angleLimitSoften) = 1000;
  FIELD(float, cameraHighAngleForMoveUp) = 10;
  FIELD(float, invisibleUpDot) = 0.7f;
  FIELD(float, cameraVisualRecoilMultiplier) = 1;

  // Turbo
  FIELD(float, turboSteerMultiplier) = 0.7f;
  // Like the other turbo factors, this doesn't start at 1, so an entry left at its defaults is not
  // neutral under turbo.
  FIELD(float, turboBoostMultiplier) = 1.3f;
  FIELD(float, turboDischargeRate) = 1;
  FIELD(float, turboAccelerationMultiplier) = 1.4f;
  FIELD(float, turboDischargePerUse) = 0.4f;
  FIELD(float, turboPushVelocity) = 0;
  FIELD(float, turboPushAccel) = 0;

  // Guns and health
  FIELD(float, shotsBeforeOverheatMultiplier) = 1;
  FIELD(float, overheatDecreaseRateMultiplier) = 1;
  FIELD(float, ammoMultiplier) = 1;
  FIELD(float, spreadIncreasePerShotMultiplier) = 1;
  FIELD(float, movementSpreadMultiplier) = 1;
  FIELD(bool, movementSpreadBasedOnSpeed) = false;
  FIELD(float, explosiveDamageMultiplier) = 1;
  FIELD(float, nonExplosiveDamageMultiplier) = 1;
  FIELD(float, healthRegenSpeedMultiplier) = 1;
  // This delay and the next are amounts and not factors like their neighbours: a 1 here would
  // shorten the delay, not leave it as it is.
  FIELD(float, healthRegenDelay) = 6;
  FIELD(float, shieldRegenDelay) = 5;
  FIELD(float, maxHealthMultiplier) = 1;
  FIELD(float, forcefieldSizeMultiplier) = 1;

  // Suspension
  FIELD(float, wheelForceMoveUpPercentage) = 1;
  FIELD(float, wheelSuspensionDistance) = 0.3f;
  FIELD(float, wheelSpringValue) = 35000;
  FIELD(float, wheelDamperValue) = 4500;
  FIELD(float, springFactorDefaultMass) = 1500;
  FIELD(float, springMassFactor) = 1;
  FIELD(float, damperFactorDefaultMass) = 1500;
  FIELD(float, damperMassFactor) = 1;
  FIELD(float, antiRollForceFront) = 0;
  FIELD(float, antiRollForceRear) = 0;
  FIELD(float, wheelRadiusToWidthRatio) = 0.5f;
  FIELD(Vector3, centerOfMassAdd);

  // Jumping
  FIELD(float, jumpMultiplier) = 1;
  FIELD(float, delayBeforeCanJump) = 0.5f;
  FIELD(bool, canFlip) = false;

  // Steering and grip
  FIELD(float, airTurnMultiplier) = 0.2f;
  FIELD(float, steerMultiplier) = 1;
  FIELD(float, steerWheelBaseMultiplier) = 1;
  FIELD(Curve, steeringCurve);  // degrees by speed
  FIELD(float, steerSpeed) = 18;
  FIELD(float, maxSpeedMultiplierForFullSteer) = 1;
  FIELD(float, fullSteerVehicleSlowdownSpeed) = 0;
  FIELD(bool, cancelSidewaysVelocity) = false;
  FIELD(float, maxSidewaysVelocityToCancel) = 10000;
  FIELD(bool, useSlipCurve) = false;
  FIELD(float, slipCurveMultiplier) = 1;
  FIELD(float, maxFixYRotationPerSecond) = 10000;

  // Staying upright
  FIELD(float, speedAlwaysLerpZToZero) = 0;
  FIELD(float, adjustAngleThreshold) = 15;
  FIELD(float, angleToForceAdjustRotation) = 40;
  FIELD(float, forceReduceAngularVelocitySpeed) = 30;
  FIELD(float, airLerpMixUpValue) = 1;
  FIELD(float, groundHighAngle) = 75;

  // Speed
  FIELD(float, onGroundSpeedMultiplier) = 1;
  FIELD(float, ungroundedSpeedMultiplier) = 1;
  // An addend among factors: 0 leaves the speed alone, where the multipliers around it need 1.
  FIELD(float, maxSpeedAdd) = 0;
  FIELD(float, switchDirectionSpeedMult) = 1;
  FIELD(float, slowDownToMaxSpeedMultiplier) = 1;
  FIELD(float, slowDownToZeroSpeed) = 45;
  FIELD(float, sprintSpeed) = 10;
  FIELD(float, accelerationMultiplier) = 1;
  FIELD(Curve, accelerationCurve);    // by the share of top speed
  FIELD(Curve, maxSpeedVersusSlope);  // by degrees uphill
  FIELD(float, speedToAutoBrake) = 0.5f;
  FIELD(float, wheelSizeDriveRatioMultiplier) = 1;
  FIELD(float, gearRatioMultiplier) = 1;
  FIELD(float, factorToApplySizeToSpeed) = 0;
  FIELD(float, sizeForNormalSpeed) = 1;

  // Being const, it can report into notes but not mend the entry's fields.
  void Check(JsonNotes& notes) const;

  // Picks one of four values by the flags above. The arguments go wheels, legs, wings, rotors,
  // which is the order of Addon's multipliers but not the order of the tests. All four must have
  // the same type unless T is named, so 1 beside 0.5f doesn't compile.
  template <class T>
  T ByKind(T forWheels, T forLegs, T forWings, T forHeli) const {
    // Wings win over rotors, rotors over legs, and wheels are what remains. With both legs and
    // wings set, ByKind(1, 2, 3, 4) gives 3.
    return wings ? forWings : helicopter ? forHeli : legs ? forLegs : forWheels;
  }
};
