// What happens to the local robot, and what the camera makes of it.
#include "base/clock.h"
#include "base/easing.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "camera/dazzle.h"
#include "camera/look_angles.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/weapon.h"
#include "core/debug_values.h"
#include "picture/camera.h"
#include "robot/player.h"
#include "tuning/camera_recoil.h"
#include "tuning/camera_settings.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/recoil_recording.h"

namespace {
constexpr float DirtReach = 20, DeathStaticTime = 1.4f, CrosshairFadeTime = 0.1f;
constexpr float FlinchPerDamage = 8 / 25.f, BoomFlinchPerDamage = 12 / 25.f;  // degrees
constexpr float TurboBuzz = 0.64f, HoverBuzzPerAcceleration = 0.0046f, HoverBuzzFadeSpeed = 4;
constexpr float KnockPerImpulse = 1e-5f, KnockDecay = 8.75f;
constexpr Vector3 AboveWreck{0, 3, 0};

// An air cushion hums as it gets going.
float HoverBuzz(const Player& robot) {
  if (!robot.IsHovering()) return 0;
  const Vector3 ahead = robot.Object().Ahead();
  const float speed = std::abs(Dot(robot.Velocity(), ahead));
  // Up to a speed of 4 the hum depends on acceleration alone; beyond that it thins out. An
  // acceleration of 100 gives 0.46 degrees of roll at speed 2 and 0.23 at speed 8.
  return std::abs(Dot(robot.acceleration, ahead)) * HoverBuzzPerAcceleration * HoverBuzzFadeSpeed /
         std::max(speed, HoverBuzzFadeSpeed);
}

// The view dips towards where the robot last ran into something.
Rotation Knock(const Player& robot) {
  if (robot.HasLegs() || !robot.IsAlive()) return {};
  const float left = std::exp(-KnockDecay * Clock::Since(robot.timeLastCollided));
  const Vector3 place = robot.lastLocalCollisionPoint;
  // A hit ahead of the middle (z) pitches the view and one to the side (x) rolls it, more so
  // further out. An impulse of 100000 one unit ahead gives 1 degree at first and about 0.42 after
  // a tenth of a second.
  return Euler(Vector3{place.z, 0, place.x} * (left * Length(robot.lastCollisionImpulse) * KnockPerImpulse));
}
}  // namespace

void CarSmoothFollow::JoltView(const Jolt& jolt) {
  if (Instance) Instance->Explosion(jolt);
}

void CarSmoothFollow::Explosion(const Jolt& jolt) {
  const Player* robot = Player::LocalPlayer;
  if (!robot || !activePlayerLookingAt) return;
  // The view may have left a dead robot, so distances then count from the lens.
  const Vector3 feltAt = robot->IsAlive() ? robot->centerPosition : Lens().position;
  if (!shake.Add(jolt, feltAt) || !jolt.showDirtScreen) return;
  // Power 2 at 5 units leaves 1.5: dirt for 1.5 seconds at full opacity. Power 0.4 at 10 units
  // leaves 0.2, shown for the least time of 0.5 seconds at opacity 0.2. From 20 units on there is
  // none.
  const float dirt = jolt.power * (1 - Distance(feltAt, jolt.position) / DirtReach);
  if (dirt > 0) dirtThrown.Raise(Clamp(dirt, 0.5f, 3), Clamp01(dirt));
}

void CarSmoothFollow::ExplosionAfterTime(float delay, const Jolt& jolt) {
  joltsOnTheirWay.push_back({Clock::Now() + delay, jolt});
}

void CarSmoothFollow::FeelArrivedJolts() {
  const auto hasArrived = [](const TravellingJolt& one) { return one.arrival <= Clock::Now(); };
  // Explosion raises an event inside this loop, so its listeners must not queue another jolt:
  // growing the vector would invalidate the iteration.
  for (const TravellingJolt& one : joltsOnTheirWay)
    if (hasArrived(one)) Explosion(one.jolt);
  std::erase_if(joltsOnTheirWay, hasArrived);
}

void CarSmoothFollow::Shot(const Weapon& weapon) {
  if (!activePlayerLookingAt) return;
  shake.AddShot(CameraRecoil::Named(weapon.recoilScriptable),
                Player::LocalPlayer && Player::LocalPlayer->aiming);
}

void CarSmoothFollow::ShowStaticOverlay(float duration, float startOpacity) {
  staticStartOpacity = startOpacity;
  staticStartTime = Clock::Now();
  staticEndTime = staticStartTime + duration;
}

float CarSmoothFollow::StaticOverlayOpacity() const {
  if (!activePlayerLookingAt) return 0;
  // The end is passed before the start so that the share falls with time. While any static is left
  // it takes the place of the flash.
  const float ofDeath = staticStartOpacity * ShareOf(Clock::Now(), staticEndTime, staticStartTime);
  return ofDeath > 0 ? ofDeath : Dazzle::Current().Opacity();
}

void CarSmoothFollow::PhysicsStep() {
  const Player* robot = Player::LocalPlayer;
  if (!robot || !robot->IsAlive() || robot->HasLegs() || robot->movement->hover) return groundHits.Forget();
  // The fixed distance makes the position irrelevant: Add skips its range test and the wave is not
  // weakened. A step with too little power is refused by Add.
  Explosion({.power = groundHits.Feel(*robot),
             .fixedDistance = 1,
             .isWave = true,
             .axis = GameSettings::Camera().groundHitScreenShakeAxis});
}

void CarSmoothFollow::Shake(const Player& robot) {
  const bool isBoosting = robot.turboInUse && robot.hasGroundThisFrame;
  shake.Advance({.place = robot.IsAlive() ? robot.centerPosition : Lens().position,
                 .fieldOfView = camera->fieldOfView,
                 .usualFieldOfView = CameraManager::Default_Game_FOV(),
                 .recoilFactor = robot.movement->cameraVisualRecoilMultiplier,
                 .turboBuzz = isBoosting ? TurboBuzz * GameSettings::Camera().turboShakeAmount : 0,
                 .hoverBuzz = HoverBuzz(robot)},
                Clock::FrameTime());
  const CarGun* gun = robot.ActiveCarGun();
  // What is recorded is the gun's own kick.
  const bool isSteady = gun && RecoilRecording::IsMaking(*gun);
  // While the gun's recoil is being recorded the shake is left out; the knock from collisions
  // stays.
  addedRecoilRotation = (isSteady ? Rotation{} : shake.turn) * Knock(robot);
  DebugValues::Current().otherAddedAngles = SignedEulerOf(addedRecoilRotation);
  // Aiming hides the crosshair at once; it returns over 0.1 seconds, a fifth per frame at 50
  // frames a second.
  crosshairAlpha = robot.aiming ? 0 : Toward(crosshairAlpha, 1, Clock::FrameTime() / CrosshairFadeTime);
}

void CarSmoothFollow::GotHit(const RobotHit& hit) {
  const Player& victim = hit.victim;
  if (&victim != Player::LocalPlayer || !victim.IsAlive() || hit.damage <= 0 ||
      hit.hit.weaponType == WeaponType::RAM)
    return;
  const GameGeneralSettings& general = GameSettings::General();
  const float perDamage = hit.hit.weaponType == WeaponType::SonicBoom
                              ? BoomFlinchPerDamage
                              : FlinchPerDamage * (victim.aiming ? general.flinchADSMultiplier : 1);
  // Blows that are meant to kill outright count 99999.
  const float damage = std::min(hit.damage, victim.maxHealthCached);
  // With all multipliers at 1, 25 damage allows 8 degrees, or 12 from a sonic boom; Flinch picks
  // at random within that.
  shake.Flinch(damage * perDamage * victim.body->aimPunchMultiplier * general.globalFlinchMultiplier);
}

void CarSmoothFollow::Killed(const Death& death) {
  if (&death.victim != Player::LocalPlayer) return;
  killerPlayer = death.killer;
  // ShowDeath sets this and does not clear it, so a new death has to.
  killerPlayerDied = false;
  deathCamVel = 0;
  // OutOfWreck reads the old position and heading before either is overwritten. StayWith puts the
  // lens at the first of these and LookOver rises from the second, so both must start out equal.
  poseWithoutAdjustments.position = posLastTimeAlive = OutOfWreck(death.victim.centerPosition);
  Dazzle::Current().ClearFlash();
  ShowStaticOverlay(DeathStaticTime, 1);
}

void CarSmoothFollow::Respawned(Player& robot) {
  robot.SettleForCamera();
  if (&robot != Player::LocalPlayer) return;

  const Pose place = robot.Object().World();
  ownRobot = robot;
  killerPlayer = spectatingPlayer = nullptr;
  StopWatching();
  // Taking the angles from the forward direction alone leaves out any roll of the spawn place.
  // Both offsets are set, so nothing eases over from the last life.
  angleOffset = lerpedAngleOffset = Euler(LookAngles(place.rotation * Forward));
  poseWithoutAdjustments = {place.position, angleOffset};
  posLastTimeAlive = place.position + AboveWreck;  // for who dies before a frame has shown this life
  activeControlBefore = ActiveControlType::Vehicle;
  boom.reset();
  groundHits.Forget();
  fieldOfView.Settle(robot);
}
