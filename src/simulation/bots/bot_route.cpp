#include "bots/bot_route.h"

#include "base/easing.h"
#include "base/random.h"
#include "bots/bot_errand.h"
#include "camera_input/camera_manager.h"
#include "catalogue/weapon.h"
#include "physics/cast.h"
#include "physics/paths.h"
#include "player/player.h"
#include "weapons/car_gun.h"

namespace {
bool Flies(const Player& robot) {
  return robot.HasRotor() || robot.HasWings();
}

float LevelDistance(Vector3 one, Vector3 other) {
  return std::hypot(one.x - other.x, one.z - other.z);
}

Vector3 OnPathsBelow(Vector3 place) {
  constexpr float Depth = 200, Search = 15;
  const std::optional<Hit> ground = CastRay({place + Up, -Up}, Depth, {CameraManager::GeometryRaycastMask()});
  if (ground) place = ground->point;
  return Paths::Nearest(place, Search).value_or(place);
}

float FightingDistance(const Weapon& weapon) {
  return weapon.closeRangeDamage ? 0 : Clamp(weapon.offlinePlayerAttackDistance * 0.4f, 24, 50);
}
}  // namespace

Vector3 BotRoute::WithDetour(Vector3 from, Vector3 destination) {
  constexpr float Interval = 70, Seconds = 10, Radius = 40, Arrived = 10, WidestTurn = 70;
  if (Distance(from, destination) > 2 * Radius && nextDetour.Every(Interval)) {
    const Vector3 way = About(Up, Chance().Real(-WidestTurn, WidestTurn)) * Unit(destination - from);
    detourTarget = from + way * Radius;
    if (Paths::Find(from, detourTarget).arrives) detour.Start(Seconds);
  }
  if (LevelDistance(from, detourTarget) < Arrived) detour.Stop();
  return detour.IsRunning() ? detourTarget : destination;
}

void BotRoute::UpdatePath(const Player& robot, Vector3 destination, bool takesDetours) {
  const Vector3 from = OnPathsBelow(robot.centerPosition);
  Vector3 to = OnPathsBelow(destination);
  if (takesDetours) to = WithDetour(from, to);
  corners = Paths::Find(from, to).corners;
  if (corners.empty()) corners.push_back(to);
  nextPathIndex = 0;
}

Vector3 BotRoute::NextCorner(const Player& robot) {
  const float reach = (Flies(robot) ? 10 : 2.5f) + 0.2f * Length(robot.Velocity());
  while (nextPathIndex + 1 < corners.size() &&
         LevelDistance(corners[nextPathIndex], robot.centerPosition) < reach)
    nextPathIndex++;
  return corners[nextPathIndex];
}

bool BotRoute::HasArrived(const Player& robot) const {
  constexpr float Near = 5;
  return nextPathIndex + 1 == corners.size() && LevelDistance(corners.back(), robot.centerPosition) < Near;
}

std::optional<Vector3> BotRoute::Prowl(const Player& robot) const {
  constexpr float Radius = 6, Within = 10, Ahead = 75, Search = 1.5f;
  const Vector3 out = OnPlane(robot.centerPosition - corners.back(), Up);
  if (nextPathIndex + 1 < corners.size() || Length(out) > Within || Flies(robot)) return std::nullopt;
  const Rotation turn = About(Up, robot.playerID % 2 ? Ahead : -Ahead);
  return Paths::Nearest(corners.back() + turn * Unit(out) * Radius, Search);
}

Vector3 BotRoute::Circle(const Player& robot, const Player& enemy) {
  constexpr float Rethink = 0.2f, Sideways = 14, MostInOrOut = 12, Search = 5, AfterObstacle = 1.5f;
  if (!circling.Every(Rethink)) return circlePoint;
  if (sameSide.Every(Chance().Real(1.5f, 4))) circleSide = Chance().Real() < 0.5f ? -1 : 1;
  const float wanted = FightingDistance(*robot.ActiveCarGun()->weapon);
  if (wanted == 0) return circlePoint = enemy.centerPosition;

  const Vector3 away = OnPlane(robot.centerPosition - enemy.centerPosition, Up);
  const auto pointOn = [&](float side) -> std::optional<Vector3> {
    const Vector3 point = robot.centerPosition + Unit(Cross(Up, away)) * (side * Sideways) +
                          Unit(away) * Clamp(wanted - Length(away), -MostInOrOut, MostInOrOut);
    if (IsForbiddenTo(robot, point) || !CameraManager::IsSightFree(robot.centerPosition + Up, point + Up * 2))
      return std::nullopt;
    return Flies(robot) ? OnPathsBelow(point) : Paths::Nearest(point, Search);
  };
  if (const auto point = pointOn(circleSide)) return circlePoint = *point;
  circleSide = -circleSide;
  sameSide.Start(AfterObstacle);
  return circlePoint = pointOn(circleSide).value_or(NextCorner(robot));
}
