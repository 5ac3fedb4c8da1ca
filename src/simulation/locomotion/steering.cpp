// What the wheels stand on, and what the input makes of gears, brakes and the steering angle.
#include "base/clock.h"
#include "base/easing.h"
#include "locomotion/driven_robot.h"
#include "physics/wheel.h"

namespace {
// Who brushes a rock face in flight flies on. Taken for ground, it would end the flight, and they would fall.
bool IsBrushed(const DrivenRobot& robot, const WheelContact& contact) {
  return robot.player.flying && Angle(contact.normal, Up) > DrivenRobot::SteepestSlope;
}

// Everything later in UpdateSteering, and the rotation step after it, goes by what is stored here.
// A brushed wheel counts as one that touches nothing.
void ReadContacts(const DrivenRobot& robot) {
  SimpleCarController& car = robot.car;
  bool hasFront = false, hasRear = false;
  car.wheelsGrounded = 0;
  for (size_t i = 0; i < car.wheels.size(); i++) {
    const WheelContact* contact = car.wheels[i]->Touched();
    if (!contact || IsBrushed(robot, *contact)) continue;
    // The first contact replaces both normals, or extremes of earlier frames would never go away.
    // With no contact they keep their last values, except that in flight the steepest becomes Up.
    const bool isFirst = car.wheelsGrounded++ == 0;
    // The y of a normal is the cosine of the slope, so the smaller one is steeper: 0.5 is 60
    // degrees.
    if (isFirst || contact->normal.y < car.steepestGroundNormal.y) car.steepestGroundNormal = contact->normal;
    if (isFirst || contact->normal.y > car.shallowestGroundAngle.y)
      car.shallowestGroundAngle = contact->normal;
    (i < 2 ? hasFront : hasRear) = true;
  }
  // The exchange hands over the old answer while it stores the new one, so landing and taking off
  // can be told from the pair.
  car.hadGroundLastUpdate = std::exchange(car.hasAnyGround, car.wheelsGrounded > 0);
  car.hasAllGround = car.wheelsGrounded == std::ssize(car.wheels);
  car.wheelFromFrontBackGrounded = hasFront && hasRear;
  car.timeGrounded = car.hasAnyGround ? car.timeGrounded + robot.seconds : 0;
  if (car.hasAnyGround) car.timeLastHadAnyGround = robot.now;
  if (car.hasAllGround) car.timeLastFullyGrounded = robot.now;
  if (!car.hasAnyGround && robot.player.flying) car.steepestGroundNormal = Up;
}

// Who grazes an edge with a wheel in flight flies on, too: there is nothing below to land on.
bool HangsOverEdge(const Player& player) {
  constexpr float MostBelow = 3;
  return player.flying && player.helicopterDistanceAboveGround > MostBelow;
}

// Wheels may still touch just after a jump, so contact within TakeOffSeconds is not a landing.
void NoteLanding(const DrivenRobot& robot) {
  constexpr float SteepestToJumpFrom = 60;
  Player& player = robot.player;
  if (!robot.car.hasAnyGround || robot.Since(player.timeLastJumped) <= TakeOffSeconds) return;
  if (HangsOverEdge(player)) return;
  // Asked before the flag is set below. On slopes of 60 degrees or more the flag stays false, and
  // the time moves on with each frame until flatter ground is met.
  if (!player.hadFlatGroundSinceJump) robot.car.timeLastHitGroundAfterJump = robot.now;
  // One wheel on the ground is enough for this.
  player.hadAllGroundSinceJump = true;
  if (Angle(robot.car.steepestGroundNormal, Up) < SteepestToJumpFrom) player.hadFlatGroundSinceJump = true;
}

// No robot drives up a cliff. It would hang at the foot as long as the throttle is held, so it slips off.
void SlipOffCliff(const DrivenRobot& robot) {
  constexpr float LeastHeadway = 1, Patience = 0.7f;
  SimpleCarController& car = robot.car;
  const bool hangs = car.hasAnyGround && Length(robot.body.Velocity()) < LeastHeadway &&
                     Angle(robot.body.Exact().rotation * Up, Up) > DrivenRobot::SteepestSlope;
  // A single frame of headway starts the count again. Once patience has run out, timeLastHung is
  // renewed for as long as the robot hangs.
  car.secondsHanging = hangs ? car.secondsHanging + robot.seconds : 0;
  if (car.secondsHanging > Patience) car.timeLastHung = robot.now;
}

// Throttle or falling back releases the brakes, and slow coasting on the ground locks them. In
// between the lock stays as it was, so a stopped robot that is nudged does not let go.
void HoldWhenStopped(const DrivenRobot& robot, float throttle) {
  SimpleCarController& car = robot.car;
  if (std::fabs(throttle) >= StickAtRest || robot.FallsBack())
    car.lockBrakes = false;
  else if (car.hasAnyGround && std::fabs(car.intendedLocalVelocity.z) < robot.part.speedToAutoBrake &&
           robot.Since(robot.player.timeLastUsedTurbo) > 0.5f && !robot.FliesOnWings())
    car.lockBrakes = true;
  robot.player.braking = robot.player.handBraking || car.lockBrakes;
}

// A spinning wheel raises the revs without raising the speed, and shifting up on that would be
// wrong. A wheel in the air counts as not gripping.
bool AllWheelsGrip(const SimpleCarController& car) {
  constexpr float MostSlip = 0.4f;
  return std::ranges::all_of(car.wheels, [](const SprungWheel* wheel) {
    const WheelContact* contact = wheel->Touched();
    return contact && std::max(std::fabs(contact->forwardSlip), std::fabs(contact->sidewaysSlip)) <= MostSlip;
  });
}

// Gears count upwards from 1 in the direction of the throttle, and the sign is put back at the
// end. From -2, forward throttle gives -2 * 1, which is not above 0, so first gear. The revs are
// those of the frame before, as TurnEngine runs later.
void ShiftGears(const DrivenRobot& robot, float throttle) {
  constexpr float SecondsBetweenShifts = 0.2f;
  SimpleCarController& car = robot.car;
  const int way = throttle < 0 ? -1 : 1, highest = throttle < 0 ? car.reverseGearCount : car.gearCount - 1;
  int gear = robot.player.gearIndex * way;
  if (gear <= 0) {
    gear = 1;
  } else if (robot.player.motorRPM > car.shiftUpRPM && gear < highest &&
             robot.Since(car.timeLastShifted) > SecondsBetweenShifts && AllWheelsGrip(car)) {
    car.timeLastShifted = robot.now;
    gear++;
  } else if (robot.player.motorRPM < car.shiftDownRPM && gear > 1) {
    gear--;
  }
  robot.player.gearIndex = gear * way;
}

// The engine is heard and sent to the room. It is the speed model that drives.
void TurnEngine(const DrivenRobot& robot, float throttle) {
  const SimpleCarController& car = robot.car;
  Player& player = robot.player;
  float axleRpm = 0;
  // Sums to twice the average: four wheels at 100 give 200.
  for (const SprungWheel* wheel : car.wheels) axleRpm += wheel->Rpm() * 2 / car.wheels.size();
  const float ratio = car.gearRatios.At(player.gearIndex);
  // The cap also keeps the torque curve below from being read at runaway revs. Turbo doubles it.
  player.motorRPM = std::min(car.minRPM + car.gearRatioMultiplier * axleRpm * ratio,
                             robot.hull.maxRPM * (player.turboInUse ? 2 : 1));
  player.motor = car.wheelSizeDriveRatioMultiplier * std::fabs(throttle) * car.finalDriveRatio *
                 car.torqueCurve.At(player.motorRPM) * ratio;
  if (robot.Since(player.timeLastWheelsGotHit) < 1) player.motor /= 2;
}

float FullLock(const DrivenRobot& robot) {
  const SimpleCarController& car = robot.car;
  const Curve& curve = car.useIntendedRotations ? car.steeringCurveIntended : robot.part.steeringCurve;
  return curve.At(std::fabs(car.intendedLocalVelocity.z));
}

// The angle that other machines show.
float StreamedLock(const DrivenRobot& robot) {
  // Flight without ground is asked before lost contact, so a flying robot shows 10 and not 6.
  // Above 45 these are halved too, except on wings.
  constexpr float InAir = 6, InFlight = 10, VeryFast = 45;
  const bool isAloft = robot.player.flying && !robot.car.hasAnyGround;
  const float lock = isAloft ? InFlight : robot.HasLostSteerContact() ? InAir : FullLock(robot);
  const bool isVeryFast = std::fabs(robot.car.intendedLocalVelocity.z) > VeryFast && !robot.FliesOnWings();
  return isVeryFast ? lock / 2 : lock;
}

float FollowRequest(const DrivenRobot& robot, float request) {
  const SimpleCarController& car = robot.car;
  const bool isWing = robot.FliesOnWings();
  if (car.useSteerLerp || robot.part.hover) {
    const float rate = car.lerpSpeedValue * (isWing ? 2 : car.steerSpeedLerpMultiplier);
    return Blend(car.steerValueNormalized, request, Clamp01(robot.seconds * rate));
  }
  const float rate = robot.part.steerSpeed * (isWing ? 0.4f : car.steerSpeedLerpMultiplier);
  return Toward(car.steerValueNormalized, request, robot.seconds * rate);
}

void Steer(const DrivenRobot& robot, float request) {
  constexpr float LockInAir = 40, FlickDegreesASecond = 300, DriftOfFlick = 0.55f;
  SimpleCarController& car = robot.car;
  // The streamed angle takes the request as it is, while steerValue follows it with a delay and
  // has its own lock.
  robot.player.steering = request * StreamedLock(robot);
  car.steerValueNormalized = FollowRequest(robot, request);
  const float lock = (robot.HasLostSteerContact() ? LockInAir : FullLock(robot)) * robot.part.steerMultiplier;
  const float before = std::exchange(car.steerValue, car.steerValueNormalized * lock);
  // At 0.02 seconds a flick is a change of more than 6 degrees in one frame.
  if (std::fabs(car.steerValue - before) > FlickDegreesASecond * robot.seconds) car.driftDecay = DriftOfFlick;
}
}  // namespace

// The order matters: contacts come first because the rest reads them, and gears are shifted before
// the engine looks up their ratio. It also sets the brakes and steerValue that the speed model
// needs. A dead player gives no input, but contacts and engine still run.
void SimpleCarController::UpdateSteering() {
  const DrivenRobot robot(*player, Clock::FrameTime());
  const Vector2 input = player->IsAlive() ? ShapedInput() : Vector2{};
  ReadContacts(robot);
  NoteLanding(robot);
  SlipOffCliff(robot);
  HoldWhenStopped(robot, input.y);
  ShiftGears(robot, input.y);
  TurnEngine(robot, input.y);
  // In a frame without time the flick limit would be zero, and any change of the lock would pass
  // for a flick.
  if (robot.seconds > 0) Steer(robot, input.x);
}

// Rear wheels turn the other way: at 20 degrees and a rearSteerPercentage of 0.25 they stand at
// -5. Tracks, robots without ground and wheels that do not work stay straight.
void SimpleCarController::UpdateWheelSteeringAngles() {
  if (!WheelsExist()) return;
  const bool steers = player->hasGroundThisFrame && !player->movement->tracks;
  const float angle = steers ? steerValue * player->body->steerVisualMultiplier : 0;
  for (size_t i = 0; i < wheels.size(); i++)
    wheels[i]->steerAngle = wheelWorking[i] ? angle * (i < 2 ? 1 : -rearSteerPercentage) : 0;
}
