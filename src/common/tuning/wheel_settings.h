// What all wheeled and tracked robots share. What differs between them is in their Movement.
#pragma once
#include "base/curve.h"
#include "tuning/updatable_scriptable.h"

struct WheelSettings : UpdatableScriptable {
  MEMBERS(WheelSettings, UpdatableScriptable);

  // Skid particles
  FIELD(float, skidParticleMoveUpValue) = 0.2f;
  FIELD(float, wheelSkidParticleSize) = 1;
  FIELD(Curve, wheelSkidParticlesOverDistanceVsForwardSpeed);
  FIELD(Curve, wheelSkidParticlesOverDistanceVsSideSpeed);
  FIELD(Curve, wheelSkidParticlesOverDistanceVsAccel);
  FIELD(Curve, wheelSkidParticlesMultVsDistanceNotMine);

  // In the air
  FIELD(float, dragWhenInAir) = 0;
  FIELD(float, angularZVelocityDampInAir) = 8;
  FIELD(float, angularXVelocityDampInAir) = 8;
  FIELD(float, rotateZToZeroInAirAfterTime) = 0.8f;        // seconds until the roll is righted
  FIELD(float, rollingVelocityMultWhenInAirPerFrame) = 1;  // for each physics step
  FIELD(float, angularYVelocityDampInAir) = 30;

  // Finding ground and walls
  FIELD(float, metersToExtendToGetGroundNormal) = 1;            // how far the probe reaches below the wheels
  FIELD(float, metersToExtendToGetGroundNormalUp) = 1;          // how far above them it starts
  FIELD(float, velocitySecondsToExtendForGroundNormal) = 0.1f;  // the probe looks this far ahead
  FIELD(float, wallHitForwardCheck) = 0.3f;
  FIELD(float, wallHitWheelRadiusUp) = 1;  // in wheel radii
  FIELD(float, wallAngle) = 80;            // steeper ground is a wall
  FIELD(float, wallMaxAngleBetweenVehicleAndGround) = 50;
  FIELD(float, groundRaycastWheelMoveToCenter) = 0.25f;  // share of the way

  // Steering
  FIELD(float, rotationSpeedMoveToZeroWhenCantTurn) = 1000;
  FIELD(int, minWheelsForTurnWheels) = 3;
  FIELD(int, minWheelsForTurnTracks) = 1;
  FIELD(Curve, rotationSpeedVsWheelsGrounded);
  FIELD(Curve, rotationSpeedVsWheelsGroundedTracks);
  FIELD(Curve, rotationSpeedVsTimeOnGround);
  FIELD(float, rotationSpeedMultWhenNotBothFrontBackGrounded) = 0.3f;
  FIELD(Curve, moveToSteerSpeedVsWheelsGrounded);
  FIELD(Curve, moveToSteerSpeedVsSidewaysVelocity);
  FIELD(float, moveToSteerSpeedMultWhenNotBothFrontBackGrounded) = 0.3f;
  FIELD(float, moveToSteerSpeedMultTracks) = 2;  // a turn has to overcome their whole grip

  // Staying level with the ground
  FIELD(float, dampXAngularVelocityWhenBraking) = 5;
  FIELD(float, dampXAngularVelocityWhenSwitchingDirections) = 5;
  FIELD(float, timeToDampXAngularVelocityAfterSwitchingDirections) = 0;
  FIELD(float, addLerpSpeedToGroundWhenSwitchingDirections) = 5;
  FIELD(float, minVelocityToAdjustRotation) = 1;
  FIELD(float, sidewaysRotationTorqueMultiplier) = 1;  // roll
  FIELD(float, maxSidewaysRotationTorque) = 50;
  FIELD(Curve, xAngularVelocityToZeroSpeedVsWheelsGrounded);
  FIELD(float, dampAngularVelocityWhenMovingToGroundNormal) = 0.3f;

  // Driving and drifting
  FIELD(float, brakeSpeed) = 20;
  FIELD(float, lerpWheelForceToCenterOfMass) = 0.3f;  // moves the point at which wheels push
  FIELD(float, dragWhenGrounded) = 0;
  FIELD(Curve, accelMultiplierVsSteerAngle);
  FIELD(float, minSidewaysVelocityToAddTurbo) = 3;
  FIELD(float, driftTurboPerSecond) = 40;
  FIELD(float, wheelForceMaxAngleBetweenVehicleAndGround) = 70;
  FIELD(Curve, gravityHelpVsAngle);
  FIELD(Curve, gravityHelpVsAngleTracks);
};
