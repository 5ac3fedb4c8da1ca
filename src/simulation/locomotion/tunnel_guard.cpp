// The last resort against a robot that has gone through the scenery, or has sunk into it.
#include <algorithm>

#include "assembly/vehicle_body_references.h"
#include "base/easing.h"
#include "base/log.h"
#include "environment/destructible_object.h"
#include "locomotion/physics_step.h"
#include "matchmaking/network_manager.h"
#include "objects/game.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "physics/wheel.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
constexpr size_t RememberedPoses = 10;

void PutAt(const DrivenRobot& robot, const Pose& pose) {
  // A developer may want to look at it as it is.
  if (GameSettings::General().pauseWhenStuck && Game::Options().Last("--developer"))
    return NetworkManager::SetTimeScale(0);
  const Vector3 kept = GameSettings::General().lerpValuesVelocityKeepWhenStuck;
  robot.body.Place(pose);
  robot.body.SetVelocity(
      Scale(robot.car.velocityLastUpdate, {Clamp01(kept.x), Clamp01(kept.y), Clamp01(kept.z)}));
}

// Farther than it could have moved: it was put there, and whatever lies between was not in its way.
bool WasPlaced(const DrivenRobot& robot) {
  constexpr float Leeway = 1;
  const float speed = std::max(Length(robot.car.velocityLastUpdate), Length(robot.body.Velocity()));
  return Distance(robot.car.poseHistory.back().position, robot.body.Exact().position) >
         2 * speed * robot.seconds + Leeway;
}

bool WentThroughScenery(const DrivenRobot& robot) {
  const Vector3 centre = robot.LocalCentre();
  const Vector3 from = robot.car.poseHistory.back() * centre, way = robot.body.Exact() * centre - from;
  return Length(way) > 1e-4f && robot.CastAtScenery({from, way}, Length(way));
}

void PullBack(const DrivenRobot& robot) {
  std::vector<Pose>& history = robot.car.poseHistory;
  if (history.size() >= 3) history.pop_back();
  PutAt(robot, history.back());
}

bool IsBuried(const DrivenRobot& robot, const SprungWheel& wheel) {
  const Vector3 up = robot.body.Exact().rotation * Up, hub = wheel.Hub().position;
  const float radius = wheel.radius * wheel.Object().WorldScale().x, above = radius + 1;
  const std::optional<Hit> hit = robot.CastAtScenery({hub + up * above, -up}, radius / 2 + 1);
  // A wall that an upright robot leans on is no ground that it has sunk into. Neither is a thin roof that it
  // jumps against, which has an underside.
  constexpr float SteepestGround = 60;
  return hit && (Angle(hit->normal, Up) < SteepestGround || Angle(up, Up) > SteepestGround) &&
         !robot.CastAtScenery({hub, up}, above);
}

void LiftOut(const DrivenRobot& robot) {
  constexpr float Lift = 2;
  const Pose pose = robot.body.Exact();
  PutAt(robot, {pose.position + Up * Lift, pose.rotation});  // its own up may point into the ground
  robot.body.SetSpin({});
}

void LiftOutSunkWheels(const DrivenRobot& robot) {
  constexpr int StepsUntilLift = 4;
  SimpleCarController& car = robot.car;
  const auto isBuried = [&](int index) { return IsBuried(robot, *car.wheels[index]); };
  if (!isBuried(0)) {
    car.framesStuck = 0;
  } else if ((isBuried(1) || isBuried(2) || isBuried(3)) && ++car.framesStuck >= StepsUntilLift) {
    Log::Info("WHEELS CLIPPING THROUGH OBJECT!");
    car.framesStuck = 0;
    LiftOut(robot);
  }
}

// After a fall from a high cliff the ground may close over the soles, and then no longer pushes them out.
void LiftOutSunkLegs(const DrivenRobot& robot) {
  constexpr float Deep = 0.7f;
  const Pose pose = robot.body.Exact();
  const float height = robot.LocalCentre().y;
  const std::optional<Hit> ground = robot.CastAtScenery({pose.position + Up * height, -Up}, height);
  if (ground && (height - ground->distance) * ground->normal.y > Deep)
    PutAt(robot, {ground->point, pose.rotation});
}

// What has got into the hull, which it then holds both ways. What gives way does so at its touch.
const Collider* FindImpaler(const DrivenRobot& robot) {
  constexpr float Within = 0.42f;
  const VehicleBodyReferences* references = robot.player.vehicleBodyReferences;
  const BoxCollider* hull = references ? references->worldCollider : nullptr;
  if (!hull || !hull->IsEnabled()) return nullptr;
  const Pose pose = robot.body.Exact();
  const Vector3 middle = pose * hull->Object().local.position;
  for (const Vector3 side : {Forward, -Forward, Right, -Right}) {
    const Vector3 out = pose.rotation * Scale(side, hull->size) * Within;
    const std::optional<Hit> hit = robot.CastAtScenery({middle + out, -out}, 2 * Length(out));
    if (hit && !hit->collider->Object().FindAbove<DestructibleObject>()) return hit->collider;
  }
  return nullptr;
}

bool IsGround(const Collider& collider) {
  const auto* formed = dynamic_cast<const ShapeCollider*>(&collider);
  return formed && formed->shape && formed->shape->IsGround();
}

// A thin rib of a cliff can pass between the axles and up through the hull. It is left towards the stick,
// since straight up the robot would fall onto it again.
void HeaveOffRib(const DrivenRobot& robot) {
  constexpr float AfterSeconds = 1.5f, Speed = 8;  // mostly it works itself free sooner
  SimpleCarController& car = robot.car;
  const bool struggles = Length(car.RawInput()) > 0 && car.isImpaled;
  car.secondsImpaled = struggles ? car.secondsImpaled + robot.seconds : 0;
  if (car.secondsImpaled < AfterSeconds) return;
  car.secondsImpaled = 0;
  car.poseHistory.clear();  // or it would be pulled back, for having gone through the rib
  LiftOut(robot);
  robot.body.SetVelocity(robot.StickDirection() * Speed);
}
}  // namespace

void GuardAgainstTunnelling(const DrivenRobot& robot) {
  std::vector<Pose>& history = robot.car.poseHistory;
  const Player& player = robot.player;
  const bool isGuarded =
      player.IsAlive() && !player.isCustomizationPlayer && robot.Since(player.timeLastRespawned) > 1;
  const Collider* impaler = isGuarded && player.isMine ? FindImpaler(robot) : nullptr;
  // A post, or the thin end of a wall. What was in the hull from the start is left to the physics, and so is
  // a robot that hardly moves: pulled back in each step, it would never get off what it has come to rest on.
  constexpr float LeastImpact = 1.5f;
  const bool hasRunOntoPost = impaler && !IsGround(*impaler) && !robot.car.isImpaled &&
                              Length(robot.car.velocityLastUpdate) > LeastImpact;
  if (history.empty() || !isGuarded || WasPlaced(robot))
    history.clear();
  else if (hasRunOntoPost || WentThroughScenery(robot))
    PullBack(robot);
  else if (player.isMine && robot.car.WheelsExist())
    LiftOutSunkWheels(robot);
  else if (robot.part.legs)
    LiftOutSunkLegs(robot);
  robot.car.isImpaled = (hasRunOntoPost ? FindImpaler(robot) : impaler) != nullptr;
  if (isGuarded && player.isMine) HeaveOffRib(robot);
  if (history.size() >= RememberedPoses) history.erase(history.begin());
  history.push_back(robot.body.Exact());
}
