// How the camera follows, aims and shakes. ADS is aiming down the sights.
#pragma once
#include <string>
#include <vector>

#include "base/curve.h"
#include "tuning/camera_movement.h"
#include "tuning/updatable_scriptable.h"

// Figures that differ by way of moving are separate fields ending in Wings, Heli, Legs or Wheels,
// so changing one leaves the others as they were. An initialiser is what a field holds until
// something sets it.
struct CameraSettings : UpdatableScriptable {
  MEMBERS(CameraSettings, UpdatableScriptable);

  // Shakes
  FIELD(float, turboShakeAmount) = 1;
  FIELD(float, turboInstantShake) = 10;
  // CameraRecoil::Named returns none for a name it doesn't know, so code that looks this up has to
  // cope with a null.
  FIELD(std::string, turboRecoil);  // the name of a CameraRecoil
  FIELD(float, vehicleExplosionScreenShakeMultiplier) = 1;
  FIELD(float, explosionEffectMinDistance) = 3;  // full strength within it
  FIELD(float, groundHitMinForScreenShake) = 1.5f;
  FIELD(float, groundHitHasGroundNowMult) = 1;
  FIELD(float, groundHitScreenShakeMultiplier) = 1;
  FIELD(Vector3, groundHitScreenShakeAxis){1, 0, 0};
  FIELD(float, collisionScreenShakeMultiplier) = 1;
  FIELD(float, collisionScreenShakeMinAngle) = 70;
  FIELD(Vector3, collisionScreenShakeAxis){1, 0, 0};
  FIELD(float, screenShakeWaveSpeed) = 1;
  FIELD(float, screenShakeWaveExponent) = 0.5f;
  FIELD(float, screenShakeDecaySpeed) = 1;
  FIELD(float, highAccelerationSlowdown) = 5;
  FIELD(float, highAccelerationTimeUntilShake) = 0.2f;
  FIELD(float, highSlowdownShakeAmount) = 10;
  FIELD(Vector3, highSlowdownShakeAxis){0, 0, 1};
  // Like turboRecoil, this goes by a file in content/tuning/recoil/.
  FIELD(std::string, explosionScriptable);  // the name of a CameraRecoil
  FIELD(float, fovRecoilLerpToOne) = 0.3f;
  FIELD(float, globalScreenShakeMultiplier) = 1;
  FIELD(float, globalScreenShakeMultiplierScriptables) = 1;

  // Crosshair
  FIELD(Vector2, CrosshairRestPosition){0.5f, 0.5f};  // as shares of the screen
  // When false, CrosshairRestPositionReal returns CrosshairRestPosition as it stands, whatever the
  // aspect and screenAdjustFOVAmount.
  FIELD(bool, AdjustCrosshairRestPosWithScreenAspect) = true;
  FIELD(bool, AdjustCameraToCenterAroundCrosshair) = true;
  // In CrosshairRestPositionReal, 1 or more keeps the crosshair's share of the screen on any
  // aspect, and 0 or less scales its offset from the middle by the full ratio of the aspects.
  // Values between blend the two, so the default of 1 makes no correction even with the switch
  // above on.
  FIELD(float, screenAdjustFOVAmount) = 1;
  FIELD(float, fovCrosshairFixMultiplier) = 1;
  FIELD(float, aimOverlaySwayLerpSpeed) = 20;

  // Field of view
  FIELD(Curve, adsFovCurve);
  FIELD(Curve, adsFOVChangeRate);
  FIELD(Curve, adsFOVRateVsDistance);
  FIELD(Curve, fovAddVsSpeed);
  FIELD(float, fovAddSpeedWingsMult) = 1;
  FIELD(float, fovAddSpeedHeliMult) = 1;
  FIELD(float, fovAddSpeedLegsMult) = 1;
  FIELD(float, fovAddSpeedWheelsMult) = 1;
  FIELD(Curve, fovAnimationOnTurbo);
  FIELD(float, adsZoomSpeedMultiplier) = 1;
  FIELD(bool, adsSnapToFOVOnZoomIn) = true;
  FIELD(bool, fovUseLerp) = false;
  FIELD(float, fovLerpSpeedMultiplier) = 1;
  FIELD(float, zoomSpeedWhenZoomingBackOut) = 1;
  FIELD(bool, instantZoomBackOut) = true;

  // Aiming down the sights
  FIELD(float, attachZWingsADS) = 1;
  FIELD(float, attachZHeliADS) = 1;
  FIELD(float, attachZLegsADS) = 1;
  FIELD(float, attachZWheelsADS) = 1;
  FIELD(float, attachZDampSpeedADS) = 20;
  FIELD(bool, lookDeltaUseZAds) = true;
  FIELD(float, adsMoveToPositionSpeed) = 1;
  FIELD(bool, cameraMustBeCloseEnoughToADS) = true;
  FIELD(Curve, adsMoveBackToVehicleVsTime);
  FIELD(float, timeToDelayExitADS) = 0.07f;
  FIELD(float, moveToNewGunAnglesWhenADSSpeed) = 20;
  // Check adds a note when this lies outside 0 to 100, but doesn't clamp it.
  FIELD(float, adsToVehicleFixIterationCount) = 5;

  // Looking around
  FIELD(float, xMouseTouchDeltaMultiplier) = 0.8f;
  FIELD(float, angleOffsetLerpSpeed) = 28;
  FIELD(bool, waitForTouchFirstMoveAndroid) = false;
  FIELD(bool, waitForTouchFirstMoveIOS) = false;

  // Answering the robot's motion
  FIELD(float, isGroundedSmoothSpeed) = 4;
  // Each entry pairs one measure of the robot's motion with a list of outputs, so a single measure
  // can move the camera in several ways, each with its own bounds, speed and factors.
  FIELD(std::vector<CameraMovement>, cameraMovements);
  FIELD(float, globalRotationMultiplier) = 1;
  FIELD(float, globalPositionMultiplier) = 1;

  // Following
  FIELD(float, dampToTurretSpeed) = 2;
  FIELD(float, dampToTurretSpeedInAir) = 1;
  FIELD(float, vehiclePositionLerpSpeedCamera) = 25;  // seconds
  FIELD(float, vehiclePositionLerpSpeedCameraInAir) = 25;
  FIELD(float, cameraPositionLerpSpeed) = 25;
  FIELD(float, cameraRotationLerpSpeed) = 25;
  FIELD(float, cameraBotVelocityMultiplier) = 1;
  FIELD(float, cameraBotVelocityMultiplierWings) = 1;
  FIELD(float, cameraBotVelocityMultiplierHeli) = 1;
  FIELD(float, cameraBotVelocityMultiplierLegs) = 1;
  FIELD(float, cameraBotVelocityMultiplierWheels) = 1;
  FIELD(float, smoothVelocityDampTime) = 0.2f;
  FIELD(float, cameraAddXWheels) = 0;
  FIELD(float, playerRotationDampSpeedForCamera) = 1;
  FIELD(Vector3, botRotationMultiplierBeforeCameraHeightWings){1, 1, 1};
  FIELD(Vector3, botRotationMultiplierBeforeCameraHeightHeli){1, 1, 1};
  FIELD(Vector3, botRotationMultiplierBeforeCameraHeightLegs){1, 1, 1};
  FIELD(Vector3, botRotationMultiplierBeforeCameraHeightWheels){1, 1, 1};
  FIELD(float, attachZWings) = 1;  // how much of the robot's roll the camera takes on
  FIELD(float, attachZHeli) = 1;
  FIELD(float, attachZLegs) = 1;
  FIELD(float, attachZWheels) = 1;
  FIELD(float, attachZDampSpeed) = 20;
  FIELD(bool, attachZUseSmoothDamp) = false;
  FIELD(float, legYCamDistancePlayerHeightFactor) = 1;
  FIELD(float, legCamDistanceAdd) = 0.5f;
  FIELD(float, legYCamHeight) = 1.1f;
  FIELD(float, PushCameraForwardStartAngle) = 0;
  FIELD(float, CameraMoveUpWhenLookingUpFactor) = 1.5f;

  // Expects width over height, so 16 / 9 and not 9 / 16 for a wide screen. The result is in shares
  // of the screen, like CrosshairRestPosition, and an offset of zero from the middle stays zero on
  // every aspect.
  Vector2 CrosshairRestPositionReal(float screenAspect) const;

  // Only adds notes and leaves the fields alone. A new field that sets how often a loop runs
  // belongs in it.
  void Check(JsonNotes& notes) const;
};
