// Where shots start, and how the gun finds what it is aimed at.
#pragma once
#include "base/curve.h"
#include "tuning/updatable_scriptable.h"

struct GunSettings : UpdatableScriptable {
  MEMBERS(GunSettings, UpdatableScriptable);

  // Shots
  FIELD(float, adsBulletMoveUpIfColliding) = 0.5f;
  FIELD(bool, actuallyChangeBulletPos) = false;
  FIELD(bool, adjustAimWhenChangingBulletPos) = false;
  FIELD(bool, shootingFollowsTurretRotation) = true;
  FIELD(float, followTurretRotationValue) = 1;
  FIELD(bool, shootingFollowsActualGunPosition) = true;
  FIELD(bool, useSphereCasts) = true;  // for projectiles in flight

  // Finding the target
  FIELD(bool, adsUseDirectionNotRaycast) = true;
  FIELD(float, thicknessOfGunTargetCast) = 0.1f;
  FIELD(bool, castOtherRayForPlayers) = false;  // a second, thick ray that only robots stop
  FIELD(Curve, rayThicknessVsDistance);
  FIELD(Curve, rayMaxDistanceFromCenterVsDistance);
  FIELD(Curve, rayMaxAngleFromOriginVsDistance);
  FIELD(bool, moveAngleToMaxIfTooFar) = true;
  FIELD(float, lerpBetweenOriginalAndNewAngle) = 1;
  FIELD(float, rayAddDistance) = 0;
  FIELD(bool, clampDistanceToOriginalHitDistance) = true;
  FIELD(bool, useThickGunTargetOnADS) = true;
  FIELD(float, adsTargetRayThickness) = 10;
  FIELD(bool, useSpherecastWhileAiming) = false;

  void Check(JsonNotes& notes) const;
};
