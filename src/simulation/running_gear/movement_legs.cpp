/*
 * Stands a robot on legs: a hit box, a capsule that bears it, and the height at which the body is
 * carried. Update feels for the ground, then sets the capsule's friction and the crouch;
 * LateUpdate turns the own robot to where it runs. The outcome of FeelGround is also what the
 * animation of the legs goes by. SetLegPositions needs the player and capsule from Created.
 */
#include "running_gear/movement_legs.h"

#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "core/frame_context.h"
#include "locomotion/first_person_movement.h"
#include "locomotion/headings.h"
#include "objects/component_entry.h"
#include "objects/layers.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "physics/rigid_body.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "running_gear/ground_around.h"

COMPONENT(MovementLegs);

namespace {
constexpr float CapsuleRadius = 0.6f, BodyHeight = 1.4f, LeastHeight = 2.2f;
constexpr float HighFriction = 100, LeastInput = 0.1f;
constexpr float CrouchSeconds = 0.2f, TakeOffSeconds = 0.5f;
constexpr float NearGround = 0.2f, FarFromGround = 7;
}  // namespace

void MovementLegs::Created() {
  player = Object().FindAbove<Player>();
  // Without a robot above it there is nothing to carry, and the updates below would have no player
  // to ask.
  if (!player) return SetEnabled(false);
  PlayerPartCollider::AddHitBox(Object(), Box::Around(Up * (hitBoxSize.y / 2), hitBoxSize), PartType::Legs,
                                FirstWheelPart);
  SceneObject& solid = Object().AddChild("Capsule");
  solid.layer = Layers::Number("WheelCollider");
  capsule = solid.Add<CapsuleCollider>([](CapsuleCollider& made) {
    made.radius = CapsuleRadius;
    made.bounceMix = SurfaceMix::Minimum;
  });
  solid.Add<PlayerPartCollider>([](PlayerPartCollider& made) {
    made.partType = PartType::Legs;
    made.partIndex = FirstWheelPart;
  });
}

float MovementLegs::SetLegPositions(const CustomPlacement& placement) {
  const float size = player->body->legSizeMultiplier * placement.scale;
  Object().localScale = Vector3{1, 1, 1} * size;
  head = Object().Find<Visual>()->Whole()->Anchor("head")->place.pose.position + placement.offset;
  // The capsule grows with the object, so the body's height is divided by the size to stay 1.4 m
  // in the world: at size 0.7 it adds 2 here.
  capsule->height = std::max(head.y + BodyHeight / size, LeastHeight);
  capsule->middle = Up * (capsule->height / 2);
  Carry();
  return size;
}

Pose MovementLegs::Carry(const Pose& sway) const {
  const Vector3 place = head + sway.position - Up * (crouchDepth * Gently(crouch));
  // The body's own place is given in scaled metres, whereas the returned pose is unscaled, for a
  // piece that hangs under this scaled object.
  player->playerObjects->local = {place * Object().localScale.y, sway.rotation};
  return {place, sway.rotation};
}

void MovementLegs::Update() {
  FeelGround();
  ChooseFriction();
  const bool crouches =
      !player->IsOnDisplay() && (player->handBraking || (!player->isMine && player->braking));
  // A full crouch takes 0.2 s, so a frame of 0.02 s moves it by a tenth.
  const float before = std::exchange(crouch, Toward(crouch, crouches, Clock::FrameTime() / CrouchSeconds));
  if (crouch != before) Carry();
}

void MovementLegs::LateUpdate() {
  if (player->isMine && player->IsAlive()) FaceTheWay();
}

// It runs where it looks, or a little aside of that; sideways and backwards it steps without turning.
void MovementLegs::FaceTheWay() const {
  constexpr float RunsWithin = 50, SlowestTurn = 50, FastestTurn = 600, FastestFrom = 30;  // degrees
  const Vector2 input = player->carController->ShapedInput();
  if (Length(input) <= LeastInput) return;
  const float aside = std::atan2(input.x, input.y) * DegreesPerRadian;
  // With the input 45 degrees to the right it heads 45 degrees right of the camera; at 90 it keeps
  // the camera's heading and sidesteps.
  const float goal =
      HeadingOf(FrameContext::Current().cameraPose.rotation) + (std::fabs(aside) < RunsWithin ? aside : 0);
  RigidBody& body = *player->rigidbody;
  const float heading = HeadingOf(body.NextRotation());
  const float fastest = FastestTurn * player->body->legRotateYSpeedMultiplier *
                        (actuallyGrounded ? 1 : player->movement->airTurnMultiplier);
  // The turn slows as it nears the goal: 15 degrees away, with a fastest turn of 600, it goes at
  // 325 degrees a second.
  const float rate =
      Blend(SlowestTurn, fastest, Clamp01(std::fabs(NormalizeAngle(goal - heading)) / FastestFrom));
  body.TurnTo(About(Up, TowardAngle(heading, goal, rate * Clock::FrameTime())));
}

void MovementLegs::FeelGround() {
  float gap = 0;
  if (!player->isCollidingWithGround) {
    const Vector3 base = player->Object().Position();
    const std::optional<Hit> ground = GroundAround(base, NearGround, FarFromGround);
    // No ground in reach counts as the deepest drop.
    gap = ground ? base.y - ground->point.y : FarFromGround;
  }
  const float sinceJump = Clock::Since(player->timeLastDidVerticalMovement);
  const bool isTakingOff = sinceJump < TakeOffSeconds;
  actuallyGrounded = gap < NearGround && !isTakingOff;
  // Infinity stays infinite however much time is added, so after a jump the legs can't walk again
  // until they are grounded.
  timeUngrounded = actuallyGrounded ? 0 : isTakingOff ? INFINITY : timeUngrounded + Clock::FrameTime();

  // The deeper the drop, the sooner the legs give up walking. After a jump they don't take it up in the air.
  isWalking = timeUngrounded <= Blend(0.9f, 0.25f, Clamp01(gap / FarFromGround));
  // Others may stand on what isn't felt here, such as a robot's roof, but not in a jump or a fall.
  constexpr float JumpLooksLike = 1.5f, Fall = 4;
  const bool mayStand = !player->isMine && sinceJump > JumpLooksLike && player->Velocity().y >= -Fall;
  const bool before = std::exchange(isGroundAnimation, isWalking || mayStand);
  if (before && !isGroundAnimation) player->UngroundedNow();
}

// Slippery while it walks or falls, so that no wall holds
// it; rough when it stands, so that no slope moves it.
void MovementLegs::ChooseFriction() {
  const bool moves = !player->IsOnDisplay() && (player->fpsMovement->IsPushed() ||
                                                Length(player->carController->ShapedInput()) > LeastInput);
  timeSinceMoved = moves ? 0 : timeSinceMoved + Clock::FrameTime();
  // The own robot must also touch the ground, or it could stick to a wall in the air.
  const bool holds =
      timeSinceMoved >= timeBeforeHighFrictionMat && (!player->isMine || player->isCollidingWithGround);
  capsule->friction = holds ? HighFriction : 0;
  // Maximum lets the high friction win over whatever the ground has, and Minimum lets the zero
  // win.
  capsule->frictionMix = holds ? SurfaceMix::Maximum : SurfaceMix::Minimum;
}
