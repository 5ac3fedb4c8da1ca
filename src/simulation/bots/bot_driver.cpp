#include "bots/bot_driver.h"

#include "base/easing.h"
#include "base/random.h"
#include "locomotion/driven_robot.h"
#include "locomotion/headings.h"
#include "physics/cast.h"
#include "room/players.h"

namespace {
// In degrees to the right of the robot's nose.
float BearingOf(const Player& robot, Vector3 place) {
  const Vector3 way = place - robot.centerPosition;
  return NormalizeAngle(std::atan2(way.x, way.z) * DegreesPerRadian -
                        HeadingOf(robot.Object().WorldRotation()));
}

float SteeringFor(float bearing) {
  constexpr float FullLockFrom = 30;
  return Clamp(bearing / FullLockFrom, -1, 1);
}

bool IsBlocked(const Player& robot, Vector3 way) {
  return !IsWayClear(robot.centerPosition, robot.centerPosition + way);
}

// In degrees to the right: round a mate that is ahead, on the side where the robot's goal lies.
float Swerve(const Player& robot, Vector3 ahead, float bearing) {
  constexpr float Width = 4.5f, Foresight = 0.8f, LeastAhead = 7, Hardest = 50;
  for (const Player* mate : Players::All()) {
    if (mate == &robot || !mate->IsOnMap() || !robot.SameTeamAs(*mate)) continue;
    // Who goes the same way is in nobody's. Or those who cross a bridge in a row would swerve over its edge.
    const float reach = LeastAhead + Foresight * Length(robot.Velocity() - mate->Velocity());
    const Vector3 there = mate->centerPosition - robot.centerPosition;
    const float toGo = Dot(there, ahead);
    if (toGo <= 0 || Length(there) > reach || Length(there - ahead * toGo) > Width) continue;
    const float side = NormalizeAngle(bearing - BearingOf(robot, mate->centerPosition));
    return SignOf(side) * Hardest * (1 - toGo / reach);
  }
  return 0;
}
}  // namespace

void BotDriver::Update(const Player& robot, const DrivingOrder& order) {
  input = rawInput = {};
  wantsJump = false;
  if (robot.HasWings())
    Soar(robot, order);
  else if (robot.HasRotor())
    Hover(robot, order);
  else if (robot.HasLegs())
    Walk(robot, order);
  else
    Drive(robot, order);
  GetUnstuck(robot, order);
}

// It brakes for what lies aside, since the circle that it turns
// grows with its speed, and backs round where its goal lies behind.
void BotDriver::Drive(const Player& robot, const DrivingOrder& order) {
  constexpr float GentleBend = 15, SharpBend = 70, Fast = 40, BendSpeed = 9, StrollSpeed = 8, BrakesFrom = 3;
  constexpr float Behind = 110, Ahead = 60, SlowEnoughToBack = 5;
  if (order.stays) return;
  const float bearing = BearingOf(robot, order.place), aside = std::fabs(bearing);
  const float speed = robot.carController->ForwardVelocity();
  heading = Along(OnPlane(order.place - robot.centerPosition, Up));
  turnsInReverse = turnsInReverse ? aside > Ahead : aside > Behind && speed < SlowEnoughToBack;
  if (turnsInReverse) {
    input = {-SignOf(bearing), -1};
    return;
  }
  const float limit = std::min(order.strolls ? StrollSpeed : order.speed,
                               Blend(Fast, BendSpeed, ShareOf(aside, GentleBend, SharpBend)));
  const bool brakes = speed > limit + BrakesFrom && robot.hasGroundThisFrame;
  const float swerve = Swerve(robot, robot.Object().Ahead(), bearing);
  input = {SteeringFor(bearing + swerve), brakes ? -1.f : speed > limit ? 0.f : 1.f};
}

void BotDriver::Walk(const Player& robot, const DrivingOrder& order) {
  constexpr float StrollPace = 0.45f;
  const Vector3 faced = order.enemy ? order.enemy->centerPosition : order.place;
  if (order.enemy || !order.stays) heading = Along(OnPlane(faced - robot.centerPosition, Up));
  if (order.stays) return;
  const float bearing = BearingOf(robot, order.place);
  const Vector3 way = Unit(OnPlane(order.place - robot.centerPosition, Up));
  const float course = (bearing + Swerve(robot, way, bearing)) / DegreesPerRadian;
  input = Vector2{std::sin(course), std::cos(course)} * (order.strolls ? StrollPace : 1);
}

// A rotor either climbs or sinks, and goes where its nose dips. In a hall it stays low enough for the gates.
void BotDriver::Hover(const Player& robot, const DrivingOrder& order) {
  constexpr float CruisePitch = 20, BrakingPitch = -15, SlowsWithin = 30, Foresight = 0.5f, LeastHeight = 6;
  constexpr float Feeler = 15, HeadRoom = 8, LeastIndoors = 3;
  const Vector3 way = OnPlane(order.place - robot.centerPosition, Up), velocity = robot.Velocity();
  const bool meetsWall = IsBlocked(robot, Unit(way) * Feeler), isIndoors = IsBlocked(robot, Up * HeadRoom);
  const float above = robot.helicopterDistanceAboveGround + velocity.y * Foresight;
  const bool climbs =
      isIndoors ? above < LeastIndoors
                : meetsWall || above < LeastHeight ||
                      robot.centerPosition.y + velocity.y * Foresight < order.place.y + order.height;
  const float bearing = BearingOf(robot, order.place);
  const float eagerness = Clamp01(Length(way) / SlowsWithin) * std::cos(bearing / DegreesPerRadian);
  const float pitch =
      meetsWall ? BrakingPitch : Blend(BrakingPitch, CruisePitch, std::sqrt(Clamp01(eagerness)));
  heading = Euler({pitch, EulerOf(Along(way)).y, 0});
  rawInput = {0, climbs ? 1.f : -1.f};
  input = {SteeringFor(bearing), rawInput.y};
  wantsJump = robot.hasGroundThisFrame;
}

// In passes: at the enemy, over it, up, and round again.
void BotDriver::Soar(const Player& robot, const DrivingOrder& order) {
  constexpr float TakeOffSpeed = 3, BreaksOffAt = 35, BreakSeconds = 2.5f, Foresight = 1.5f, LeastHeight = 12;
  constexpr float SteepestClimb = -30, SteepestDive = 28, BreakPitch = -15;
  constexpr float Swerve = 0.6f;  // all to the right, so that two that meet head on pass each other
  const Vector3 goal = order.enemy ? order.enemy->centerPosition : order.place + Up * order.height;
  const Vector3 angles = EulerOf(Along(goal - robot.centerPosition));
  if (order.enemy && Distance(goal, robot.centerPosition) < BreaksOffAt) breakingOff.Start(BreakSeconds);

  const bool isInDanger =
      robot.helicopterDistanceAboveGround < LeastHeight || IsBlocked(robot, robot.Velocity() * Foresight);
  const bool breaksOff = breakingOff.IsRunning();
  const float pitch = isInDanger  ? SteepestClimb
                      : breaksOff ? BreakPitch
                                  : Clamp(NormalizeAngle(angles.x), SteepestClimb, SteepestDive);
  heading = Euler({pitch, angles.y, 0});
  input = {breaksOff ? Swerve : SteeringFor(BearingOf(robot, goal)), 1};
  wantsJump = robot.hasGroundThisFrame && robot.carController->ForwardVelocity() > TakeOffSpeed;
}

// By the way that it has made, since legs that push at a wall believe they are running.
void BotDriver::GetUnstuck(const Player& robot, const DrivingOrder& order) {
  constexpr float Crawl = 1.5f, Patience = 0.8f, Headway = 12;
  const float seconds = Clock::FrameTime();
  const Vector3 place = robot.centerPosition;
  const bool crawls = Distance(place, std::exchange(lastPlace, place)) < Crawl * seconds;
  const bool wantsOn = !order.stays && robot.MayMove();
  if (!wantsOn || order.strolls || Distance(place, placeOfHeadway) > Headway) {
    placeOfHeadway = place;
    timeOfHeadway = Clock::Now();
  }
  if (robot.flying && robot.HasRotor()) GetFree(robot, order, wantsOn && crawls);
  if (robot.flying) return;

  if (backing.IsRunning()) {
    input = backingInput;
    return;
  }
  stillSeconds = wantsOn && crawls ? stillSeconds + seconds : std::max(stillSeconds - 2 * seconds, 0.f);
  if (stillSeconds < Patience) return;
  stillSeconds = 0;
  backing.Start(Chance().Real(0.7f, 1.5f));
  // Mostly so that the nose swings towards the goal; now and then the other way, in case that is the trouble.
  const float side = -SignOf(BearingOf(robot, order.place)) * (Chance().Real() < 0.25f ? -1 : 1);
  backingInput = robot.HasLegs()                        ? Vector2{side, -0.3f}
                 : std::exchange(turnsInReverse, false) ? Vector2{-side, 1}
                                                        : Vector2{side, -1};
  wantsJump = SecondsWithoutHeadway() > 4 * Patience;
}

// A rotor can hang below an arch or on a rock beside it, which the feeler ahead doesn't find.
void BotDriver::GetFree(const Player& robot, const DrivingOrder& order, bool hangs) {
  constexpr float Patience = 2, HoversWithin = 10, Pitch = 20;
  const Vector3 way = OnPlane(order.place - robot.centerPosition, Up);
  stillSeconds = hangs && Length(way) > HoversWithin ? stillSeconds + Clock::FrameTime() : 0;
  if (stillSeconds > Patience) {
    stillSeconds = 0;
    backing.Start(Chance().Real(1.5f, 3));
    detour = Euler({Pitch, EulerOf(Along(way)).y + Chance().Real(90, 270), 0});
    backingInput = {0, Chance().Real() < 0.5f ? -1.f : 1.f};
  }
  if (!backing.IsRunning()) return;
  heading = detour;
  input = rawInput = backingInput;
}
