// A gun as the catalogue describes it. Ads is aiming down the sights; a negative limit or time means none.
#pragma once
#include <string>
#include <vector>

#include "base/curve.h"
#include "catalogue/option_types.h"
#include "catalogue/particle_system_type.h"
#include "catalogue/player_customizable.h"
#include "catalogue/weapon_types.h"

// Mostly plain figures with defaults, so a record may leave out what it doesn't change. Three
// answers are derived from several fields or from outside and should be asked through the methods:
// whether the gun reloads, whether its magazine is fixed, and how fast a shot leaves. The recoil
// points are derived too, but have to be built by a call.
struct Weapon : PlayerCustomizable {
  MEMBERS(Weapon, PlayerCustomizable);

  // What it is
  FIELD(EquipType, equipType){};
  // The empty braces start an enumeration at the value 0. Without them it would hold no defined
  // value until something is read into it.
  FIELD(WeaponType, TypeOfWeapon){};
  FIELD(bool, canRotate) = true;
  FIELD(float, offlinePlayerAttackDistance) = 20;  // how near bots drive
  FIELD(bool, crosshair) = true;
  FIELD(bool, hitmarkers) = true;
  FIELD(std::string, sprite);

  // Sounds
  FIELD(std::string, chargeUpSound);
  FIELD(bool, loopingAudio) = false;
  FIELD(std::string, firstShotInBurstSound);
  FIELD(std::string, shootSound);
  FIELD(float, gunTailDelay) = 0.1f;
  FIELD(float, gunTailVolume) = 0.5f;
  FIELD(float, shotsInBurstSinWave) = 0.2f;
  FIELD(float, shootAudioDelay) = 0;
  FIELD(std::string, switchSound);
  FIELD(std::string, reloadSound);
  FIELD(float, shootAudioVolume) = 0.5f;
  FIELD(float, shootAudioMinDistanceMultiplier) = 1;

  // Trail
  FIELD(bool, useSmokeTrail) = false;
  FIELD(Color, smokeColor);
  FIELD(bool, useTrailRenderer) = true;
  FIELD(std::string, trailRendererMaterial);
  FIELD(Gradient, trailRendererGradient);
  FIELD(float, trailRendererTime) = 0.15f;
  FIELD(float, trailRendererTimeMax) = 0;
  FIELD(float, trailStartWidthMultiplier) = 1;
  FIELD(float, trailWidthMultiplier) = 1;
  FIELD(float, trailWidthNonLocalMult) = 1;
  FIELD(float, trailRendererTimeNonLocalMultiplier) = 1;
  FIELD(Curve, localTrailWidthCurve);
  FIELD(float, aimDownSightTrailAlpha) = 1;

  // Muzzle flash and impact
  FIELD(bool, smallExplosionEffect) = false;
  FIELD(Color, muzzleFlashColor);
  FIELD(Color, muzzleFlashExtraColor);
  FIELD(Color, hitEffectColor);
  FIELD(float, screenShakeOnHit) = -1;
  FIELD(MuzzleFlashType, muzzleFlashType){};
  FIELD(float, muzzleFlashScale) = 1;
  FIELD(Vector2, muzzleFlashSpeed){1, 1};
  // On a scale of 100, unlike the factors around it: one time in four is 25, while 0.25 would be
  // one in four hundred.
  FIELD(float, muzzleFlashChance) = 100;  // percent
  FIELD(float, hitObjectParticleScale) = 1;
  FIELD(float, hitVehicleParticleScale) = 1;
  FIELD(ParticleSystemType, hitVehicleParticleSystem) = ParticleSystemType::Hit_Vehicle;
  FIELD(std::vector<ParticleSystemType>, hitVehicleParticleSystemOtherPossbilities);
  FIELD(ParticleSystemType, hitVehicle3rdPersonParticleSystem) = ParticleSystemType::Hit_Vehicle;
  FIELD(std::vector<ParticleSystemType>, hitObjectParticleSystem);

  // Recoil
  FIELD(float, muzzleClimbSideways) = 0;
  FIELD(float, muzzleClimb) = 0;
  FIELD(float, hipfireRecoilMultiplier) = 1;
  // A range kept in a Vector2: x is where it starts and y where it ends, here from -10 to -8. It
  // isn't a direction.
  FIELD(Vector2, visualGunRecoilX){-10, -8};  // from, to
  FIELD(Vector2, visualGunRecoilZ){-10, 10};
  FIELD(std::string, recoilScriptable);  // the name of a CameraRecoil
  FIELD(float, aimReticleJerk) = 0;
  FIELD(float, gunBackKickPerShot) = 0.25f;
  FIELD(float, baseGunBackKickMax) = 0.2f;
  FIELD(float, forceToVehicle) = 0;
  FIELD(float, recoilPatternMultiplier) = 1;
  // Wins over recoilPatternPrefab as soon as it holds anything, even if none of its lines can be
  // read. Empty lines are passed over, and an f behind a number is dropped.
  FIELD(std::string, recoilPatternString);  // lines of "x,y" or "x,y,z"
  // Looked up just when the text is empty. Each direct child gives one point, in the order of the
  // children; a name that isn't found leaves the pattern empty.
  FIELD(std::string, recoilPatternPrefab);  // a template whose children mark the points

  // Spread
  FIELD(int, projectilesPerShot) = 1;
  FIELD(bool, useGridSprayPattern) = false;
  FIELD(Vector2, gridProjectilesPerSide);
  FIELD(float, minSpread) = 0;
  FIELD(float, maxSpread) = 0;
  FIELD(float, spreadIncreasePerShot) = 0;
  FIELD(float, spreadIncreasePerShotADSMultiplier) = 1;
  FIELD(float, spreadDecreasePerSecond) = 0;
  FIELD(float, movementSpread) = 0.25f;
  FIELD(float, maxMovementSpread) = 3;

  // Aiming
  FIELD(float, adsFOV) = 60;
  FIELD(float, adsSpeed) = 22;
  FIELD(float, adsWeaponSway) = 1;
  FIELD(Vector2, adsBulletAxis){0, -0.4f};
  FIELD(ADSAnimationType, adsAnimationType){};
  FIELD(SightType, scopeType){};
  FIELD(float, opacityWhenAiming) = 0.5f;
  FIELD(float, adsDistanceToShowFullOpacity) = 1;

  // Rate of fire, ammunition and heat
  FIELD(float, RPM) = 0;  // rounds a minute
  FIELD(float, switchWeaponTime) = 0.3f;
  FIELD(int, shotsPerBurst) = 1;
  FIELD(float, rpmInBurst) = 0;
  FIELD(float, chargeUpDelay) = 0;
  FIELD(bool, semiAuto) = false;
  // Exactly 1 makes HasFixedMagazine() true, guided or not.
  FIELD(int, shotsPerCharge) = 0;          // a magazine
  FIELD(int, chargesToStartWith) = 4;      // magazines
  // Chooses between two ways of running dry, through usesReload(): at 30 the gun heats up, at 0 or
  // below it uses reloads. The default means that a record without this figure describes a gun
  // that overheats.
  FIELD(float, shotsBeforeOverheat) = 30;  // 0: it reloads instead
  FIELD(float, overheatDecreaseRate) = 20;
  FIELD(float, overheatedDecreaseRate) = 20;
  FIELD(float, reloadTime) = 2;
  FIELD(bool, networkSendPerShot) = false;

  // Guidance
  FIELD(bool, guidedTowardsAirTargets) = false;
  FIELD(bool, guidedTowardsGroundTargets) = false;
  FIELD(float, guidedBulletMaxDistance) = 300;
  FIELD(float, maxGuidedAcceleration) = 1000;
  FIELD(float, explodeDistanceWhenCloseToVehicle) = -1;
  FIELD(bool, onlyExplodeNearAirTargets) = false;
  FIELD(bool, isLockonDistraction) = false;

  // Damage
  FIELD(float, damageDotSignificance) = 1;  // how much the angle of a hit counts
  FIELD(Curve, damageCurve);                // by distance
  // Works on the distance and not on the damage: with 2, a hit at 50 is judged by the curve as one
  // at 100. Where the curve falls, a larger factor therefore weakens far hits.
  FIELD(float, antiAirDamageDropoff) = 1;   // a factor on the distance
  FIELD(float, antiGroundDamageDropoff) = 1;
  // Works on the damage itself, unlike the dropoff factors above: 2 doubles it at whatever
  // distance.
  FIELD(float, antiAirDamageMultiplier) = 1;
  FIELD(float, antiGroundDamageMultiplier) = 1;
  FIELD(bool, damageThroughShield) = false;
  FIELD(bool, punch) = false;
  FIELD(bool, explosive) = false;
  FIELD(bool, closeRangeDamage) = false;  // melee
  FIELD(float, directHitDamage) = 0;
  FIELD(float, maxExplosiveDamage) = 0;
  FIELD(float, minExplosiveDamage) = 0;
  FIELD(float, explosionRadius) = 0;
  FIELD(float, hitForce) = 0;

  // The projectile's look
  FIELD(int, subdivisions) = 1;
  FIELD(float, subdivideDuration) = 0;
  FIELD(Color, bulletColor);
  FIELD(bool, useCapsuleRenderer) = false;
  FIELD(bool, useOnlyExpandingLaser) = false;
  FIELD(float, expandSpeed) = 1;
  // Also out of 100, so the default is every second time on average.
  FIELD(float, firstFrameShowChance) = 50;  // percent
  FIELD(BulletRenderType, bulletRenderType){};
  FIELD(bool, renderTypeLocalViewOnly) = false;
  FIELD(float, capsuleRendererScale) = 1;
  FIELD(float, capsuleLengthScale) = 1;
  FIELD(float, renderTypeScaleNonLocal) = 1;
  FIELD(float, randomizePositionAmount) = 0;
  FIELD(float, randomizePositionAmountNonLocal) = 0;

  // Flight
  FIELD(bool, hitscanInstantRaycast) = true;
  FIELD(bool, firesLikeMortar) = false;
  FIELD(float, velocityPercentToMaintain) = 0;  // of the robot's own
  FIELD(float, rayThickness) = 0;
  // The bare figure from the record. With 400 here and a global factor of 0.5, MuzzleVelocity()
  // gives 200.
  FIELD(float, muzzleVelocity) = 0;  // shots use MuzzleVelocity()
  FIELD(float, acceleration) = 0;
  FIELD(float, accelerationDelay) = 0;
  // Negative stands for no limit. Leave it so where none is wanted, since 0 isn't negative.
  FIELD(float, maxVelocity) = -1;
  FIELD(bool, beam) = false;
  FIELD(float, beamMaxLength) = 0;
  FIELD(float, timeToLive) = -1;
  FIELD(float, timeToLiveNotMine) = -1;
  FIELD(float, gravityModifier) = 1;

  // Not a FIELD, as it is worked out from other members. It is empty until BuildRecoilPattern()
  // has run, and a later change to the text or the template's name shows after another call.
  std::vector<Vector3> recoilPattern;  // from the text, or else from the template

  WeaponType weaponType() const { return TypeOfWeapon; }
  // Includes 0 and negative figures, so test this and not shotsBeforeOverheat == 0.
  bool usesReload() const { return shotsBeforeOverheat <= 0; }
  // A part that holds a tenth more would make two rockets of one.
  bool HasFixedMagazine() const { return shotsPerCharge == 1 || UsesGuidedBullets(); }
  bool UsesGuidedBullets() const { return guidedTowardsAirTargets || guidedTowardsGroundTargets; }
  // Asks the current global configuration at each call, so a stored result can grow stale when
  // that configuration changes.
  float MuzzleVelocity() const;  // with the server's factor
  // Call it once the name and both recoil sources are filled in; the name appears in its warnings.
  // Calling it again is fine, as the old points are cleared first.
  void BuildRecoilPattern();
  // Const, so it can report through the notes but not mend a figure.
  void Check(JsonNotes& notes) const;
};
