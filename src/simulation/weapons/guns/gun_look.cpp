/*
 * Shows a gun's shots to the viewer in two stages. ShowShot handles the moment itself: it starts
 * flash, light and smoke, and sets how far and at what tilt the model should be thrown back.
 * LateUpdate then carries this on from frame to frame, fading the lamp, hiding or showing the
 * model, thinning the smoke and easing the kick, which CarGun reads back through Kick when it
 * places the model. The two share the times of the last shot and light and the kick values. Lamp,
 * smoke trail, optic and the muzzle for the sights are made when first needed and then kept.
 */
#include "weapons/guns/gun_look.h"

#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/cosmetics.h"
#include "catalogue/weapon.h"
#include "core/frame_context.h"
#include "effects/muzzle_flash.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "picture/quality.h"
#include "picture/surroundings.h"
#include "robot/player.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "weapons/bullets/bullet_look.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/gun_shot.h"
#include "weapons/guns/optic.h"
#include "weapons/guns/weapon_object.h"

COMPONENT(GunLook);

namespace {
constexpr float LightRange = 3, LightBrightness = 1.5f, LightSeenWithin = 100;

// A bought tracer colours the flash too.
MuzzleFlashStyle FlashColors(const Player& robot, const Weapon& weapon) {
  // With no bought tracer, or one without colours, the weapon's own colours stay. Otherwise the
  // index wraps round the list, so index 5 of 3 colours picks the last.
  const TracerColor* tracer = BoughtTracer(robot);
  if (!tracer || tracer->tracerColors.empty()) return {weapon.muzzleFlashColor, weapon.muzzleFlashExtraColor};
  const Color color = tracer->tracerColors[robot.tracerColorIndex % tracer->tracerColors.size()];
  return {color, Blend(color, Color{}, .2f)};
}

float Between(Vector2 range) {
  return Chance().Real(range.x, range.y);
}
}  // namespace

void GunLook::Created() {
  gun = Object().FindAbove<CarGun>();
}

// The robot in customization counts as own, so its effects are not dropped for being far off or
// out of view.
bool GunLook::IsOwn() const {
  return gun->player->isMine || gun->player->isCustomizationPlayer;
}

bool GunLook::IsInSights() const {
  return gun->player->isMine && gun->player->aiming;
}

void GunLook::ShowShot(const GunShot& shot) {
  constexpr float PushPerShot = .1f;
  const Player& robot = *gun->player;
  const Weapon& weapon = *gun->weapon;
  // A shot that is turned away here does not set timeOfShot either, so it causes no kick and no
  // trail of smoke.
  if (weapon.punch || weapon.beam || !(IsOwn() || (robot.renderersShown && robot.inCameraView))) return;
  timeOfShot = Clock::Now();
  if (!gun->isStealthy) Flash(shot);
  if (IsOwn() && !IsInSights() && !robot.playerInvisible) Smoke();

  // A burst pushes the model back by .1 a shot up to the weapon's limit: with a limit of .25 it
  // goes .1, .2, .25. Each shot's own kick comes on top of that and fades back to it.
  baseKick = std::min(baseKick + PushPerShot, weapon.baseGunBackKickMax);
  shotKick = baseKick + weapon.gunBackKickPerShot;
  kickRotation = Euler({Between(weapon.visualGunRecoilX), 0, Between(weapon.visualGunRecoilZ)});
}

void GunLook::Flash(const GunShot& shot) {
  constexpr float LargerFromAfar = 1.5f, InSights = .65f, DimmerInSights = .2f;
  const Player& robot = *gun->player;
  const Weapon& weapon = *gun->weapon;
  MuzzleFlashStyle style = FlashColors(robot, weapon);
  constexpr Color PlainWhite{}, Warm{1, .457f, .06f};
  // Only the light turns warm for a human's shot in the default colour. The flash keeps its own.
  Light(robot.team == HumanTeam && style.color == PlainWhite ? Warm : style.color);

  style.playerIsMine = IsOwn();
  style.isSilent = robot.firesSilently;
  // The random part varies by a fifth either way, so a flash of another's gun comes out at 1.2 to
  // 1.8 times the weapon's scale.
  style.scale = weapon.muzzleFlashScale * Chance().Real(.8f, 1.2f) * (IsOwn() ? 1 : LargerFromAfar);
  style.speed = weapon.muzzleFlashSpeed;
  if (IsInSights()) {
    style.scale *= InSights;
    // Goes through pointers, so that both colours in the style itself are dimmed and not copies of
    // them.
    for (Color* color : {&style.color, &style.extraColor})
      *color = Blend(*color, Color{0, 0, 0}, DimmerInSights);
  }
  MuzzleFlash& flash = MuzzleFlash::At(IsInSights() ? MuzzleInSights() : *gun->weaponObject->muzzle);
  // The chance is in percent: 25 shows a flash on about one shot in four. Customization shows one
  // every time, and at the lowest particle quality only the player's own gun can have one.
  const bool flashes =
      robot.isCustomizationPlayer || ((robot.isMine || ParticleSystemsManager::ParticleQuality > 0) &&
                                      Chance().Real(0, 100) < weapon.muzzleFlashChance);
  if (flashes) flash.ShowMuzzleFlashOfType(weapon.muzzleFlashType, style);
  // Has to come after the weapon's own flash, which needs its own speed.
  style.speed = {1, 1};  // what lies over the flash is the same for all guns
  if (!IsOwn() && robot.team == AlienTeam) flash.ShowMuzzleFlashOfType(MuzzleFlashType::AlienSparkles, style);
  if (!robot.isMine) return;
  // A robot with legs gets its halo even when chance has denied the flash.
  if ((flashes || robot.HasLegs()) && !robot.playerInvisible)
    flash.ShowMuzzleFlashOfType(MuzzleFlashType::Halo, style);
  if (weapon.explosive && !IsInSights())
    ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::RPGSmoke, gun->MuzzlePosition(),
                                                      Along(shot.muzzleForward),
                                                      {.mainTint = style.color, .drift = robot.Velocity()});
}

// The true one would flash right on the target. This one stands
// at the picture's lower edge, and looks the same at any zoom.
SceneObject& GunLook::MuzzleInSights() {
  constexpr float Ahead = 2, Below = 1.12f;
  if (!sightMuzzle) sightMuzzle = Object().AddChild("SightMuzzle");
  const FrameContext& view = FrameContext::Current();
  // Half the picture's height at that distance. A field of view of 90 degrees gives 2, which puts
  // the muzzle 2.24 below the middle, just outside the picture.
  const float halfHeight = Ahead * std::tan(view.fieldOfView / 2 / DegreesPerRadian);
  sightMuzzle->MoveTo(view.cameraPose *
                      Pose{{0, -Below * halfHeight, Ahead}, About(Right, -view.fieldOfView / 2)});
  // Scaling by the same half height makes the flash shrink along with the view when zoomed in.
  sightMuzzle->localScale = Vector3{1, 1, 1} * halfHeight;
  return *sightMuzzle;
}

// One lamp is kept for each gun and lit again by every shot. Setting timeOfLight starts its fade
// afresh, even if the last one is still going on.
void GunLook::Light(Color color) {
  if (!IsOwn() &&
      (Quality::current.level == QualityLevel::Low || gun->player->distanceFromCamera > LightSeenWithin))
    return;
  if (!light) light = gun->weaponObject->muzzle->AddChild("MuzzleFlashLight").Add<Lamp>();
  light->color = color;
  light->range = LightRange;
  light->SetEnabled(true);
  timeOfLight = Clock::Now();
}

void GunLook::Smoke() {
  const WeaponObject& model = *gun->weaponObject;
  const EffectStyle style{.isOnFloor = false, .drift = gun->player->Velocity()};
  const int quality = ParticleSystemsManager::ParticleQuality;
  if (quality > 1) ParticleSystemsManager::Show("MuzzleSmoke", model.muzzle->World(), style);
  // Quality 2 stops here with smoke at the muzzle alone. Cases need a higher one, a port to leave
  // by, and a gun that neither fires explosives nor has a looping sound.
  if (quality <= 2 || !model.ejectPoint || gun->weapon->explosive || gun->weapon->loopingAudio) return;
  // The place is the port's, but the direction is that of the gun.
  const Pose port{model.ejectPoint->Position(), Object().WorldRotation()};
  ParticleSystemsManager::Show("ShellSmoke", port, style);
  if (gun->weapon->human) ParticleSystemsManager::Show("SpentCase", port, style);
}

void GunLook::LateUpdate() {
  if (light && light->IsEnabled()) FadeLight();
  if (!IsOwn() && !gun->player->DoVisualUpdateForThisFrame()) return;
  const bool looksThrough = IsInSights() && CarSmoothFollow::Instance && CarSmoothFollow::Instance->hideGun;
  const bool hides = looksThrough || gun->IsStowed();
  // A hidden one again and again: its robot shows all that it carries whenever it comes into view.
  const bool returns = std::exchange(isHidden, hides) && !hides && gun->player->figure->IsEnabled();
  // Three cases: while hidden the renderers are switched off every frame, on the frame of return
  // they are switched on once, and otherwise they are not touched. The return needs the robot's
  // figure enabled, so that a gun does not appear on a hidden robot.
  if (hides || returns) gun->weaponObject->SetRenderersEnabled(returns);
  ShowOptic(looksThrough);
  if (sightMuzzle && IsInSights()) MuzzleInSights();
  if (gun->player->isMine) TrailSmoke();
  RelaxKick();
}

// The player's own optic is active just while the gun is hidden to look through it. Those of
// others show on the active gun of a living, visible robot.
void GunLook::ShowOptic(bool looksThrough) {
  SceneObject* scope = gun->weaponObject->optic;
  if (!scope) return;
  if (!optic) optic = scope->Add<Optic>([this](Optic& made) { made.isOwn = IsOwn(); });
  const Player& robot = *gun->player;
  optic->active =
      IsOwn() ? looksThrough
              : gun->IsActiveGun() && robot.IsAlive() && robot.renderersShown && !robot.playerInvisible;
}

void GunLook::FadeLight() {
  constexpr float QuickGun = 500, Dark = .02f;
  // One frame is taken off, so the lamp has its full brightness in the frame of the shot and does
  // not start out faded.
  const float age = std::max(0.f, Clock::Since(timeOfLight) - Clock::FrameTime());
  // Brightness falls to .08 of its start in a fourteenth of a second, or in a thirtieth for quick
  // guns, whose next shot comes sooner.
  light->brightness = LightBrightness * gun->weapon->muzzleFlashScale *
                      std::pow(.08f, age * (gun->RPMPerks() >= QuickGun ? 30 : 14));
  light->SetEnabled(light->brightness > Dark);
}

void GunLook::TrailSmoke() {
  constexpr float SmokesFor = 3, ThinsFor = 1.5f;
  const float age = Clock::Since(timeOfShot);
  if (IsInSights() || !(gun->overheated || age < SmokesFor)) {
    if (smokeTrail) smokeTrail->Stop();
    return;
  }
  if (!smokeTrail)
    smokeTrail = gun->weaponObject->muzzle->AddChild("MuzzleSmokeTrail").Add<Particles>([&](Particles& made) {
      const std::vector<std::string>& ofTeams = GameSettings::Graphics().muzzleSmokeTrailMaterialsForTeams;
      // The bool serves as the index: 1 for a gun that is alien only, 0 for any other. A list too
      // short for it leaves the effect as it was.
      const size_t team = gun->weapon->alien && !gun->weapon->human;
      if (team < ofTeams.size()) made.effect = ofTeams[team];
      made.isOnFloor = false;
    });
  // Thins evenly from 1.5 to 1 over a second and a half, so it is 1.25 half way through.
  smokeTrail->rateFactor = gun->overheated ? .6f : Blend(1.5f, 1.f, Clamp01(age / ThinsFor));
  smokeTrail->Play();
}

// Quick guns come forward sooner, or they would never be seen to move.
void GunLook::RelaxKick() {
  constexpr float TurnRate = 28, ReturnRate = 25, HeldFor = .1f, Settled = 2;
  // Time since the last call and not the frame time, because LateUpdate skips frames for the
  // robots of others.
  const float seconds = Clock::Since(std::exchange(timeLastRelaxed, Clock::Now())), rpm = gun->weapon->RPM;
  // By now the rest is too small to see, so the pose is set exactly to rest and the easing saved.
  if (Clock::Since(timeOfShot) > Settled) {
    kick = {};
    return;
  }
  // The rate follows the gun within bounds: 350 rounds a minute is held at .8 and gives 20.8, and
  // 1400 reaches the upper bound with 52.
  kick.position.z = Damp(kick.position.z, -shotKick, 26 * Clamp(rpm / 700, .8f, 2), seconds);
  kick.rotation = Damp(kick.rotation, kickRotation, TurnRate, seconds);
  shotKick = Damp(shotKick, baseKick, 18 * Clamp(rpm / 600, .8f, 2), seconds);
  // The burst's push and the tilt fade only after a tenth of a second without a shot. Above 600
  // rounds a minute the next shot comes before that, so the push holds through the burst.
  if (Clock::Since(timeOfShot) < HeldFor) return;
  baseKick = Damp(baseKick, 0.f, ReturnRate, seconds);
  kickRotation = Damp(kickRotation, Rotation{}, TurnRate, seconds);
}
