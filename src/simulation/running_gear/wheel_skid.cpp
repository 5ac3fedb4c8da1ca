/*
 * Turns one wheel's contact with the ground into grip, driving speed, marks and dust. Two paths
 * run side by side: a timer feels the ground and writes to the physics, while the animation of
 * each frame only draws, using the kind of ground that the timer stored last. Frames therefore
 * never change how the robot drives. The emitters made in preparation must exist before the first
 * frame is animated, and the chain of marks carries over from frame to frame until something
 * breaks it.
 */
#include "running_gear/wheel_skid.h"

#include "assembly/player_customization.h"
#include "base/easing.h"
#include "base/random.h"
#include "catalogue/cosmetics.h"
#include "catalogue/movement.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "physics/wheel.h"
#include "picture/particles.h"
#include "picture/quality.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "running_gear/wheel.h"
#include "tuning/game_settings.h"
#include "tuning/wheel_settings.h"

COMPONENT(WheelSkid);

namespace {
constexpr float GroundCheckInterval = 0.1f;
constexpr float LeastIntensity = 0.3f, FullIntensity = 20, SlipsBelow = 10, SlipMultiplier = 10;
constexpr float SoftBelowSkidSpeed = 0.2f, SoftGroundOpacity = 0.8f;
// Others' marks are seen from afar, and would wear out the ring that all share.
constexpr float MarkSeconds = 0.05f, OthersMarkSeconds = 0.2f;
constexpr float MarkShade = 0.3f;
constexpr float LeastDust = 0.05f, MostDust = 2;  // times the recipe's rate
constexpr float RadiusOfRecipe = 0.45f, PadDust = 0.5f;

// The dust item goes first, and the camo is asked only if that item is of the default type or has
// no colours. The casts rely on each slot holding a part of its own kind. A colour is picked anew
// at each call, so dust with several colours changes while it is raised.
std::optional<Color> BoughtDustColor(const Player& player) {
  const auto partOf = [&](CustomizationType kind) {
    return player.playerCustomization->Slot(kind)->playerCustomizable;
  };
  const auto& dust = static_cast<const DustColor&>(*partOf(CustomizationType::Dust));
  if (dust.TypeOfDustColor != DustColorType::Default && !dust.dustColor.empty()) return OneOf(dust.dustColor);
  const auto& camo = static_cast<const Camo&>(*partOf(CustomizationType::Camo));
  return camo.colorizeDust ? std::optional(camo.dustColor) : std::nullopt;
}
}  // namespace

// At 10 or more forwards only the sideways speed counts. Below that, slip weighs more the slower
// the wheel goes: at 4 forwards, 1 sideways and a tread of 5 it is 1 + 6 * 1 * 10 = 61.
float SkidIntensity(float forwardSpeed, float sidewaysSpeed, float treadSpeed) {
  const float slowness = std::max(0.f, SlipsBelow - std::fabs(forwardSpeed));
  return std::fabs(sidewaysSpeed) + slowness * std::fabs(forwardSpeed - treadSpeed) * SlipMultiplier;
}

void WheelSkid::Created() {
  wheel = Object().Find<Wheel>();
  // Seen or not: how a robot drives must not depend on who looks.
  Every(GroundCheckInterval, &WheelSkid::FeelGround);
}

void WheelSkid::Prepare() {
  SceneObject& source = Object().AddChild("Dust");
  dust = AddParticles(source, wheel->Robot().movement->hover ? "HoverPad" : "WheelSkidParticles");
  clumps = AddParticles(source, "WheelSkidParticles_Clumps");
}

// The pointer is null until the first contact, so a lookup by name stands in and callers need no
// check.
const GroundKind& WheelSkid::GroundType() const {
  return currentGroundType ? *currentGroundType : Skidmarks::GetGroundTypeFromName("");
}

// In the air it returns early, and the last ground's grip and speed stay in force. The speed
// multiplier belongs to the whole robot: of several wheels on different ground, the one that ran
// last decides.
void WheelSkid::FeelGround() {
  SprungWheel& collider = *wheel->collider;
  const WheelContact* contact = collider.Touched();
  if (!contact || !contact->collider) return;
  currentGroundType = &Skidmarks::GetGroundTypeFromHit(contact->point, *contact->collider);
  collider.forwardFriction.stiffness = collider.sidewaysFriction.stiffness = currentGroundType->grip;
  wheel->Robot().carController->wheelSpeedMultiplier = currentGroundType->speed;
}

void WheelSkid::Animate(const GearFrame& frame) {
  const Player& player = frame.player;
  const bool isThere = !wheel->IsShotOff();
  const WheelContact* contact = isThere ? wheel->collider->Touched() : nullptr;
  // The exchange has to be the first operand, so that it runs in every frame whatever the other
  // conditions say. The burst comes in the one frame in which the whole robot, not just this
  // wheel, loses the ground.
  if (std::exchange(hadGround, player.carController->hasAnyGround) && !player.carController->hasAnyGround &&
      isThere && player.isMine && frame.ShowsParticles() && !player.movement->hover)
    ParticleSystemsManager::Show("DirtFalloff", {wheel->ContactPoint(), Along(Up, -Object().Ahead())},
                                 {.groundTint = GroundType().dust});
  // While the own player aims, the branch below is skipped altogether, so that neither dust nor
  // marks appear and the chain breaks.
  const bool isClouding = player.isMine && player.aiming;
  float rate = 0;
  if (contact && contact->collider && frame.ShowsParticles() && !isClouding) {
    const std::optional<Color> color = shownColor ? shownColor : BoughtDustColor(player);
    if (!player.IsOnDisplay()) LayMark(frame, *contact, color);
    // At low quality only coloured dust is raised. A colour shown in the garage has the fixed rate
    // 1, since DustRate gives 0 for a robot on display.
    if (color || Quality::current.level != QualityLevel::Low) rate = shownColor ? 1 : DustRate(player);
    if (rate > LeastDust) RaiseDust(frame, *contact, rate, color);
  } else {
    // An empty chain keeps the next mark from being joined to the last one across the gap.
    chain = {};
  }
  KeepPlaying(*dust, rate > LeastDust);
  KeepPlaying(*clumps, rate > LeastDust && player.isMine && !player.movement->hover);
}

void WheelSkid::LayMark(const GearFrame& frame, const WheelContact& contact, std::optional<Color> color) {
  const GroundKind& ground = GroundType();
  // Revolutions a minute times 6 are degrees a second; as radians and times the radius they give
  // metres a second: 600 with a radius of 0.45 is about 28. For robots simulated elsewhere the
  // tread equals the forward speed, so only sideways sliding counts.
  const float forwards = Dot(frame.velocity, contact.forward);
  // The springs of another machine's robot know nothing of its speed.
  const float tread = frame.player.IsSimulatedHere()
                          ? wheel->collider->Rpm() * 6 / DegreesPerRadian * wheel->Radius()
                          : forwards;
  const float intensity = SkidIntensity(forwards, Dot(frame.velocity, Object().Aside()), tread);
  // Ground without a skid speed counts as 0.3 and so is not soft. Soft ground takes marks even
  // from a wheel that rolls without slipping.
  const bool isSoft = ground.skidSpeed.value_or(LeastIntensity) < SoftBelowSkidSpeed;
  const Movement& movement = *frame.player.movement;
  const bool hasTyres =
      !movement.hover && !(movement.alien && frame.player.IsAircraft());  // those land on claws
  if ((intensity < LeastIntensity && !isSoft) || !hasTyres || ground.dust.a == 0 ||
      !Skidmarks::IsTerrain(*contact.collider)) {
    chain = {};
    return;
  }
  Color shade = color.value_or(Blend(Color{0, 0, 0}, ground.dust, MarkShade));
  // The root lifts weak skids: an intensity of 5 is a quarter of the full 20 but gives half the
  // opacity. On soft ground the opacity has a floor instead of starting at nothing.
  shade.a =
      std::max(std::sqrt(Clamp01(intensity / FullIntensity)), isSoft ? SoftGroundOpacity * ground.dust.a : 0);
  // The step between marks grows with speed: at 20 metres a second it is 1 metre for the own robot
  // and 4 for others, unless the least step is longer.
  const float seconds = frame.player.isMine ? MarkSeconds : OthersMarkSeconds;
  Skidmarks::AddSkidMark(chain, {wheel->ContactPoint(), contact.normal, shade, wheel->Radius()},
                         std::max(Skidmarks::LeastStep, Length(frame.velocity) * seconds));
}

// The cap of 2 comes before the division, so front wheels reach at most 0.67 and pads 1.17. Pads
// keep at least their base of 0.5 as long as the rate is not negative.
float WheelSkid::DustRate(const Player& player) const {
  if (player.IsOnDisplay()) return 0;
  const float rate =
      std::min(player.carController->wheelSkidParticlesPerTime * GroundType().dustCount, MostDust);
  if (player.movement->hover) return PadDust + rate / 3;
  // The rear wheels run through the others' dust anyway.
  return wheel->IsRear() ? rate : rate / 3;
}

void WheelSkid::RaiseDust(const GearFrame& frame, const WheelContact& contact, float rate,
                          std::optional<Color> color) {
  const WheelSettings& settings = GameSettings::Wheels();
  const bool hovers = frame.player.movement->hover;
  const Vector3 place =
      wheel->ContactPoint() + contact.normal * (settings.skidParticleMoveUpValue * wheel->Radius());
  dust->Object().MoveTo(
      {place, hovers ? Along(contact.normal, contact.forward) : Along(-contact.forward, contact.normal)});
  dust->sizeFactor =
      GroundType().dustSize * settings.wheelSkidParticleSize * wheel->Radius() / RadiusOfRecipe;
  // Bought dust is thicker on others' robots, and in the own bends, where it is also darker.
  constexpr float SteersFrom = 11, OthersStrength = 2, StrengthInBends = 1.6f, ShadeInBends = .2f;
  // A colour shown in the garage is treated as the player's own, whoever the robot belongs to.
  const bool isOwn = frame.player.isMine || shownColor;
  const bool isInBend = isOwn && std::fabs(wheel->collider->steerAngle) > SteersFrom;
  if (color && isInBend) color = Blend(*color, Color{0, 0, 0}, ShadeInBends);
  for (Particles* particles : {dust.Get(), clumps.Get()}) {
    particles->rateFactor = rate;
    particles->groundTint = color;
    // Uncoloured dust keeps opacity 1. With a colour it is 2 on others' robots, 1.6 in the own
    // bends and 1 on the own straights.
    particles->opacity = !color ? 1 : !isOwn ? OthersStrength : isInBend ? StrengthInBends : 1;
  }
}
