/*
 * Works out where a robot is set down and which way it looks. The given point is first dropped
 * onto the ground below it, then raised for aircraft if there is room, and only from that final
 * place is the heading chosen, turned aside if the way ahead is blocked.
 */
#include "player/spawning/spawn_pose.h"

#include "base/easing.h"
#include "camera/camera_manager.h"
#include "physics/cast.h"
#include "physics/paths.h"
#include "picture/ground.h"
#include "robot/player.h"
#include "room/players.h"

namespace {
constexpr float GroundSearchDepth = 20, Drop = 1, MoreDropOnSlopes = 2;
constexpr float RoomForWings = 100, RoomForRotor = 20, ShareOfRoom = 0.9f;

std::optional<Hit> CastAtMap(const Ray& ray, float length) {
  return CastRay(ray, length, {.layers = CameraManager::GeometryRaycastMask()});
}

bool IsClearAbove(Vector3 place, float height) {
  return !CastAtMap({place, Up}, height);
}

Vector3 AboveGround(const Player& player, Vector3 point) {
  // With no ground within 20 units below, the point is used as it is.
  const std::optional<Hit> ground = CastAtMap({point, -Up}, GroundSearchDepth);
  if (!ground) return point;
  const float wheelsBelow = -player.Object().ToLocal(player.BaseOfWheelPosition()).y;
  // Level ground adds a drop of 1. A slope whose normal has a y of 0.8 adds 1 + 2 * 0.2 = 1.4.
  return ground->point + Up * (wheelsBelow + Drop + MoreDropOnSlopes * (1 - Clamp01(ground->normal.y)));
}

Rotation FacingEnemies(const Player& player, Vector3 place) {
  Vector3 toThem;
  for (const Player* other : Players::All())
    if (other->IsAlive() && !player.SameTeamAs(*other)) toThem += other->WhereItIsOrWillBe() - place;
  // The first to come in would otherwise look north, which in a northern base is the edge of the map.
  if (toThem == Vector3{} && Ground::Current()) toThem = -place;
  // Height is taken out, so that the robot isn't pitched towards enemies above or below it.
  toThem = OnPlane(toThem, Up);
  return Along(OpenWay(place, toThem).value_or(toThem));
}
}  // namespace

std::optional<Vector3> OpenWay(Vector3 place, Vector3 wanted) {
  constexpr float Free = 40, Step = 10;
  const Vector3 ahead = Unit(wanted) * Free;
  // Tries the wanted way first, then 10 degrees to either side, then 20, so the open way nearest
  // to the wanted one wins.
  for (float turn = 0; turn <= 180; turn += Step)
    for (const float side : {turn, -turn})
      if (const Vector3 way = About(Up, side) * ahead; Paths::IsStraight(place, place + way)) return way;
  return std::nullopt;
}

Pose SpawnPose(const Player& player, Vector3 spawnPosition) {
  Vector3 place = AboveGround(player, spawnPosition);
  const float room = player.HasWings() ? RoomForWings : player.HasRotor() ? RoomForRotor : 0;
  // Wings start 90 higher and rotors 18, a tenth short of the room checked. Under a roof they stay
  // near the ground.
  if (room > 0 && IsClearAbove(place, room)) place.y += room * ShareOfRoom;
  return {place, FacingEnemies(player, place)};
}
