/*
 * Moves a legged robot's pieces and makes its steps seen and heard. In each Animate, MoveFeet
 * advances the gait or lets the feet hang, CarryBody sways the pelvis, the legs reach for the
 * soles, and feet that have just landed cause a Step. The pelvis has to move before the legs
 * reach, since thighs may hang on it. MovementLegs says whether the robot walks or is in the air,
 * and also places the body on top. At least two feet are needed.
 */
#include "running_gear/mech_animator.h"

#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "effects/particle_systems_manager.h"
#include "effects/skidmarks.h"
#include "effects/sound_player.h"
#include "locomotion/movement_shakes.h"
#include "objects/component_entry.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "running_gear/ground_around.h"
#include "running_gear/movement_legs.h"

COMPONENT(MechAnimator);

namespace {
constexpr float SprintLean = 6, SprintLeanRate = 10;  // degrees
constexpr float FullTurn = 360 / DegreesPerRadian;
constexpr float FeelsGroundWithin = 70, StepsHeardWithin = 170;
constexpr float OwnStepVolume = 0.35f, OthersStepVolume = 0.9f, LandVolume = 0.4f;
constexpr float HardLandingAfter = 0.5f, LandingSink = 9, SinkSeconds = 0.18f;  // s, m/s, s
constexpr float LeanPerSpeed = 0.25f, HipTwist = 8;                             // degrees
constexpr float SteepestFooting = 0.5f;  // the upward part of its normal

// Neighbours, along and across, take turns; rear legs come a little late, so that a step ripples.
float PlaceInCycle(int leg) {
  // Legs 0 to 3 get 0.08, 0.58, 0.54 and 0.04, so 0 goes with 3 and 1 with 2, the rear one of each
  // pair a little behind.
  return (leg % 2 != leg / 2 % 2 ? 0.5f : 0) + 0.04f * static_cast<float>(2 - leg / 2);
}
}  // namespace

void MechAnimator::Prepare() {
  movementLegs = Object().Find<MovementLegs>();
  soundPlayer = SoundPlayer::On(Object());
  pelvis = Object().AddChild("Pelvis");
  pelvis->local.position = movementLegs->head;
  // This comes before the legs are looked up, so that a thigh that moves to the pelvis has its
  // pose at rest recorded under the new parent.
  for (Visual* piece : Shape().Unfold())
    if (piece->Object().Parent() == &Object()) piece->Object().AttachTo(*pelvis);

  gait.style = style;
  const Pose back = Inverse(Object().World());
  while (const std::optional<Leg> leg = Leg::Of(Shape(), std::ssize(legs))) {
    Foot foot{.home = back * leg->SolePosition(), .offset = PlaceInCycle(std::ssize(legs))};
    foot.home.y = 0;
    foot.sole.position = foot.home;
    gait.feet.push_back(foot);
    leg->HingeToes(Object());
    leg->AddRagdollParts(static_cast<int>(legs.size()));
    legs.push_back(*leg);
  }
  if (Figure* figure = Object().FindAbove<Figure>()) {
    figure->soles.clear();
    for (const Leg& leg : legs) figure->soles.push_back(leg.Sole());
  }
}

void MechAnimator::Animate(const GearFrame& frame) {
  MoveFeet(frame);
  // Unseen and unheard, the robot may travel far before the next call, so the feet are then
  // planted anew instead of being dragged from their old places.
  if (!frame.isSeen && !frame.isHeard) return gait.Forget();
  if (frame.isSeen) {
    CarryBody(frame);
    const Pose walker = Object().World();
    for (size_t i = 0; i < legs.size(); i++) legs[i].Reach(walker * gait.feet[i].sole);
  }
  // The first two stand for their groups.
  for (const Foot& foot : std::span(gait.feet).first(2))
    if (foot.hasLanded) Step(frame, foot);
}

void MechAnimator::MoveFeet(const GearFrame& frame) {
  if (!movementLegs->actuallyGrounded && !frame.player.IsOnDisplay())
    timeInAir += frame.seconds;
  else if (std::exchange(timeInAir, 0) > HardLandingAfter)
    Land(frame);
  if (!movementLegs->isGroundAnimation && !frame.player.IsOnDisplay())
    return gait.Hang(frame.velocity.y, frame.seconds);
  // On a turntable, feet go round with the rest.
  if (frame.player.IsOnDisplay()) gait.Forget();

  const float maxStep = ReachOfFeet(frame);
  gait.Walk(Object().World(), Walk(frame), frame.seconds, [maxStep](Vector3 place) -> std::optional<Footing> {
    const std::optional<Hit> hit = maxStep > 0 ? GroundAround(place, maxStep, maxStep) : std::nullopt;
    if (!hit) return std::nullopt;
    // On ground steeper than 60 degrees the foot is set level instead of along the slope.
    return Footing{hit->point, hit->normal.y > SteepestFooting ? hit->normal : Up};
  });
}

Pace MechAnimator::Walk(const GearFrame& frame) {
  constexpr float ShareOfCatalogue = 0.5f;
  const float size = Object().localScale.y;
  const Vector3 velocity = Inverse(Object().WorldRotation()) * frame.velocity;
  return stride.Advance({.velocity = movementLegs->isWalking ? Vector3{velocity.x, 0, velocity.z} : Vector3{},
                         .legSize = size,
                         .sprintSpeed = frame.player.movement->sprintSpeed * size * ShareOfCatalogue,
                         .canSprintSideways = canSprintSideways},
                        frame.seconds);
}

// Metres up and down. After a jump the own robot's feet don't look for ground until it has landed.
float MechAnimator::ReachOfFeet(const GearFrame& frame) {
  constexpr float Rate = 10;
  const Player& player = frame.player;
  const bool hasLanded = !player.isMine || player.hadFlatGroundSinceJump || player.collidingWithObject;
  // Kept up even for a robot that isn't seen, so that the weight doesn't start from an old value
  // when it comes into view.
  grounderWeight = Damp(grounderWeight, hasLanded ? 1.f : 0.f, Rate, frame.seconds);
  if (!frame.isSeen || frame.apparentDistance >= FeelsGroundWithin) return 0;
  // Feet set wide reach farther: another's robot with the default step of 4 and a home 1.5 m out
  // feels 4.5 m up and down.
  return grounderWeight *
         ((player.isMine ? player.body->legGrounderMaxStep : maxStepNotMine) + Length(gait.feet[0].home) / 3);
}

void MechAnimator::Land(const GearFrame& frame) {
  // Just the speed is set; the spring in CarryBody turns it into a dip and brings the hips back
  // up.
  sinkSpeed = -LandingSink * movementLegs->crouchDepth;
  if (frame.isHeard) soundPlayer->PlayAudioClip(landSound, {.volume = LandVolume});
}

void MechAnimator::CarryBody(const GearFrame& frame) {
  const bool isSteady = !movementLegs->isGroundAnimation || (frame.player.isMine && frame.player.aiming);
  vigour = Damp(vigour, isSteady ? 0 : std::sqrt(gait.Haste()), 8, frame.seconds);
  const Vector3 pace = Inverse(Object().WorldRotation()) * frame.velocity;
  sprintLean =
      Damp(sprintLean, !isSteady && stride.LooksSprinting() ? SprintLean : 0, SprintLeanRate, frame.seconds);
  lean = Damp(lean, isSteady ? Vector3{} : Vector3{pace.z, 0, -pace.x} * LeanPerSpeed, 6, frame.seconds);

  // The hips come down towards the lowest foot; the more legs hold them up, the less.
  float lowest = 0;
  // Starting from 0, feet on higher ground never raise the hips. A foot 0.6 below lowers them by
  // 0.3 on two legs and by 0.15 on four.
  for (const Foot& foot : gait.feet) lowest = std::min(lowest, foot.groundHeight);
  sink = Spring(sink, lowest / static_cast<float>(legs.size()), sinkSpeed, SinkSeconds, frame.seconds);

  // Lowest, and leaning farthest, in the middle of a stance.
  const float swing = (gait.Phase() + gait.feet[0].offset - gait.Duty() / 2) * FullTurn;
  // The doubled angle gives two dips a cycle, one for each group of legs, while the waddle below
  // goes once from side to side. At full vigour and a bounce of 0.09 this runs from -0.144 to
  // 0.036.
  const float bob = -bounce * vigour * (0.6f + std::cos(2 * swing));
  const Rotation tilt = Euler(lean + Right * sprintLean + Forward * (waddle * vigour * std::cos(swing)));
  pelvis->local = movementLegs->Carry({Up * (sink + bob), tilt});
  const float stride = gait.feet[0].sole.position.z - gait.feet[1].sole.position.z;
  // Set after Carry, so that the hips twist but the body above them doesn't. Soles 0.85 apart with
  // a longest stance of 1.7 give 4 degrees.
  if (legs.size() == 2) pelvis->local.rotation = tilt * About(Up, HipTwist * stride / style.longestStance);
}

void MechAnimator::Step(const GearFrame& frame, const Foot& foot) {
  constexpr float Reach = .5f, SteadyAfterAiming = .1f;
  const Player& player = frame.player;
  if (player.isMine && (player.aiming || Clock::Since(player.timeLastStoppedAiming) < SteadyAfterAiming))
    return;
  if (player.isMine) ShakeForStep(player, foot.planted.position);
  const float force = stepWeight * Blend(0.5f, 1, gait.Haste());
  if (frame.isSeen && player.FocusForParticles() && player.hasGroundThisFrame) {
    const Pose pose{foot.planted.position, Along(foot.planted.rotation * Up, Forward)};
    const std::optional<Hit> ground = GroundAround(pose.position, Reach, Reach);
    ParticleSystemsManager::Show(
        "FeetHitGround", pose,
        {.scale = 1.4f * force,
         .groundTint = ground ? Skidmarks::DustOfThing(ground->point, ground->collider) : std::nullopt,
         .isOwn = player.isMine},
        {.volume = 0});
  }
  if (!frame.isHeard || frame.distance > StepsHeardWithin) return;
  frame.Spread(*soundPlayer);
  soundPlayer->PlayAudioClip(footstepSound,
                             {.volume = force * (player.isMine ? OwnStepVolume : OthersStepVolume)});
  // Counts the foot's place in the list from its address, so Step must be given an element of
  // gait.feet and not a copy.
  const bool isRight = (&foot - gait.feet.data()) % 2 == 1;
  After(servoSoundDelay, [this, isRight] { ServoSound(isRight ? servoSoundFoot1 : servoSound); });
}

void MechAnimator::ServoSound(const Asset<Sound>& sound) {
  // Uses the same player as the footstep, and so the spread that Step has set on it.
  soundPlayer->PlayAudioClip(sound, {.volume = servoVolume});
}
