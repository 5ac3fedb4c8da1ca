// What a robot is asked to do in this frame: by keys, by the touch stick, by a bot's brain or by the room.
#include "base/clock.h"
#include "base/easing.h"
#include "camera/car_smooth_follow.h"
#include "core/debug_values.h"
#include "core/frame_context.h"
#include "core/ui_settings.h"
#include "input/pilot.h"
#include "locomotion/driven_robot.h"
#include "locomotion/headings.h"
#include "locomotion/stick_steering.h"
#include "tuning/control_settings.h"
#include "tuning/game_settings.h"

namespace {
constexpr float Deflected = 0.1f;

// The handbrake takes the input only from robots on legs; on wheels the input still comes through.
bool IsHeldStill(const DrivenRobot& robot) {
  const bool isUnseen = robot.player.isMine && FrameContext::Current().isLoading;
  return isUnseen || !robot.player.MayMove() || robot.player.isCustomizationPlayer ||
         (robot.part.legs && robot.player.handBraking);
}

// Flying is asked first, so a flying robot that touches the ground doesn't count as driving.
Travel TravelOf(const DrivenRobot& robot) {
  if (robot.player.flying) return robot.part.wings ? Travel::OnWings : Travel::OnRotor;
  return robot.car.hasAnyGround ? Travel::OnGround : Travel::InAir;
}

// Without the shake and the recoil of the view, unless the player looks along the gun.
Rotation SteadyLook(const Player& player) {
  const CarSmoothFollow* camera = CarSmoothFollow::Instance;
  return camera && !player.aiming ? camera->lerpedAngleOffset : CameraRotation();
}

Vector2 WalkingInput(const DrivingStick& stick) {
  const float length = Length(stick.axis);
  if (!stick.isTouch || length <= Deflected) return stick.axis;
  // Only the length is bent, not the direction: with an exponent of 2, a length of 0.5 becomes
  // 0.25. The check above also keeps a stick at rest from dividing by zero.
  return stick.axis * (Clamp01(std::pow(length, GameSettings::Controls().joystickMagnitudeExpLegs)) / length);
}

Vector2 InputTowardsStick(const DrivenRobot& robot, DrivingStick stick, MovementSetting setting) {
  constexpr float AtOnce = 1000;
  SimpleCarController& car = robot.car;
  const bool isReleased = Length(stick.axis) < StickAtRest;
  // On wings a released stick repeats the last stored throttle. isReleased was taken before this,
  // so the repeated value isn't stored again below.
  if (robot.FliesOnWings() && isReleased) stick.axis = car.lastWingThrottleInput;
  const Vector3 seenFromRobot =
      About(Forward, car.headingFromCamera) * Vector3{stick.axis.x, stick.axis.y, 0};
  DebugValues::Current().newInput = {seenFromRobot.x, seenFromRobot.y};
  const StickSteering steering =
      SteerTowardsStick({stick.axis, stick.isTouch, setting, TravelOf(robot), robot.body.Exact().rotation,
                         CameraRotation(), car.headingFromCamera, car.ForwardVelocity()});
  car.differenceUntilCorrectYAngle = steering.turnLeft;
  // When the steering chooses to go backwards, the sign turns the intended direction round as
  // well.
  car.intendedMovementDirection = stick.axis * SignOf(steering.input.y);
  if (steering.isOnCourse) car.steerSpeedLerpMultiplier = AtOnce;
  if (robot.FliesOnWings() && !isReleased && steering.input.y > 0.5f)
    car.lastWingThrottleInput = car.RawInput();
  return steering.input;
}

Vector2 InputOfPilot(const DrivenRobot& robot) {
  constexpr float SteadyAfterFlip = 0.8f;
  SimpleCarController& car = robot.car;
  DrivingStick stick = Pilot::Current().Stick();
  const auto setting = static_cast<MovementSetting>(UISettings::Current().movementSetting);
  // This has to be set before InputTowardsStick, which reads it from the car.
  car.headingFromCamera =
      NormalizeAngle(HeadingOf(robot.body.Exact().rotation) - HeadingOf(SteadyLook(robot.player)));

  const bool isDeflected = Length(stick.axis) > Deflected;
  // On the car pad, as on legs, the stick isn't turned towards a heading, so the car keeps the
  // NoHeadingAsked that ShapedInput has set.
  const bool isCarPad = setting == MovementSetting::Forward && !robot.player.flying && !robot.part.legs;
  if (isCarPad && stick.isTouch) stick.axis = LikeCarPad(stick.axis);
  if ((isCarPad || !stick.isTouch) && robot.Since(robot.player.timeLastFlipped) < SteadyAfterFlip)
    stick.axis.x /= 2;

  Vector2 input = stick.axis;
  if (robot.part.legs)
    input = WalkingInput(stick);
  else if (!isCarPad)
    input = InputTowardsStick(robot, stick, setting);
  // Judged by the stick before it was shaped. The value outlasts the release of the stick.
  if (isDeflected) car.lastInputWithInput = input;
  return input;
}
}  // namespace

Vector2 SimpleCarController::RawInput() const {
  // A forced input goes before everything else, even for another's robot, which otherwise counts
  // as full ahead.
  if (Dot(forcedRawInput, forcedRawInput) > 0.001f) return forcedRawInput;
  if (!player->isMine) return {0, 1};
  if (Pilot::Current().attachingItem) return {};
  const Vector2 axis = Pilot::Current().Stick().axis;
  // Only a stick longer than 1 is shortened: (1, 1) becomes about (0.71, 0.71), while (0.3, 0)
  // stays.
  return axis * (1 / std::max(Length(axis), 1.f));
}

// Works the input out once a frame and hands the same result to later callers. Physics steps get
// the last result even in a new frame. The frame is marked and the old values are cleared before
// the checks, so a robot that is incomplete or held still gets zero rather than stale input.
Vector2 SimpleCarController::ShapedInput() {
  if (frameLastReceivedInput == Clock::FrameNumber() || Clock::InStep()) return inputLastFrame;
  frameLastReceivedInput = Clock::FrameNumber();
  inputLastFrame = intendedMovementDirection = {};
  differenceUntilCorrectYAngle = NoHeadingAsked;
  steerSpeedLerpMultiplier = 1;
  if (!DrivenRobot::IsComplete(*player)) return {};
  const DrivenRobot robot(*player, Clock::FrameTime());
  if (!IsHeldStill(robot)) inputLastFrame = player->isMine ? InputOfPilot(robot) : forcedInput;
  return inputLastFrame;
}
