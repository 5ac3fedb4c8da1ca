/*
 * Draws and sounds one bullet. The first Begin dresses it for its weapon and for whether it is the
 * player's own, and later shots keep those parts, so a bullet must be used again for the same
 * pairing. Begin then chooses the looks of this shot, Fly reveals and stretches it by the metres
 * flown, and End stops the streams and returns how long the trails still need. Hide switches the
 * rest off after that. Light, body, motor and second trail may be missing, hence the tests for
 * null.
 */
#include "weapons/bullets/bullet_look.h"

#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "catalogue/cosmetics.h"
#include "catalogue/weapon.h"
#include "effects/particle_systems_manager.h"
#include "effects/placed_effects.h"
#include "objects/component_entry.h"
#include "picture/quality.h"
#include "picture/ribbons.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "sound/sound_source.h"
#include "weapons/bullets/bullet.h"

COMPONENT(BulletLook);

namespace {
constexpr float SmokeSeconds = 1.5f;  // no puff of the recipe lasts longer
constexpr float TooFastForPuffs = 200;

Asset<Template> ProjectileOf(const Weapon& weapon, BulletRenderType type) {
  const auto named = [](std::string_view name) { return Assets::Find<Template>(Text("projectiles/", name)); };
  if (type == BulletRenderType::None) return nullptr;
  // A type that was forced on the weapon goes by the type's name. The weapon's usual type first
  // looks for a projectile named after the weapon and falls back on the type's.
  if (type != weapon.bulletRenderType) return named(NameOf(type));
  const Asset<Template> own = named(NameOf(weapon.weaponType()));
  return own ? own : named(NameOf(type));
}

// A bought tracer colours all that doesn't explode.
template <class Look>
const Look* TracerLook(const Shot& shot, const Weapon& weapon, std::vector<Look> TracerColor::*looks) {
  const TracerColor* tracer = BoughtTracer(shot.owner);
  if (!tracer || weapon.explosive) return nullptr;
  const std::vector<Look>& all = tracer->*looks;
  // Null tells the caller to use the weapon's own colours. The index wraps around: 7 among three
  // looks takes the one at 1.
  return all.empty() ? nullptr : &all[shot.owner.tracerColorIndex % all.size()];
}

// No two look quite alike.
Color Varied(Color color) {
  constexpr float Share = .15f, Darkest = .8f;
  const auto any = [] { return Color{Chance().Real(), Chance().Real(), Chance().Real()}; };
  // The colour is drawn 15 percent towards a random one and then multiplied, channel by channel,
  // by a second. Its alpha stays as it was.
  const Color stray = Blend(color, any(), Share), light = Blend(Color{}, any(), 1 - Darkest);
  return {stray.r * light.r, stray.g * light.g, stray.b * light.b, color.a};
}

float TrailSeconds(const Player& owner, const Weapon& weapon) {
  float seconds = weapon.trailRendererTime;
  if (weapon.trailRendererTimeMax > 0) seconds = Chance().Real(seconds, weapon.trailRendererTimeMax);
  // The factors below are for other players' trails. One second from a flying human weapon becomes
  // 2 * .5 to 2 * 1.1, so 1 to 2.2 seconds, before the last multiplier.
  if (owner.isMine) return seconds * Chance().Real(.7f, 1.3f);
  if (owner.flying) seconds *= 2;
  if (weapon.human) seconds *= Chance().Real(.5f, 1.1f);
  return seconds * weapon.trailRendererTimeNonLocalMultiplier;
}

Curve WithStart(const Curve& widths, float factor) {
  std::vector<Vector2> points = widths.Points();
  // The first point alone is scaled, so a trail may start wider or narrower and still run into the
  // same curve. A curve without points stays empty.
  if (!points.empty()) points.front().y *= factor;
  return points;
}

bool SmokesAtAll(const Weapon& weapon) {
  return Quality::current.level != QualityLevel::Low && weapon.MuzzleVelocity() < TooFastForPuffs;
}
}  // namespace

const TracerColor* BoughtTracer(const Player& robot) {
  const CustomizedPart* slot = robot.playerCustomization->Slot(CustomizationType::TracerColor);
  const auto* tracer = slot ? static_cast<const TracerColor*>(slot->playerCustomizable) : nullptr;
  // A missing slot, an empty one and the default tracer all come out as null, so callers have one
  // case to test.
  return tracer && tracer->TypeOfTracer != TracerColorType::Default ? tracer : nullptr;
}

void BulletLook::Dress() {
  BulletRenderType type = weapon->bulletRenderType;
  if (!isOwn && weapon->renderTypeLocalViewOnly) type = BulletRenderType::None;
  isCapsule = isOwn && weapon->useCapsuleRenderer;
  // This comes last, so an own capsule is drawn even if another type was chosen above. With None
  // there is no projectile, and head, light, body and motor stay null.
  if (isCapsule) type = BulletRenderType::Capsule;
  if (const Asset<Template> projectile = ProjectileOf(*weapon, type)) {
    head = projectile->PlaceUnder(Object());
    light = head->Find<Particles>();
    body = head->FindBelow<Visual>();
    scaleChangeMesh = head->FindBelow<ScaleChangeMesh>();
    motor = head->Find<SoundSource>();
  }

  const auto addStream = [this](const char* effect) -> Particles& {
    return Object().Add<Particles>([&](Particles& made) {
      // The streams wait for Show or CatchFire to start them.
      made.playsAtOnce = made.isOnFloor = false;
      made.effect = effect;
    });
  };
  smoke = addStream("Projectile_Smoke");
  fire = addStream("BulletBurner");
  trail = Object().Add<TrailRibbon>();
  // The cast assigns the style part of the ribbon and leaves its other state as it is.
  static_cast<RibbonStyle&>(*trail) = RibbonStyle::OfEffect(weapon->trailRendererMaterial);
  trail->widths =
      isOwn ? weapon->localTrailWidthCurve : WithStart(trail->widths, weapon->trailStartWidthMultiplier);
  // The recipe's width has to be read here, because ChooseTrail overwrites trail->width with each
  // shot.
  trailWidth = isOwn ? 1 : trail->width * weapon->trailWidthMultiplier * weapon->trailWidthNonLocalMult;
}

void BulletLook::Begin(const Shot& shot, const Weapon& shotWeapon) {
  const Player& owner = shot.owner;
  // Parts are made once, as a bullet is used many times. What differs between shots must be set
  // below this block, or it would linger from the last one.
  if (!weapon) {
    weapon = &shotWeapon;
    isOwn = owner.isMine;
    Dress();
  }
  gunVelocity = shot.startingGunVelocity;
  isShown = false;
  isInSights = isOwn && owner.aiming;
  jitter = !isOwn                             ? weapon->randomizePositionAmountNonLocal
           : isInSights && !weapon->explosive ? 0
                                              : weapon->randomizePositionAmount;
  if (motor) motor->SetEnabled(!owner.firesSilently);
  if (light) ChooseLight(shot);
  // The order matters: ChooseExhaust reads the trail's seconds, and ChooseWhenShown clears the
  // bands that are enabled by then.
  ChooseTrail(shot);
  ChooseExhaust(owner);
  ChooseWhenShown(owner.aiming);
}

void BulletLook::ChooseLight(const Shot& shot) {
  constexpr int Variants = 3;  // for recipes that have some
  const Color* tracer = TracerLook(shot, *weapon, &TracerColor::tracerColors);
  light->mainTint = light->extraTint = Varied(tracer ? *tracer : weapon->bulletColor);
  if (scaleChangeMesh) body->coat = Coat{.color = light->mainTint};
  light->isOwn = isOwn;
  light->variant = Chance().Whole(0, Variants);
  light->isOnFloor = false;
  const auto uneven = [] { return Chance().Real(.95f, 1.05f); };
  width = weapon->capsuleRendererScale * (isOwn ? 1 : weapon->renderTypeScaleNonLocal) * uneven();
  // A scale of .5 and a length scale of 4 give a length of about 2, give or take the uneven
  // factors. The lower bound of .1 keeps a zero length scale from making the light vanish, as
  // Stretch divides by its scale.
  length = width * std::max(.1f, weapon->capsuleLengthScale) * uneven();
  // A phase of its own keeps lasers from pulsing in step.
  wobble = Chance().Real(0, 100);
}

void BulletLook::ChooseTrail(const Shot& shot) {
  const Player& owner = shot.owner;
  const Gradient* tracer = TracerLook(shot, *weapon, &TracerColor::tracerColorGradients);
  trail->colors = tracer ? *tracer : weapon->trailRendererGradient;
  // It starts from trailWidth and not from the last shot's width, or the factors would pile up
  // with reuse.
  trail->width = trailWidth * (isOwn ? Chance().Real(.7f, 1.1f) : tracer ? 1.5f : 1);
  trail->seconds = TrailSeconds(owner, *weapon) * (tracer ? 2 : 1);
  trail->subdivisions = isOwn ? weapon->subdivisions : 1;
  trail->tint = {};
  if (isInSights) {
    constexpr float NarrowerUnderTheEye = .4f;
    trail->tint.a *= weapon->aimDownSightTrailAlpha;
    trail->width *= NarrowerUnderTheEye;
  }
  if (isOwn && !trail->isLight) {
    constexpr float SeenThrough = .15f;  // the own smoke must not hide where the shot goes
    // The trails of one shot lie close together, so they share the opacity: with five projectiles
    // each gets .03.
    trail->tint.a *= SeenThrough / weapon->projectilesPerShot;
  }
}

void BulletLook::ChooseExhaust(const Player& owner) {
  constexpr float PuffsAMetre = 1.3f, OwnPuffsAMetre = .25f;
  const bool smokes = weapon->useSmokeTrail || HasBurnerLit(owner);
  burns = HasBurnerLit(owner) || weapon->bulletRenderType == BulletRenderType::Rocket;
  smoke->SetEnabled(smokes && SmokesAtAll(*weapon));
  smoke->mainTint = weapon->smokeColor;
  // Projectiles share the puffs as well: five own ones leave .05 a metre each.
  smoke->perMetre = (isOwn ? OwnPuffsAMetre : PuffsAMetre) / weapon->projectilesPerShot;
  smoke->opacity = isInSights ? .06f : isOwn ? .2f : 1;  // the shooter looks along all of it
  // The burner stays dark until CatchFire, which Fly calls after 10 metres if burns is set.
  fire->SetEnabled(false);

  // A plain band stands in for puffs that are switched off by quality or speed, unless a trail
  // that isn't light already does so. It is made when first needed and is merely disabled for
  // later shots without it.
  const bool needsBand = smokes && !smoke->IsEnabled() && (!weapon->useTrailRenderer || trail->isLight);
  if (needsBand && !trailRenderer2) {
    trailRenderer2 = Object().AddChild("Smoke").Add<TrailRibbon>();
    static_cast<RibbonStyle&>(*trailRenderer2) = RibbonStyle::OfEffect("Trail_smoke");
  }
  if (!trailRenderer2) return;
  constexpr float Lingers = .25f;
  trailRenderer2->SetEnabled(needsBand);
  trailRenderer2->seconds = std::max(Lingers, trail->seconds);
  trailRenderer2->tint = weapon->smokeColor;
  trailRenderer2->tint.a *= isOwn ? .25f : .6f;
}

// The own light is left out near the gun at times, so that a burst
// doesn't look like one long line, and never fills the sights.
void BulletLook::ChooseWhenShown(bool isOwnerAiming) {
  constexpr float UsualDistance = 2, InSights = 10, SlowShot = 80, SlowTrail = 30;
  const bool isTracer = weapon->human && weapon->useTrailRenderer && !weapon->explosive && !isOwnerAiming;
  // Own shots in the sights appear after 10 metres, tracers after 3 to 30 and others after 2,
  // unless they are shown at once below.
  showDistance = isInSights ? InSights : isTracer ? Chance().Real(3, 30) : UsualDistance;
  fullOpacity = isInSights ? weapon->adsDistanceToShowFullOpacity : 0;
  isTrailDelayed = isInSights && weapon->MuzzleVelocity() > SlowTrail;
  trail->SetEnabled(weapon->useTrailRenderer && !isTrailDelayed);
  if (body) body->SetEnabled(false);
  if (light) light->SetEnabled(false);
  // It follows the enabling, because disabled bands are passed over. Without it a reused bullet
  // would still have the last shot's band.
  RestartTrail();
  // The chance is in percent: at 30, about three in ten fast own shots are seen from the start. In
  // the sights even those wait for Fly.
  const bool isSeenAtOnce =
      !isOwn || weapon->MuzzleVelocity() < SlowShot || Chance().Real(0, 100) < weapon->firstFrameShowChance;
  if (isSeenAtOnce && !isInSights) Show();
}

void BulletLook::RestartTrail() {
  for (TrailRibbon* band : {trail.Get(), trailRenderer2.Get()})
    if (band && band->IsEnabled()) band->Clear();
}

void BulletLook::Fly(float flown) {
  constexpr float TrailDistance = 2, BurnsFrom = 10;
  // Seen from a moving robot, a trail that stood still would come out of the gun's side.
  if (isOwn && trail->isLight) trail->Shift(gunVelocity * Clock::FrameTime());
  if (isTrailDelayed && flown > TrailDistance) {
    isTrailDelayed = false;
    trail->SetEnabled(weapon->useTrailRenderer);
  }
  // The fine steps end after a time that is turned into metres: .1 seconds at 300 metres a second
  // make 30.
  if (trail->subdivisions > 1 && flown > weapon->subdivideDuration * weapon->MuzzleVelocity())
    trail->subdivisions = 1;
  if (!isShown && flown > showDistance) Show();
  if (light && isShown) Stretch(flown);
  // The exchange clears burns, so the burner is lit once in a flight.
  if (flown > BurnsFrom && std::exchange(burns, false)) CatchFire();
}

void BulletLook::CatchFire() {
  if (ParticleSystemsManager::ParticleQuality <= 0) return;
  smoke->SetEnabled(SmokesAtAll(*weapon));
  for (Particles* stream : {fire.Get(), smoke.Get()}) {
    if (stream == fire) stream->SetEnabled(true);
    // A stream that already plays isn't started anew, as CatchFire can also be called from outside
    // before Fly does so.
    if (stream->IsEnabled() && !stream->IsPlaying()) stream->Play();
  }
}

// Fast shots grow as they go, or they would shrink to dots. The scale lengthens and widens the light; its
// size takes the widening back.
void BulletLook::Stretch(float flown) {
  constexpr float FastShot = 300, GrowsFor = 400, TailPerLength = 2;
  const float speed = weapon->MuzzleVelocity();
  // At 1000 metres a second, a frame of .02 and a scale of 1, a capsule gains 2 * .02 * 2 * 2 =
  // .16. The growth ends at 400 metres.
  if ((isCapsule || weapon->useOnlyExpandingLaser) && speed > FastShot && flown < GrowsFor)
    length += 2 * Clock::FrameTime() * (speed / 500) * (speed / 500) * weapon->capsuleRendererScale *
              (isCapsule ? 1 : weapon->expandSpeed);
  const bool isLaser = !isCapsule && (weapon->bulletRenderType == BulletRenderType::Laser ||
                                      weapon->bulletRenderType == BulletRenderType::Laser2);
  // A laser's length swings between .6 and 1.4 times its value, so the scale stays above zero for
  // the division below.
  light->scale = length * (isLaser ? 1 + .4f * std::sin(wobble + 15 * Clock::Now()) : 1);
  // With a width of .1 and a scale of 2 the factor is .05, and 2 * .05 is the width again.
  light->sizeFactor = width / light->scale;
  if (scaleChangeMesh) {
    scaleChangeMesh->Object().localScale = {width, width, light->scale};
    scaleChangeMesh->UpdateMesh();
  }
  // In the sights the light fades in with distance: if it is to be full at 50 metres, at 25 it has
  // half of opacityWhenAiming. The lower bound avoids dividing by zero.
  light->opacity = isInSights ? weapon->opacityWhenAiming * Clamp01(flown / std::max(.1f, fullOpacity)) : 1;
  // Its tail must not stick out of the gun's back.
  const Vector3 ahead = Forward * std::max(0.f, TailPerLength * light->scale - flown);
  // With a scale of 3 and 2 metres flown, the head sits 3 * 2 - 2 = 4 metres ahead. From 6 metres
  // on it is in its place, apart from the jitter.
  head->local.position = ahead + (jitter > 0 ? Chance().InSphere() * jitter : Vector3{});
}

void BulletLook::Show() {
  isShown = true;
  if (body) body->SetEnabled(true);
  if (motor) motor->Play();
  if (light) {
    // The size is set before the light is enabled, or it could appear with that of the last shot.
    Stretch(0);
    light->SetEnabled(true);
    light->Play();
  }
  if (smoke->IsEnabled() && ParticleSystemsManager::ParticleQuality > 0) smoke->Play();
}

void BulletLook::Whistle(const Asset<Sound>& sound) {
  // The source is made for the first whistle and kept for later shots.
  if (!whistle) whistle = Object().Add<SoundSource>([](SoundSource& made) { made.doppler = 1; });
  whistle->sound = sound;
  whistle->Play();
}

float BulletLook::End() {
  // This has to be asked before the streams are stopped below.
  const bool leavesPuffs = smoke->IsPlaying() || fire->IsPlaying();
  for (Particles* stream : {light.Get(), smoke.Get(), fire.Get()})
    if (stream) stream->Stop();
  if (body) body->SetEnabled(false);
  for (SoundSource* sound : {motor.Get(), whistle.Get()})
    if (sound) sound->Stop();
  // The longest of the bands and puffs decides. With bands of .4 seconds and smoke still playing,
  // the result is 1.5, and Bullet::End puts off the recycling by that much.
  const float bands = std::max(trail->seconds, trailRenderer2 ? trailRenderer2->seconds : 0);
  return std::max(bands, leavesPuffs ? SmokeSeconds : 0);
}

// Called once the time from End is over, as disabling the bands sooner would cut off their fading.
void BulletLook::Hide() {
  for (Component* part : std::initializer_list<Component*>{light.Get(), smoke.Get(), fire.Get(), trail.Get(),
                                                           trailRenderer2.Get()})
    if (part) part->SetEnabled(false);
}
