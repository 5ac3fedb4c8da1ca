// A shot is planned where its robot is simulated, and replayed from that plan wherever it is seen.
#include <climits>

#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "effects/particle_systems_manager.h"
#include "effects/sound_player.h"
#include "physics/cast.h"
#include "physics/rigid_body.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "tuning/gun_settings.h"
#include "weapons/bullets/bullet.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/gun_look.h"
#include "weapons/guns/gun_shot.h"
#include "weapons/guns/gun_sounds.h"
#include "weapons/guns/healing_beam.h"
#include "weapons/guns/lock_on_system.h"
#include "weapons/guns/weapon_object.h"

namespace {
// The camera, where a person aims this robot with it.
CarSmoothFollow* AimingCamera(const Player& robot) {
  CarSmoothFollow* camera = CarSmoothFollow::Instance;
  return camera && robot.isMine && camera->activePlayerLookingAt == &robot ? camera : nullptr;
}

// The camera found the target in the frame before. Whoever drives there is somewhere else by now.
Vector3 MovedSinceAimedOn(const Player& robot) {
  const CarSmoothFollow* camera = AimingCamera(robot);
  const Player* covered = camera ? camera->playerAimingOn.Get() : nullptr;
  return covered && covered->IsAlive() ? covered->centerPosition - camera->centerAimedOn : Vector3{};
}

// Until the eye has come up to the gun, shots leave from the muzzle: it may still look over a wall.
bool FiresFromSights(const Player& robot) {
  const CarSmoothFollow* camera = AimingCamera(robot);
  return camera && robot.aiming && camera->cameraCloseEnoughToAim;
}

Ray LineTo(Vector3 from, Vector3 target) {
  return {from, Unit(target - from)};
}

std::optional<Hit> WallOn(const Ray& line, float length) {
  return CastRay(line, length, {CameraManager::GeometryRaycastMask()});
}

Ray LineFromSights(const Pose& eye, Vector2 axis, Vector3 target) {
  const GunSettings& settings = GameSettings::Guns();
  Ray line = LineTo(eye.position, target);
  if (!settings.actuallyChangeBulletPos) return line;
  // Over the edge that the robot peeks across, not into it.
  if (const std::optional<Hit> edge =
          axis.y < 0 ? WallOn({eye.position, eye.rotation * -Up}, -2 * axis.y) : std::nullopt)
    axis.y = -Clamp(edge->distance - settings.adsBulletMoveUpIfColliding, 0, -axis.y);
  line.start = eye * Vector3{axis.x, axis.y, 0};
  return settings.adjustAimWhenChangingBulletPos ? LineTo(line.start, target) : line;
}

// Over a far wall or hilltop, the camera also sees those who see nothing of its robot. They are taken to look
// from as high above them as the sight passes above the gun.
bool IsSeenFrom(Vector3 target, Vector3 abreast, float aboveMuzzle) {
  constexpr float StillRobot = .4f;  // above every muzzle
  const Vector3 top = abreast + Up * (StillRobot - aboveMuzzle);
  return !WallOn(LineTo(top, target + Up * aboveMuzzle), Distance(top, target));
}

// An instant shot hits what the crosshair covers, unless a wall that the camera sees past is before the
// muzzle, or hides the whole robot.
Ray LineOfInstantShot(const Ray& fromMuzzle, Vector3 eye, Vector3 target) {
  constexpr float NearWall = 20, Clearly = 1;
  const Vector3 muzzle = fromMuzzle.start;
  const float clear = std::min(NearWall, Distance(muzzle, target) - Clearly);
  if (clear <= 0 || WallOn(fromMuzzle, clear)) return fromMuzzle;
  const Ray sight = LineTo(eye, target);
  const Vector3 abreast = sight.At(std::max(0.f, Dot(muzzle - eye, sight.direction)));
  // Past a far corner one sees what is right below the sight, though not the gun at its side.
  if (!IsSeenFrom(target, abreast, abreast.y - muzzle.y)) return fromMuzzle;
  return Dot(target - abreast, sight.direction) > Clearly ? Ray{abreast, sight.direction} : fromMuzzle;
}

// It is heard whatever gun is in the slot that replays it.
void PlayShotOfAddon(const CarGun& gun, const Weapon& weapon) {
  if (!ParticleSystemsManager::HasAudience()) return;
  SoundPlayer::On(gun.Object())
      .PlayAudioClip(weapon.shootSound,
                     {.priority = 60,
                      .volume = weapon.shootAudioVolume,
                      .pitch = Chance().Real(.98f, 1.02f),
                      .spatialBlend = gun.player->GetSpatialBlend(),
                      .minDistanceMultiplier = weapon.shootAudioMinDistanceMultiplier *
                                               (gun.player->isMine ? 1 : GunSounds::OthersCarry)});
}
}  // namespace

bool CarGun::Shoot() {
  if (shotsRemainingInCharge <= 0 && MindsAmmo()) {
    Recharge();
    return false;
  }
  if (!player->activeTurret || !weaponObject) return false;
  // Such a shot of another machine's robot comes as a call of its own.
  if (weapon->networkSendPerShot && !player->IsSimulatedHere()) {
    PayForShot();
    timeLastShot = Clock::Now();
    return true;
  }
  const std::optional<GunShot> shot = PlanShot();
  if (!shot) return false;

  if (Clock::Since(player->timeLastRespawned) > GameSettings::General().forcefieldTimeToAllowShoot)
    player->movedSinceSpawned = true;
  PayForShot();
  shotCount++;
  timeLastShot = Clock::Now();
  weapon->networkSendPerShot ? player->FireExplosive(slotNumber, *shot) : Shoot(*shot);
  AddRecoil();
  return true;
}

std::optional<GunShot> CarGun::PlanShot() {
  constexpr int Seeds = 500000, SpareIDs = 100;
  constexpr float FarAhead = 100;
  const Player* lockedTarget = IsControlledByPilot() ? LockOnSystem::Current().LockedTarget() : nullptr;
  if (weapon->UsesGuidedBullets() && !lockedTarget && !player->isCustomizationPlayer) return {};
  const Vector3 target =
      AimPoint().value_or(Object().Position() + Object().Ahead() * FarAhead) + MovedSinceAimedOn(*player);
  const Ray line = LineOfFire(target);
  // Who peeks over a wall through the sights hits what they see, though the gun is still behind it.
  const Vector3 muzzle = FiresFromSights(*player) ? line.start : MuzzlePosition();
  if (IsControlledByPilot() && !IsWayClear(player->centerPosition, muzzle)) return {};
  aim = Along(line.direction);
  // A person's recoil moves the view, and with it the target.
  if (player->IsSimulatedHere() && !IsControlledByPilot()) aim = Euler(EulerOf(aim) + recoilAnglesVisual);
  if (const GunSettings& settings = GameSettings::Guns(); settings.shootingFollowsTurretRotation)
    aim = aim * About(Up, currentTurretDeltaFromCorrect * Clamp01(settings.followTurretRotationValue));
  if (Gamemodes::CurrentGamemode().competitiveMode) aim = aim * About(Right, recoilAngles.x / 2);

  std::optional<Vector3> direction = aim * Forward;
  if (weapon->firesLikeMortar)
    direction = MortarDirection(line.start, target, ProjectileSpeed(*weapon),
                                -BulletGravity.y * weapon->gravityModifier);
  if (!direction) return {};
  // All of the robot's speed would carry a flame past what it is aimed at.
  const float speedAlong = Dot(player->Velocity(), *direction) * weapon->velocityPercentToMaintain;
  return GunShot{
      .firePosition = line.start,
      .muzzleForward = *direction,
      .gunVelocity = *direction * speedAlong,
      .weaponType = weaponType,
      .randomSeed = Chance().Whole(-Seeds, Seeds),
      .spread = currentSpread,
      .bulletID = weapon->networkSendPerShot ? Chance().Whole(INT_MIN + SpareIDs, INT_MAX - SpareIDs) : -1,
      .targetPlayerID = lockedTarget ? lockedTarget->playerID : -1};
}

Ray CarGun::LineOfFire(Vector3 target) {
  constexpr float PointBlank = 1;
  CarSmoothFollow* camera = AimingCamera(*player);
  if (FiresFromSights(*player)) {
    camera->ApplyCameraRotationInGun(true);
    return LineFromSights(camera->Object().World(), weapon->adsBulletAxis, target);
  }
  const Vector3 mount = Object().Position();
  const Vector3 muzzle =
      GameSettings::Guns().shootingFollowsActualGunPosition ? MuzzlePosition() : GetFutureMuzzlePosition();
  // A muzzle that reaches past its target would fire backwards, or from inside it.
  const bool isPointBlank = Distance(mount, target) < Distance(mount, muzzle) + PointBlank;
  const Ray line = LineTo(isPointBlank ? mount : muzzle, target);
  return camera && weapon->hitscanInstantRaycast
             ? LineOfInstantShot(line, camera->Object().Position(), target)
             : line;
}

void CarGun::Shoot(const GunShot& shot) {
  const Weapon& shotWeapon = PlayerCustomizables::Get(shot.weaponType);
  if (!shotWeapon.punch && !shotWeapon.beam) FireRounds(shotWeapon, shot);
  if (&shotWeapon != weapon) return PlayShotOfAddon(*this, shotWeapon);
  if (weaponObject) {
    const bool followsPause = Clock::Now() - std::exchange(timeLastReplayed, Clock::Now()) >
                              2 * Clock::FrameTime() + 1.1f * ShotInterval();
    shotsInCurrentBurst = followsPause ? 1 : shotsInCurrentBurst + 1;
    weaponObject->Shot();
    if (beam) beam->Pulse();
    if (look) look->ShowShot(shot);
    AddSpread();
    KickRobot();
  }
  if (sounds) sounds->PlayShot(shotWeapon);
  fired.Raise(*this, shot);
}

void CarGun::FireRounds(const Weapon& shotWeapon, const GunShot& shot) {
  constexpr float BelowSights = 1;
  const CarSmoothFollow* camera = &shotWeapon == weapon ? AimingCamera(*player) : nullptr;
  const bool isInSights = camera && FiresFromSights(*player);
  const float speed = ProjectileSpeed(shotWeapon);
  // Where every machine is sent the shot, all know it by the same number.
  const int shotID = shot.bulletID != -1 ? shot.bulletID : Bullet::RandomShotID();
  player->tracerColorIndex = (player->tracerColorIndex + 1) & INT16_MAX;

  Spray spray(shotWeapon, shot);
  while (const std::optional<Spray::Round> round = spray.Next()) {
    Bullet& bullet = Bullet::Fire({*player, shot.weaponType, shot.firePosition,
                                   shot.gunVelocity + round->direction * speed, shot.gunVelocity, shotID});
    bullet.guidedBulletID = round->bulletID;
    if (shotWeapon.UsesGuidedBullets()) bullet.targetPlayer = Players::Find(shot.targetPlayerID);
    if (camera && shotWeapon.hitscanInstantRaycast) {
      // The hit is decided by now; what flies is for the eye, and comes from the gun.
      const Vector3 from =
          isInSights ? shot.firePosition - camera->Object().Above() * BelowSights : MuzzlePosition();
      const Vector3 way = bullet.hitscanHit ? Unit(bullet.hitscanHit->point - from) : round->direction;
      bullet.SetPositionAndVelocity(from, shot.gunVelocity + way * speed, true);
    } else if (isInSights && !GameSettings::Guns().actuallyChangeBulletPos) {
      const Vector2 axis = shotWeapon.adsBulletAxis;
      bullet.SetVisualOffset(camera->Object().WorldRotation() * Vector3{axis.x, axis.y, 0});
    }
  }
}

void CarGun::KickRobot() const {
  constexpr float Scatter = .766f, InTheAir = .3f, PerForce = .001f;
  const bool isGrounded = player->hasGroundThisFrame;
  if (weapon->forceToVehicle == 0 || !player->IsSimulatedHere() || player->HasLegs()) return;
  if (!isGrounded && player->IsAircraft()) return;
  const Vector3 axis = Along(-weaponObject->muzzle->Aside()) *
                       Vector3{Chance().Real(-Scatter, Scatter), Chance().Real(-Scatter, Scatter), 1};
  player->rigidbody->Twist(axis * (weapon->forceToVehicle * PerForce * (isGrounded ? 1 : InTheAir)),
                           PushKind::VelocityChange);
}
