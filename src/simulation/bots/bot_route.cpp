/*
 * Turns a destination into a list of corners and picks the next point to steer for, on the way
 * there, about its end or round an enemy. Planning replaces the corners and resets the index of
 * the next one; after that only NextCorner moves the index on. Speed, straightness and arrival are
 * reckoned from that index, so they are right only if NextCorner is called as the robot moves.
 */
#include "bots/bot_route.h"

#include "base/easing.h"
#include "bots/bot_errand.h"
#include "camera/camera_manager.h"
#include "catalogue/weapon.h"
#include "physics/cast.h"
#include "physics/paths.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"

namespace {
bool Flies(const Player& robot) {
  return robot.IsAircraft();
}

// For a robot in the air or on a roof this is the path below it. The ray starts one unit up, so
// that a place right on the ground doesn't begin beneath it. Without ground or a path nearby, the
// point comes back as it is.
Vector3 OnPathsBelow(Vector3 place) {
  constexpr float Near = 3, Depth = 200, Search = 15;
  if (const std::optional<Vector3> near = Paths::Nearest(place, Near)) return *near;
  const std::optional<Hit> ground = CastRay({place + Up, -Up}, Depth, {CameraManager::GeometryRaycastMask()});
  if (ground) place = ground->point;
  return Paths::Nearest(place, Search).value_or(place);
}

// The shortest way scrapes along every rock, which nobody can follow at speed.
void WidenBends(std::vector<Vector3>& corners) {
  constexpr size_t Ahead = 6;  // the rest is planned again before it is reached
  constexpr float LeastBend = 0.05f;
  for (size_t i = 1; i + 1 < corners.size() && i < Ahead; i++) {
    const Vector3 outward =
        Unit(OnPlane(corners[i] - corners[i - 1], Up)) + Unit(OnPlane(corners[i] - corners[i + 1], Up));
    // Along a straight line the two unit vectors cancel out and leave no side to move to. The
    // limit of 0.05 skips bends below about 3 degrees.
    if (Length(outward) < LeastBend) continue;
    for (const float room : {4.f, 2.f}) {
      // Twice the room has to be there, or it would scrape the other side of a gate.
      if (!Paths::IsStraight(corners[i], corners[i] + Unit(outward) * (2 * room))) continue;
      corners[i] += Unit(outward) * room;
      break;
    }
  }
}

float BendAt(Vector3 before, Vector3 corner, Vector3 after) {
  return Angle(OnPlane(corner - before, Up), OnPlane(after - corner, Up));
}

// Where it goes with the least steering.
Vector3 CourseOf(const Player& robot) {
  const bool goesAnyWay = robot.HasLegs() || Flies(robot);
  return Unit(OnPlane(goesAnyWay ? robot.Velocity() : robot.Object().Ahead(), Up));
}
}  // namespace

float LevelDistance(Vector3 one, Vector3 other) {
  return std::hypot(one.x - other.x, one.z - other.z);
}

// An attack distance of 100 gives 35, while 60 gives 21 and is raised to 32, and 200 gives 70 and
// is cut to 48.
float FightingDistance(const Player& robot) {
  const Weapon& weapon = *robot.carGuns[0]->weapon;
  return weapon.closeRangeDamage ? 0 : Clamp(weapon.offlinePlayerAttackDistance * 0.35f, 32, 48);
}

Vector3 BotRoute::WithDetour(Vector3 from, Vector3 destination) {
  constexpr float Seconds = 10, Radius = 40, Arrived = 15, WidestTurn = 50;
  // The distance is tested first, so a short way doesn't use up the interval. A draw that turns
  // out to be blocked does, and the next chance comes 70 seconds later.
  if (Distance(from, destination) > 2 * Radius && nextDetour.Every(DetourInterval)) {
    const Vector3 way = About(Up, Chance().Real(-WidestTurn, WidestTurn)) * Unit(destination - from);
    detourTarget = from + way * Radius;
    if (Paths::IsStraight(from, detourTarget)) detour.Start(Seconds);
  }
  if (LevelDistance(from, detourTarget) < Arrived) detour.Stop();
  return detour.IsRunning() ? detourTarget : destination;
}

// Leaves at least one corner and a valid index, which the other methods rely on when they read the
// last corner without a check. A path that falls short is still followed if it leads 12 m or more
// away. While a detour runs, the answer is about the detour's point.
bool BotRoute::UpdatePath(const Player& robot, Vector3 destination, bool takesDetours) {
  constexpr float DeadEnd = 12;
  const Vector3 from = OnPathsBelow(robot.centerPosition);
  Vector3 to = OnPathsBelow(destination);
  if (takesDetours) to = WithDetour(from, to);
  Path path = Paths::Find(from, to);
  corners = std::move(path.corners);
  // From a roof or a ledge no path leads down, but a leap does.
  if (corners.empty() || (!path.arrives && LevelDistance(from, corners.back()) < DeadEnd)) corners = {to};
  if (!Flies(robot)) WidenBends(corners);
  nextPathIndex = corners.size() > 1;
  return path.arrives;
}

Vector3 BotRoute::NextCorner(const Player& robot) {
  // A faster robot turns in earlier, or it would overshoot the corner: at 20 m/s it counts as
  // reached from 7.5 m on the ground and from 15 m in the air.
  const float reach = (Flies(robot) ? 10 : 2.5f) + 0.25f * Length(robot.Velocity());
  while (nextPathIndex + 1 < corners.size() &&
         LevelDistance(corners[nextPathIndex], robot.centerPosition) < reach)
    nextPathIndex++;
  return corners[nextPathIndex];
}

// Each corner allows its own speed plus what can be braked off on the way there, v² = there² + 2 ·
// 14 · way, and the lowest of these counts. A right angle 20 m ahead is taken at 9 m/s, so √(81 +
// 560), about 25 m/s, is allowed now. The end of the way counts as a hairpin, so that the robot
// slows down for it.
float BotRoute::SpeedForBends(const Player& robot) const {
  constexpr float Braking = 14, Foresight = 60, GentleBend = 15, Hairpin = 90, Fast = 35, Slow = 9;
  float most = NoLimit, way = 0;
  Vector3 before = robot.centerPosition;
  for (size_t i = nextPathIndex; i < corners.size() && way < Foresight; before = corners[i++]) {
    way += LevelDistance(before, corners[i]);
    const float bend = i + 1 < corners.size() ? BendAt(before, corners[i], corners[i + 1]) : Hairpin;
    const float there = Blend(Fast, Slow, ShareOf(bend, GentleBend, Hairpin));
    most = std::min(most, std::sqrt(there * there + 2 * Braking * way));
  }
  return most;
}

float BotRoute::StraightAhead(const Player& robot) const {
  constexpr float Unnoticed = 15;
  size_t last = nextPathIndex;
  // Each bend is measured from where the robot is now, so many slight bends add up and end the
  // straight.
  while (last + 1 < corners.size() &&
         BendAt(robot.centerPosition, corners[last], corners[last + 1]) < Unnoticed)
    last++;
  return LevelDistance(robot.centerPosition, corners[last]);
}

bool BotRoute::HasArrived(const Player& robot) const {
  constexpr float Near = 5;
  return nextPathIndex + 1 == corners.size() && LevelDistance(corners.back(), robot.centerPosition) < Near;
}

std::optional<Vector3> BotRoute::Prowl(const Player& robot, float radius, bool liesInWait) {
  constexpr float Reached = 4, Patience = 3, ShortestPause = 2, LongestPause = 8;
  constexpr int Draws = 6;
  const Vector3 place = robot.centerPosition, middle = corners.back();
  if (Flies(robot) || Distance(place, middle) > radius + Reached) return prowlPoint = std::nullopt;
  if (liesInWait && pausing.IsRunning()) return place;
  if (prowlPoint && prowling.IsRunning() && LevelDistance(*prowlPoint, place) > Reached) return prowlPoint;
  // Taking the point away here lets the first call after the pause go on to draw a new one;
  // otherwise it would start another pause.
  if (liesInWait && std::exchange(prowlPoint, std::nullopt)) {
    pausing.Start(Chance().Real(ShortestPause, LongestPause));
    return place;
  }

  prowling.Start(Patience);
  prowlPoint.reset();
  float best = -NoLimit;
  for (int draw = 0; draw < Draws; draw++) {
    const Vector3 point =
        middle + About(Up, Chance().Real(0, 360)) * Forward * (radius * Chance().Real(0.5f, 1));
    // The cheap tests come before the check for a clear way, which is made only for points that
    // would beat the best so far. If all six draws fail, there is no point, and the next call
    // draws again.
    const float ease = Dot(Unit(point - place), CourseOf(robot));
    if (ease <= best || LevelDistance(point, place) < 1.5f * Reached || !Paths::IsStraight(place, point))
      continue;
    best = ease;
    prowlPoint = point;
  }
  return prowlPoint;
}

// Of the open ways round it, the one that keeps the distance, needs little steering and goes on as it began.
Vector3 BotRoute::Circle(const Player& robot, const Player& enemy) {
  constexpr float Rethink = 0.4f, Step = 16, Foresight = 0.7f, MetresForTurning = 9, MetresForWavering = 3;
  constexpr int Ways = 12;
  const float wanted = FightingDistance(robot);
  const Vector3 place = robot.centerPosition, threat = enemy.centerPosition + enemy.Velocity() * Foresight;
  if (wanted == 0) return enemy.centerPosition;
  if (!circling.Every(Rethink)) return circlePoint;

  const Vector3 ground = OnPathsBelow(place), across = Unit(Cross(Up, threat - place));
  // Has to be read before circlePoint is overwritten below, or the robot would forget which way
  // round it was going.
  const Vector3 intended = Unit(OnPlane(circlePoint - place, Up));
  const float turning = MetresForTurning * (robot.HasLegs() ? 0.3f : 1);
  // Stays the answer if all twelve ways are forbidden or blocked.
  circlePoint = NextCorner(robot);
  float least = NoLimit;
  for (int i = 0; i < Ways; i++) {
    const Vector3 way = About(Up, 360.f * i / Ways) * across, point = ground + way * Step;
    // All in metres: going straight on is worth 9 m of wrong distance, or 2.7 m on legs, and
    // keeping to the last choice 3 m. A point 5 m off the wanted distance but dead ahead costs 5 -
    // 9 - 3 = -7 and beats a perfect one at right angles, which costs 0.
    const float cost = std::fabs(LevelDistance(point, threat) - wanted) -
                       turning * Dot(way, CourseOf(robot)) - MetresForWavering * Dot(way, intended);
    if (cost >= least || IsForbiddenTo(robot, point) || !Paths::IsStraight(ground, point)) continue;
    least = cost;
    circlePoint = point;
  }
  return circlePoint;
}
