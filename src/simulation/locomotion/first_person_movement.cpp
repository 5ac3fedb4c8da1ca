/*
 * Turns the stick into a body velocity for a robot on legs, once a frame. Update probes the
 * ground, decides whether the robot walks, picks a goal velocity, eases inputMovementVelocity
 * towards it and writes the body's velocity with a vertical part that suits the ground. Between
 * frames levelVelocity keeps what the body had left of its own speed, and pushInVelocity the share
 * that was an outside push. AddVelocity and SetToPosition change the same state from outside, and
 * the next Update builds on it.
 */
#include "locomotion/first_person_movement.h"

#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/easing.h"
#include "locomotion/driven_robot.h"
#include "locomotion/headings.h"
#include "objects/component_entry.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/leg_settings.h"

COMPONENT(FirstPersonMovement);

void FirstPersonMovement::Created() {
  player = Object().Find<Player>();
}

void FirstPersonMovement::AddVelocity(Vector3 velocity) {
  // The whole vector is kept, vertical part included, because Staggers takes its duration from the
  // length. A second push replaces the first here, while inputMovementVelocity adds both up.
  lastAddedVelocity = velocity;
  timeLastAddedVelocity = Clock::Now();
  inputMovementVelocity += OnPlane(velocity, Up);
}

bool FirstPersonMovement::Staggers() const {
  constexpr float SpeedPerSecond = 40;
  // A push of 20 staggers for 20 / 40 = 0.5 seconds. During that time Update doesn't ease
  // inputMovementVelocity, or the stick would eat the push at once.
  return Clock::Since(timeLastAddedVelocity) < Length(lastAddedVelocity) / SpeedPerSecond;
}

bool FirstPersonMovement::IsPushed() const {
  constexpr float LeastPush = 0.3f;
  return Staggers() || Length(baseVelocity) > LeastPush;
}

void FirstPersonMovement::SetToPosition(Vector3 position) {
  RigidBody& body = *player->rigidbody;
  body.Place({position, body.Exact().rotation});
  body.SetVelocity({});
  // All three have to go with the body's own velocity, or the next Update would ease on from the
  // old speed.
  inputMovementVelocity = velocityLastStep = levelVelocity = {};
}

void FirstPersonMovement::ProbeGround(const DrivenRobot& robot) {
  constexpr float AboveSoles = 0.1f;
  const GameGeneralSettings& general = GameSettings::General();
  const Pose pose = robot.body.Exact();
  // The ray starts a little above the body's origin and follows the robot's own down, so on a
  // slope it leans with the robot. The hit distance includes that 0.1.
  const std::optional<Hit> hit = robot.CastAtScenery({pose * (Up * AboveSoles), pose.rotation * -Up},
                                                     GameSettings::Legs().raycastDownDistance);
  distanceHitGround = hit ? std::optional(hit->distance) : std::nullopt;
  // A miss leaves the last normal in place, and VerticalSpeed goes on reading it in the air.
  if (hit) lastGroundNormal = hit->normal;
  grounded = hit && hit->distance < general.legsHeightFromGroundToCountAsGrounded &&
             Angle(hit->normal, Up) < robot.part.groundHighAngle;
  // The own robot knows what it touches: one that falls along a wall is not caught just above the floor.
  if (player->isMine)
    grounded = player->isCollidingWithGround ||
               (grounded && (groundedBefore || !player->collidingWithObject) &&
                hit->distance < general.legsHeightFromGroundToCountAsGroundedAbleToMove);
}

float FirstPersonMovement::WalkingSpeed(const DrivenRobot& robot) const {
  constexpr float Limping = 0.6f;
  return robot.part.maxSpeedAdd + player->playerCustomization->LevelSpeed(false) *
                                      (player->turboInUse ? robot.part.turboBoostMultiplier : 1) *
                                      (robot.Since(player->timeLastWheelsGotHit) < 1 ? Limping : 1);
}

Vector3 FirstPersonMovement::AskedVelocity(const DrivenRobot& robot) const {
  // Dividing by at least 1 caps long vectors and leaves short ones in proportion: at a walking
  // speed of 10, {3, 0, 4} becomes {6, 0, 8}, while a length of 0.5 gives a speed of 5.
  if (useForcedInput) return forcedInput * (WalkingSpeed(robot) / std::max(Length(forcedInput), 1.f));
  const Vector2 input = robot.car.ShapedInput();
  Vector3 velocity = Vector3{input.x, 0, input.y} * (WalkingSpeed(robot) / std::max(Length(input), 1.f));
  if (!player->isMine) {
    const Rotation heading =
        forwardTransform ? forwardTransform->local.rotation : robot.body.Exact().rotation;
    // In flight the pitch of the heading counts, so the robot can rise and dive; on foot only the
    // yaw does.
    return (allowFly ? heading : LevelYaw(heading)) * velocity;
  }
  // A turbo is for running, not for stepping aside.
  velocity.x *=
      Clamp01(Ratio(sideWalkSpeedMultiplier, player->turboInUse ? robot.part.turboBoostMultiplier : 1));
  // Sideways is x only until this turn, so the multiplier has to come first. With 0.4 and a turbo
  // of 2 it is 0.2, which takes the turbo back out of the sidestep.
  return LevelYaw(CameraRotation()) * velocity;
}

Vector3 FirstPersonMovement::VelocityInAir(const DrivenRobot& robot) const {
  constexpr float Slowing = .133f;  // in any frame: the goal is neared at a rate, and needs none of its own
  const GameGeneralSettings& general = GameSettings::General();
  const Vector3 level = movementDisabled ? Vector3{} : levelVelocity;
  if (grounded || !general.allowLegsMidAirMovement) return level;
  // Above walking speed the stick adds nothing and the speed just fades. With both tuning
  // multipliers at 1, a level speed of 12 against a walking speed of 10 gives a goal of 12 * 0.867
  // = 10.4. A speed of 4 with 10 asked the same way gives 14 blended towards 5, about 12.8.
  const Vector3 asked = Length(level) > WalkingSpeed(robot) ? Vector3{} : AskedVelocity(robot);
  return Blend(level + asked * general.legsMidAirMovementMultiplier, asked / 2,
               Clamp01(Slowing * general.legsMidAirMovementLerpMultiplier));
}

// Unless it has jumped, a walker is not thrown up by slopes and edges.
float FirstPersonMovement::VerticalSpeed(const DrivenRobot& robot, bool hasJustLeftGround) const {
  constexpr float PressOnSlope = 10;
  const LegSettings& legs = GameSettings::Legs();
  const float sinceJump = robot.Since(player->timeLastDidVerticalMovement), flatness = lastGroundNormal.y;
  float speed = robot.body.Velocity().y;
  const auto slowTo = [&](float most, float rate) {
    // The target is never above the present speed, so this can only slow a rise, and by no more
    // than the rate allows in one frame.
    speed = Toward(speed, std::min(speed, most), rate * robot.seconds);
  };
  if (speed > 0 && sinceJump > 0.4f) {
    // The allowed rise grows with flatness: a normal with y = 0.75 gives a factor of 1, level
    // ground 1.33, and anything steeper than y = 0.25 stays at a third.
    if (grounded || player->collidingWithObject)
      slowTo(std::max(flatness, 0.25f) / 0.75f * legs.maxUpVelocityForGroundNormMultiplier,
             legs.speedToMoveToMaxUpSpeedWhenGrounded);
    if (hasJustLeftGround) speed /= 3;
  }
  // A fresh jump passes untouched; the limits below would take its height.
  if (sinceJump <= 0.25f) return speed;
  if (player->collidingWithObject && !player->isCollidingWithGround)
    slowTo(legs.maxUpSpeedWhenCollidingNotGrounded, legs.speedToMoveToMaxUpSpeedWhenCollidingNotGrounded);
  // Pressing down grows with the slope: a normal with y = 0.8 asks for at least 2 downwards, level
  // ground for nothing extra. A rising robot isn't pressed.
  return speed <= 0 && grounded ? std::min(speed, -PressOnSlope * (1 - flatness)) : speed;
}

// Downhill it follows the ground instead of hopping.
Vector3 FirstPersonMovement::SnappedToSlope(const DrivenRobot& robot, Vector3 velocity) const {
  const LegSettings& legs = GameSettings::Legs();
  const Vector3 level = OnPlane(velocity, Up), moving = level + Up * robot.body.Velocity().y;
  // No ground found counts as endlessly far, so nothing snaps. A velocity that already points into
  // the ground is left alone as well, since the ground itself will turn it.
  if (distanceHitGround.value_or(NoLimit) >= legs.distanceFromGroundToSnap || Length(level) <= 0.1f ||
      robot.Since(player->timeLastDidVerticalMovement) <= 0.6f || !player->hadFlatGroundSinceJump ||
      Dot(moving, lastGroundNormal) <= 0)
    return velocity;
  // The motion is laid onto the slope, then freed of whatever would turn it off its heading as
  // seen from above, and stretched back to its former length. Thus the slope changes neither
  // course nor speed.
  const Vector3 along = Unit(OnPlane(OnPlane(moving, lastGroundNormal), Cross(Up, level))) * Length(moving);
  return along.y < 0 ? Vector3{along.x, std::max(along.y, legs.maxSnapDownVelocity), along.z} : velocity;
}

void FirstPersonMovement::Update() {
  // Clearing groundedBefore keeps a robot that gets its legs back in the air from seeming to have
  // just left the ground. DrivenRobot may only be built after this check.
  if (!DrivenRobot::IsComplete(*player) || !player->movement->legs) {
    inputMovementVelocity = {};
    grounded = groundedBefore = false;
    return;
  }
  const DrivenRobot robot(*player, Clock::FrameTime());
  const bool hasStepped = robot.car.lastFixedUpdateFrame == Clock::FrameNumber();
  if (hasStepped) velocityLastStep = robot.body.Velocity();
  ProbeGround(robot);
  const bool takesOff = robot.Since(player->timeLastDidVerticalMovement) < TakeOffSeconds;
  const bool walks = allowFly || (grounded && !takesOff && !IsPushed());
  const float leap = player->timeLastDidVerticalMovement;  // an addon's may begin in the air
  // The exchange makes this true for a single frame per leap, the one in which the time has moved
  // on.
  const bool hasJustLeapt = std::exchange(lastLeap, leap) < leap;
  // The exchange stands first so that it runs in each frame; behind the or it would be skipped on
  // a leap and groundedBefore would go stale.
  const bool hasJustLeftGround = (std::exchange(groundedBefore, walks) || hasJustLeapt) && !walks;
  // Between two steps a wall takes nothing, and whoever has more frames would get up cliffs. The push comes
  // on top again, or it would feed on itself.
  if (hasStepped || hasJustLeftGround) levelVelocity = OnPlane(robot.body.Velocity() - pushInVelocity, Up);
  const float rate = movementLerpSpeed * robot.part.accelerationMultiplier * robot.hull.legAccelMultiplier *
                     player->weightAccelMult *
                     (player->turboInUse ? robot.part.turboAccelerationMultiplier : 1);
  const Vector3 goal = walks ? AskedVelocity(robot) : VelocityInAir(robot);
  // On leaving the ground the goal is taken over at once, so the speed the body really had carries
  // into the air instead of being eased in.
  if (!Staggers())
    inputMovementVelocity = hasJustLeftGround ? goal : Damp(inputMovementVelocity, goal, rate, robot.seconds);
  // Robots steered elsewhere still get their grounding and walking velocity worked out, but their
  // bodies aren't touched.
  if (!robot.car.playerControlledByClient || robot.body.isKinematic) return;
  // Noted just before the push is written, so that it matches what the body carries when
  // levelVelocity is next taken from it.
  pushInVelocity = baseVelocity;
  if (allowFly) return robot.body.SetVelocity(baseVelocity + inputMovementVelocity);
  const Vector3 level = OnPlane(baseVelocity + inputMovementVelocity, Up);
  // A propeller lifts it so slowly that the ground would not let it go.
  const bool isLifted = IsAtWork(*player, AddonType::Propeller);
  const Vector3 velocity = level + Up * VerticalSpeed(robot, hasJustLeftGround && !isLifted);
  robot.body.SetVelocity(isLifted ? velocity : SnappedToSlope(robot, velocity));
}
