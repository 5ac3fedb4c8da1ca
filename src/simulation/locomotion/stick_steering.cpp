/*
 * Turns a stick that points relative to the camera into steering, throttle and the turn still to
 * make. SteerTowardsStick first decides whether to reverse, because that settles whether nose or
 * tail is led to the stick, then reads the steering from the tuned curve for the way of travel.
 * LikeCarPad stands apart and reshapes a touch stick into the axes of a car pad. Nothing is
 * remembered between calls.
 */
#include "locomotion/stick_steering.h"

#include "base/easing.h"
#include "locomotion/driven_robot.h"
#include "locomotion/headings.h"
#include "tuning/control_settings.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

Vector2 LikeCarPad(Vector2 touchStick) {
  // A sideways 0.575 is half of the range beyond the dead band and steers by 0.75. Throttle takes
  // the whole length, so a thumb that moves aside to steer does not lose drive.
  constexpr float DeadBand = 0.15f, SteerGain = 1.5f;
  const float side = SignOf(touchStick.x) * ShareOf(std::fabs(touchStick.x), DeadBand, 1);
  return {Clamp(SteerGain * side, -1, 1),
          SignOf(touchStick.y) * Clamp01(Length(Vector2{side, touchStick.y}))};
}

static bool Flies(const StickSituation& situation) {
  return situation.travel == Travel::OnWings || situation.travel == Travel::OnRotor;
}

static bool RollsBackward(const StickSituation& situation) {
  return situation.forwardSpeed <= -0.1f;
}

// Zero is straight up, 90 to the right and -90 to the left, because x comes first.
static float HeadingOf(Vector2 stick) {
  return std::atan2(stick.x, stick.y) * DegreesPerRadian;
}

static bool PointsBehindRobot(const StickSituation& situation) {
  const ControlSettings& controls = GameSettings::Controls();
  // 180 means straight behind the robot. A cone of 60 takes in all beyond 120 degrees to either
  // side.
  const float fromNose = NormalizeAngle(HeadingOf(situation.stick) - situation.headingFromCamera);
  const float cone = RollsBackward(situation) ? controls.joystickReverseAngleLimitWhenReversing
                                              : controls.joystickReverseAngleLimitWhenMovingForward;
  // The second condition measures how far the stick reaches back along the robot: full at 150
  // degrees it is -0.87. A slight touch falls short of a negative limit and does not reverse.
  return 180 - std::fabs(fromNose) < cone &&
         Length(situation.stick) * std::cos(fromNose / DegreesPerRadian) <= controls.minYForReverse;
}

static bool AsksForReverse(const StickSituation& situation) {
  constexpr float TouchReverse = -0.25f;  // a thumb that goes sideways strays a little backward
  if (Flies(situation) || situation.setting == MovementSetting::MoveToJoystickNoReverse) return false;
  if (situation.setting == MovementSetting::RelativeToBot) return PointsBehindRobot(situation);
  return situation.isTouch ? situation.stick.y <= TouchReverse : situation.stick.y < 0;
}

static float TurnTowardsStick(const StickSituation& situation, bool reverses) {
  Vector2 stick = situation.stick;
  if (situation.travel == Travel::OnRotor) stick = {0, 1};  // sideways banks it instead
  // A stick pulled back on wings can ask for a quarter turn at most; straight back it asks for
  // none.
  if (situation.travel == Travel::OnWings && stick.y <= 0) stick.y = 0;
  // Where the wings have to follow the camera, the turn is taken the other way round: 100 becomes
  // -260, so both sign and size change.
  const float turn = NormalizeAngle(GetSteerFromCamera(situation.robot, situation.camera) + HeadingOf(stick));
  // Wings go round the way that the camera went, even where that is the long way.
  if (situation.travel == Travel::OnWings && std::fabs(situation.headingFromCamera) > 90 &&
      SignOf(turn) == SignOf(situation.headingFromCamera))
    return turn - SignOf(turn) * 360;
  // In reverse the tail is led to the stick, so the turn is counted from behind and mirrored: 170
  // becomes 10, and straight back becomes 0.
  return reverses ? -NormalizeAngle(turn - 180) : turn;
}

// A rotor has no curve and gets full steering, which the caller scales afterwards.
static float SteeringFor(float degrees, Travel travel) {
  const GameGeneralSettings& general = GameSettings::General();
  switch (travel) {
    case Travel::OnGround:
      return general.steerXVsDifferenceAngleGrounded.At(degrees);
    case Travel::InAir:
      return general.steerXVsDifferenceAngleInAir.At(degrees);
    case Travel::OnWings:
      return general.steerXVsDifferenceFlying.At(degrees);
    case Travel::OnRotor:
      break;
  }
  return 1;
}

StickSteering SteerTowardsStick(const StickSituation& situation) {
  constexpr float OnCourseDegrees = 5;
  const ControlSettings& controls = GameSettings::Controls();
  const bool isRotor = situation.travel == Travel::OnRotor;
  const float deflection = isRotor ? std::fabs(situation.stick.y) : Length(situation.stick);
  // Robots that fly go on with the stick at rest, since they still turn towards the camera.
  if (deflection <= StickAtRest && !Flies(situation)) return {};

  const bool reverses = AsksForReverse(situation);
  const float turn = TurnTowardsStick(situation, reverses), upright = (situation.robot * Up).y;
  // Upside down it does not steer.
  float steering = upright < 0 ? 0 : SignOf(turn) * SteeringFor(std::fabs(turn), situation.travel);
  // With an exponent of 2, a thumb half way out steers by a quarter.
  if (situation.isTouch && situation.travel != Travel::OnWings)
    steering *= std::pow(Length(situation.stick), controls.joystickMagnitudeSteerExp);
  // Applies while the robot still rolls against the direction that is asked for, until its speed
  // has changed sign.
  if (!Flies(situation) && RollsBackward(situation) != reverses)
    steering *= controls.steerMultiplierWhenGoingOtherWay;
  // The limit is for corners, where a stick at {1, 1} is 1.41 long.
  const float throttle = std::min(std::pow(deflection, controls.joystickMagnitudeExp), 1.f);
  // The last value holds within 5 degrees of the course. Off the ground the robot must also be
  // less than 60 degrees from upright, and on a rotor it is false.
  return {{steering, reverses ? -throttle : throttle},
          turn,
          std::fabs(turn) < OnCourseDegrees && !isRotor &&
              (upright > 0.5f || situation.travel == Travel::OnGround)};
}
