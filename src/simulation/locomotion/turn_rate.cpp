#include "locomotion/turn_rate.h"

#include "base/easing.h"
#include "locomotion/headings.h"
#include "locomotion/rotation_step.h"
#include "tuning/game_settings.h"
#include "tuning/heli_settings.h"
#include "tuning/wheel_settings.h"
#include "tuning/wing_settings.h"

float YawRate(float speed, float steerDegrees, float wheelBase, float leastRadius) {
  float curvature = Ratio(std::tan(steerDegrees / DegreesPerRadian), wheelBase);
  if (leastRadius > 0) curvature = Clamp(curvature, -1 / leastRadius, 1 / leastRadius);
  return speed * curvature * DegreesPerRadian;
}

float TurnShare(const Movement& part, TurnContact contact) {
  const WheelSettings& wheels = GameSettings::Wheels();
  const float settled = wheels.rotationSpeedVsTimeOnGround.At(contact.secondsOnGround);
  if (part.tracks) return settled * wheels.rotationSpeedVsWheelsGroundedTracks.At(contact.wheelsGrounded);
  return settled * wheels.rotationSpeedVsWheelsGrounded.At(contact.wheelsGrounded) *
         (contact.hasFrontAndRear ? 1 : wheels.rotationSpeedMultWhenNotBothFrontBackGrounded);
}

namespace {
constexpr float TippedOver = 85;

float TurningWheelBase(const RotationStep& step) {
  constexpr float Shortest = 1.5f, OfWings = 2, OfIntendedRotation = 1.7f;
  const float base = step.FliesOnWings()             ? OfWings
                     : step.car.useIntendedRotations ? OfIntendedRotation
                     : step.part.hover               ? Shortest
                                                     : std::max(step.car.WheelBase(), Shortest);
  return base * step.part.steerWheelBaseMultiplier * step.hull.botSteerWheelbaseMultiplier;
}

float TurningSpeed(const RotationStep& step) {
  constexpr float StalledSpeed = 3, SpeedToLeaveWall = 6, TooSteepToClimb = 40, SlowestFlight = 10;
  const SimpleCarController& car = step.car;
  const Vector3 velocity = step.body.Velocity();
  float speed = Dot(velocity, step.rotation * Forward);
  if (step.HasLostSteerContact()) {
    const float throttle = std::fabs(step.input.y) < StickAtRest ? car.lastInputWhenGrounded.y : step.input.y;
    speed = SignOf(throttle) * Length(velocity) * step.part.airTurnMultiplier;
  } else if (car.useIntendedRotations) {
    speed = Blend(Length(velocity), car.intendedSpeed, Clamp01(car.steeringIntendedLerp));
  }
  // Without speed there is no turning. So what has stopped wings would hold them in the air, and a post or a
  // cliff others until they back off.
  if (step.FliesOnWings()) return std::max(speed, SlowestFlight);
  const bool isBlocked = car.hittingWallLastFrame || step.player.collidingWithObject ||
                         (car.hasAnyGround && step.tilt > TooSteepToClimb);
  return isBlocked && std::fabs(step.input.y) > 0.1f && std::fabs(speed) < StalledSpeed
             ? SpeedToLeaveWall * SignOf(step.input.y)
             : speed;
}

float RotorYawRate(const RotationStep& step) {
  const HeliSettings& heli = GameSettings::Heli();
  const float asked =
      heli.yRotationSpeed * step.input.x * SignOf(step.input.y) * step.hull.heliRotateYSpeedMultiplier;
  const float most = heli.heliYRotationMaxVsDistance.At(std::fabs(step.car.differenceUntilCorrectYAngle));
  return Toward(0, Toward(step.car.lastRotationSpeed, asked, heli.yRotationAcceleration * step.seconds),
                most);
}

// A flip swings it round to where its driver looks.
bool FlipsAround(const RotationStep& step) {
  constexpr float Seconds = 0.4f;
  return step.part.wings && step.Since(step.car.timeFlippedAround) < Seconds;
}

float FlipYawRate(const RotationStep& step) {
  constexpr float Pace = 10;
  return Pace * NormalizeAngle(HeadingOf(CameraRotation()) - HeadingOf(step.rotation));
}

float AskedYawRate(const RotationStep& step) {
  constexpr float LeastRadiusInAir = 2, WingShare = 0.56f;
  if (step.FliesOnRotor()) return RotorYawRate(step);
  float rate = YawRate(TurningSpeed(step), step.car.steerValue, TurningWheelBase(step),
                       step.HasLostSteerContact() ? LeastRadiusInAir : 0);
  if (step.FliesOnWings()) rate *= WingShare * step.hull.wingsRotateYSpeedMultiplier;
  if (FlipsAround(step)) rate = FlipYawRate(step);
  if (step.part.wings && Length(step.car.RawInput()) < StickAtRest)
    rate = Toward(0, rate, GameSettings::Wings().autoMoveToCameraWhenNoInputSpeed);
  return step.player.turboInUse && !step.part.helicopter ? rate * step.part.turboSteerMultiplier : rate;
}

float GrantedYawRate(const RotationStep& step, float asked) {
  const SimpleCarController& car = step.car;
  const WheelSettings& wheels = GameSettings::Wheels();
  if (step.player.flying) return asked;
  if (Angle(step.rotation * Up, Up) > TippedOver) return 0;
  if (step.HasLostSteerContact()) return asked;
  const int wheelsNeeded = step.part.tracks ? wheels.minWheelsForTurnTracks : wheels.minWheelsForTurnWheels;
  if (car.wheelsGrounded < wheelsNeeded && car.hasAnyGround && car.hadGroundLastUpdate)
    return Toward(car.lastRotationSpeedOnGround, 0,
                  step.seconds * wheels.rotationSpeedMoveToZeroWhenCantTurn);
  return asked * TurnShare(step.part, {car.wheelsGrounded, car.wheelFromFrontBackGrounded, car.timeGrounded});
}

// Radians a second that the spin may gain or lose in a second.
float SteerResponse(const RotationStep& step, Vector3 localVelocity) {
  const WheelSettings& wheels = GameSettings::Wheels();
  if (step.player.flying) return NoLimit;
  return (step.part.tracks ? wheels.moveToSteerSpeedMultTracks : 1) *
         wheels.moveToSteerSpeedVsWheelsGrounded.At(step.car.wheelsGrounded) *
         wheels.moveToSteerSpeedVsSidewaysVelocity.At(std::fabs(localVelocity.x)) *
         (step.car.wheelFromFrontBackGrounded ? 1 : wheels.moveToSteerSpeedMultWhenNotBothFrontBackGrounded);
}

// The lean of a bend replaces all other roll, save that which drops lifted wheels back on the ground: without
// it a robot would hang on two wheels for seconds.
float NextRoll(const RotationStep& step, float roll) {
  const WheelSettings& wheels = GameSettings::Wheels();
  const float towardsGround = -Dot(step.car.shallowestGroundAngle, step.rotation * Right);
  if (!step.player.flying && step.car.wheelsGrounded * 2 <= std::ssize(step.car.wheels) &&
      roll * towardsGround > 0)
    return roll;
  if (!step.player.isMine || step.player.flying || step.part.wings) return 0;
  const float lean = step.car.rotationSpeed * SignOf(step.car.ForwardVelocity());
  return Toward(0, lean * wheels.sidewaysRotationTorqueMultiplier, wheels.maxSidewaysRotationTorque);
}

void SpinTowards(const RotationStep& step, float yawRate) {
  constexpr float ResponseInAir = 12;
  const Rotation own = step.body.Exact().rotation;
  const float goal = yawRate / DegreesPerRadian;
  Vector3 spin = Inverse(own) * step.body.Spin();
  if (step.car.hasAnyGround || step.player.flying) {
    const Curve& pitchDamping = GameSettings::Wheels().xAngularVelocityToZeroSpeedVsWheelsGrounded;
    spin = {Toward(spin.x, 0, step.seconds * pitchDamping.At(step.car.wheelsGrounded)),
            Toward(spin.y, goal, step.seconds * SteerResponse(step, Inverse(own) * step.body.Velocity())),
            NextRoll(step, spin.z)};
  } else if (step.HasLostSteerContact() && goal != 0 && !step.IsFlipping()) {
    spin.y = Toward(spin.y, goal, step.seconds * ResponseInAir);
  } else {
    return;
  }
  step.body.SetSpin(own * spin);
}

// Takes back a share of what the heading has moved since the last frame.
void CorrectHeading(RotationStep& step) {
  const SimpleCarController& car = step.car;
  const bool holdsHeading = step.player.flying || (car.hasAnyGround && step.tilt <= TippedOver);
  if (!holdsHeading || car.fixRotationMultiplier == 0) return;
  const float moved = NormalizeAngle(GetSteerAngleIndependent(car.rotationLastFixedUpdate) -
                                     GetSteerAngleIndependent(step.rotation));
  const float most = step.part.maxFixYRotationPerSecond * step.seconds;
  step.rotation = step.rotation * About(Up, -Toward(0, car.fixRotationMultiplier * moved, most));
}
}  // namespace

void ApplyTurnRate(RotationStep& step) {
  SimpleCarController& car = step.car;
  const bool wheelsSteerAlone =
      !step.part.cancelSidewaysVelocity && step.Since(car.timeLastFullyGrounded) <= 0.05f;
  if (wheelsSteerAlone) return;
  const float noseUp = (car.rotationLastFixedUpdate * Forward).y;
  if (noseUp > 0) step.cosPitch = std::sqrt(Clamp01(1 - noseUp * noseUp));
  if (!step.HasLostSteerContact()) car.lastInputWhenGrounded = step.input;

  car.rotationSpeed = GrantedYawRate(step, AskedYawRate(step) * car.rotationSpeedMultiplier);
  car.lastRotationSpeed = car.rotationSpeed;
  // Never past the heading that was asked for.
  const float most =
      step.player.isMine ? std::fabs(car.differenceUntilCorrectYAngle) / step.seconds : NoLimit;
  const float yawRate = Toward(0, car.rotationSpeed, most);
  if (car.hasAnyGround) car.lastRotationSpeedOnGround = yawRate;
  SpinTowards(step, yawRate);
  CorrectHeading(step);
}
