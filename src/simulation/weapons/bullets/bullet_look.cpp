#include "weapons/bullets/bullet_look.h"

#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "catalogue/cosmetics.h"
#include "catalogue/weapon.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "picture/quality.h"
#include "picture/ribbons.h"
#include "picture/visual.h"
#include "player/player.h"
#include "sound/sound_source.h"
#include "weapons/bullets/bullet.h"

COMPONENT(BulletLook);

namespace {

constexpr float SmokeSeconds = 1.5f;  // no puff of the recipe lasts longer

bool IsAiming(const Player& owner) {
  return owner.isMine && owner.aiming;
}

bool IsFlame(const Weapon& weapon) {
  return weapon.trailRendererMaterial == "trail_flame";
}

bool IsLobbed(const Weapon& weapon) {
  return weapon.explosive && weapon.bulletRenderType == BulletRenderType::Capsule &&
         !weapon.useCapsuleRenderer;
}

const char* LightOf(const Weapon& weapon) {
  if (IsFlame(weapon)) return "Projectile_Flame";
  if (IsLobbed(weapon)) return "Projectile_Mortar";
  constexpr const char* ByRenderType[] = {"",
                                          "Projectile_Laser",
                                          "Projectile_Laser2",
                                          "Projectile_Plasma",
                                          "Projectile_Shotgun",
                                          "Projectile_Rocket",
                                          "Projectile_Capsule"};
  return ByRenderType[static_cast<int>(weapon.bulletRenderType)];
}

// Only what is slow and large enough to be made out.
const char* BodyOf(const Weapon& weapon) {
  if (weapon.bulletRenderType == BulletRenderType::Rocket) return "projectile_rocket";
  if (IsLobbed(weapon)) return "projectile_grenade";
  if (weapon.bulletRenderType != BulletRenderType::Plasma || !weapon.useSmokeTrail) return nullptr;
  return weapon.UsesGuidedBullets() ? "projectile_larva" : "projectile_egg";
}

const char* MotorOf(const Weapon& weapon) {
  if (weapon.bulletRenderType == BulletRenderType::Rocket) return "rocket_flight";
  return weapon.acceleration > 0 || weapon.UsesGuidedBullets() ? "rocket_flight_alien" : nullptr;
}

struct Hardware {
  Asset<Model> body;
  Asset<Sound> motor;
};

// Kept, since looking assets up by name allocates.
const Hardware& HardwareOf(const Weapon& weapon) {
  const auto [entry, isNew] = PerGame<std::map<WeaponType, Hardware>>().try_emplace(weapon.weaponType());
  if (isNew && BodyOf(weapon)) entry->second.body = Assets::Find<Model>(BodyOf(weapon));
  if (isNew && MotorOf(weapon)) entry->second.motor = Sound::Named(MotorOf(weapon));
  return entry->second;
}

const RibbonStyle& TrailStyleOf(const Weapon& weapon) {
  static const RibbonStyle tracer{
      .width = .11f, .widths = Curve({{0, 1}, {1, .3f}}), .cover = .8f, .core = .15f};
  static const RibbonStyle laser{
      .width = .15f, .widths = Curve({{0, 1}, {1, .2f}}), .cover = .8f, .core = .1f};
  static const RibbonStyle flame{.sprite = "trailsmoke",
                                 .width = .06f,
                                 .widths = Curve({{0, 1}, {1, .1f}}),
                                 .tint = {1, .6f, .4f, .5f},
                                 .core = 0,
                                 .tileLength = 3};
  static const RibbonStyle smoke{.sprite = "trailsmoke",
                                 .width = .15f,
                                 .widths = Curve({{0, .8f}, {.25f, 2.5f}, {1, 4}}),
                                 .isLight = false,
                                 .tileLength = 6};
  if (IsFlame(weapon)) return flame;
  if (weapon.trailRendererMaterial == "trail_smoke") return smoke;
  return weapon.trailRendererMaterial == "trail_laser" ? laser : tracer;
}

// A bought tracer colours all that doesn't explode.
template <class Look>
const Look* TracerLook(const Shot& shot, const Weapon& weapon, std::vector<Look> TracerColor::*looks) {
  const TracerColor* tracer = BoughtTracer(shot.owner);
  if (!tracer || weapon.explosive) return nullptr;
  const std::vector<Look>& all = tracer->*looks;
  return all.empty() ? nullptr : &all[shot.owner.tracerColorIndex % all.size()];
}

float TrailSeconds(const Player& owner, const Weapon& weapon) {
  float seconds = weapon.trailRendererTime;
  if (weapon.trailRendererTimeMax > 0) seconds = Chance().Real(seconds, weapon.trailRendererTimeMax);
  if (owner.isMine) return seconds * Chance().Real(.7f, 1.3f);
  if (owner.flying) seconds *= 2;
  if (weapon.human) seconds *= Chance().Real(.5f, 1.1f);
  return seconds * weapon.trailRendererTimeNonLocalMultiplier;
}

Particles& AddStream(SceneObject& object) {
  return object.Add<Particles>([](Particles& made) { made.playsAtOnce = made.isOnFloor = false; });
}

}  // namespace

const TracerColor* BoughtTracer(const Player& robot) {
  const CustomizedPart* slot = robot.playerCustomization->Slot(CustomizationType::TracerColor);
  const auto* tracer = slot ? static_cast<const TracerColor*>(slot->playerCustomizable) : nullptr;
  return tracer && tracer->TypeOfTracer != TracerColorType::Default ? tracer : nullptr;
}

void BulletLook::Created() {
  SceneObject& head = Object().AddChild("Head");
  light = AddStream(head);
  smoke = AddStream(Object());
  fire = AddStream(Object());
  body = head.Add<Visual>([](Visual& made) { made.castsShadow = false; });
  body->SetEnabled(false);
  trail = Object().Add<TrailRibbon>();
  motor = Object().Add<SoundSource>();
}

void BulletLook::Begin(const Shot& shot, const Weapon& weapon) {
  const Player& owner = shot.owner;
  gunVelocity = shot.startingGunVelocity;
  isShown = false;
  // A light's tail must not stick out of the gun, nor its glare fill the sights.
  showDistance = IsAiming(owner)                       ? (weapon.MuzzleVelocity() > 80 ? 10 : 3)
                 : weapon.explosive || IsFlame(weapon) ? 0
                                                       : 2;
  jitter = !owner.isMine                          ? weapon.randomizePositionAmountNonLocal
           : IsAiming(owner) && !weapon.explosive ? 0
                                                  : weapon.randomizePositionAmount;
  ChooseLight(shot, weapon);
  body->shape = HardwareOf(weapon).body;
  motor->sound = HardwareOf(weapon).motor;
  ChooseTrail(shot, weapon);
  ChooseExhaust(owner, weapon);
}

void BulletLook::ChooseLight(const Shot& shot, const Weapon& weapon) {
  const bool isOwn = shot.owner.isMine;
  const Color* tracer = TracerLook(shot, weapon, &TracerColor::tracerColors);
  light->effect = !isOwn && weapon.renderTypeLocalViewOnly ? "" : LightOf(weapon);
  const Color stray{Chance().Real(), Chance().Real(), Chance().Real()};  // so that no two look alike
  light->mainTint = light->extraTint = Blend(tracer ? *tracer : weapon.bulletColor, stray, .1f);
  light->opacity = IsAiming(shot.owner) ? weapon.opacityWhenAiming : 1;
  // The scale lengthens and widens it; the size takes the widening back.
  const float length = std::max(.1f, weapon.capsuleLengthScale);
  light->scale = weapon.capsuleRendererScale * (isOwn ? 1 : weapon.renderTypeScaleNonLocal) * length;
  light->sizeFactor = 1 / length;
}

void BulletLook::ChooseTrail(const Shot& shot, const Weapon& weapon) {
  const Player& owner = shot.owner;
  const Gradient* tracer = TracerLook(shot, weapon, &TracerColor::tracerColorGradients);
  static_cast<RibbonStyle&>(*trail) = TrailStyleOf(weapon);
  trail->colors = tracer ? *tracer : weapon.trailRendererGradient;
  trail->width *=
      weapon.trailWidthMultiplier * (owner.isMine ? 1 : weapon.trailWidthNonLocalMult) * (tracer ? 1.5f : 1);
  trail->seconds = TrailSeconds(owner, weapon) * (tracer ? 2 : 1);
  if (IsAiming(owner)) {
    constexpr float NarrowerUnderTheEye = .4f;
    trail->tint.a *= weapon.aimDownSightTrailAlpha;
    trail->width *= NarrowerUnderTheEye;
  }
  if (owner.isMine && !trail->isLight) {
    constexpr float SeenThrough = .3f;  // the own smoke must not hide where the shot goes
    trail->tint.a *= SeenThrough / weapon.projectilesPerShot;
  }
  trail->SetEnabled(weapon.useTrailRenderer);
  RestartTrail();
  // Seen from a moving robot, a trail that stood still would come out of the gun's side.
  isTrailCarried = owner.isMine && trail->isLight;
}

void BulletLook::ChooseExhaust(const Player& owner, const Weapon& weapon) {
  constexpr float TooFastForPuffs = 200, PuffsAMetre = 1.3f, OwnPuffsAMetre = .25f;
  const bool smokes = weapon.useSmokeTrail && Quality::current.level != QualityLevel::Low &&
                      weapon.MuzzleVelocity() < TooFastForPuffs;
  smoke->effect = smokes ? "Projectile_Smoke" : "";
  smoke->mainTint = weapon.smokeColor;
  smoke->perMetre = (owner.isMine ? OwnPuffsAMetre : PuffsAMetre) / weapon.projectilesPerShot;
  smoke->opacity = IsAiming(owner) ? .06f : owner.isMine ? .2f : 1;  // the shooter looks along all of it
  const bool burns = weapon.bulletRenderType == BulletRenderType::Rocket || HasBurnerLit(owner);
  fire->effect = burns ? "BulletBurner" : "";
}

void BulletLook::RestartTrail() {
  if (trail->IsEnabled()) trail->Clear();
}

void BulletLook::Fly(float flown) {
  if (isTrailCarried) trail->Shift(gunVelocity * Clock::FrameTime());
  light->Object().local.position = jitter > 0 ? Chance().InSphere() * jitter : Vector3{};
  if (!isShown && flown > showDistance) Show();
}

void BulletLook::Show() {
  isShown = true;
  body->SetEnabled(body->shape != nullptr);
  motor->Play();
  if (ParticleSystemsManager::ParticleQuality <= 0) return;
  for (Particles* stream : {light.Get(), smoke.Get(), fire.Get()}) {
    stream->SetEnabled(!stream->effect.empty());
    stream->Play();
  }
}

float BulletLook::End() {
  const bool leavesPuffs = smoke->IsPlaying() || fire->IsPlaying();
  for (Particles* stream : {light.Get(), smoke.Get(), fire.Get()}) stream->Stop();
  body->SetEnabled(false);
  motor->Stop();
  return std::max(trail->seconds, leavesPuffs ? SmokeSeconds : 0);
}

void BulletLook::Hide() {
  for (Particles* stream : {light.Get(), smoke.Get(), fire.Get()}) stream->SetEnabled(false);
  trail->SetEnabled(false);
}
