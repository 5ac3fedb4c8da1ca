#include "match/zones.h"

#include "base/clock.h"
#include "base/easing.h"
#include "environment/map_scene.h"
#include "input/pilot.h"
#include "match/modes/match_mode.h"
#include "match/place_looks.h"
#include "network/rooms/room.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "physics/rigid_body.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/gamemodes.h"

COMPONENT(Zones);

namespace {
constexpr float Far = 10000;

Box Column(const MapPlaces::Area& area, float top = Far) {
  const Vector3 middle = area.middle;
  return {{middle.x - area.size.x / 2, -Far, middle.z - area.size.y / 2},
          {middle.x + area.size.x / 2, top, middle.z + area.size.y / 2}};
}

// A base is only closed to the others where its side comes in there, and keeps it.
bool Holds(const MapPlaces::Closed& zone, const GamemodeRules& rules) {
  const bool hasBases = rules.teamType == TeamType::TwoTeams && !rules.teamSpawnsCanFlip &&
                        MatchMode::Current().SpawnsAtBases(MostPlacesInRoom);
  return (zone.team == MapPlaces::Everybody || hasBases) &&
         std::ranges::count(zone.exceptModes, NameOf(rules.gamemode)) == 0;
}

void AddBeyond(const Box& field, std::vector<OutOfBounds>& zones) {
  // Nobody finds the way back from below the world.
  zones.push_back({.bounds = {{-Far, -Far, -Far}, {Far, field.low.y, Far}}, .AutoKillPlayer = true});
  for (const auto axis : {&Vector3::x, &Vector3::z}) {
    Box below = Box::Around({}, Vector3{Far, Far, Far} * 2), above = below;
    below.high.*axis = field.low.*axis;
    above.low.*axis = field.high.*axis;
    zones.push_back({.bounds = below, .pushPlayerToCenter = true});
    zones.push_back({.bounds = above, .pushPlayerToCenter = true});
  }
  zones.push_back({.bounds = {{-Far, field.high.y, -Far}, {Far, Far, Far}}});
}

// Until then it may still stand where it died.
bool HasArrived(const Player& robot) {
  constexpr float Settling = 0.5f;
  return robot.IsOnMap() && !robot.InSpawnBox() && Clock::Since(robot.timeLastRespawned) > Settling;
}

// Up a slope that lies between, rather than into it.
void PushToCentre(RigidBody& body, float secondsOutside) {
  constexpr float Braking = 7, Feeler = 4;
  const Vector3 velocity = body.Velocity(), place = body.Exact().position;
  body.SetVelocity(
      Damp(velocity, Up * std::max(velocity.y, 0.f), Braking * secondsOutside, Clock::StepTime()));
  const float way = 4 * secondsOutside * secondsOutside * Clock::StepTime();
  const Vector3 inwards = Unit(OnPlane(-place, Up)), eye = place + Up;
  body.MoveTo(place + (IsWayClear(eye, eye + inwards * (Feeler + way)) ? inwards : Up) * way);
}

// Whoever is let go above a cliff at the edge of the field falls out again, and again. Who has only jumped
// lands on the ground below, from any height; and up a mountain there is nothing to be set down on.
bool IsAtBrink(const Player& robot, float lastFooting) {
  constexpr float Outwards = 3, Steepest = 40, HighestCliff = 16;
  if (robot.centerPosition.y > lastFooting + HighestCliff) return false;
  const Vector3 place = robot.centerPosition, beyond = place + Unit(OnPlane(place, Up)) * Outwards;
  const auto falls = [&robot](Vector3 from) {
    const std::optional<Hit> ground = CastRay({from, -Up}, Far, {.skippedBody = robot.rigidbody});
    return !ground || Angle(ground->normal, Up) > Steepest;
  };
  return falls(place) || (IsWayClear(place, beyond) && falls(beyond));
}
}  // namespace

bool OutOfBounds::IsOutOfBounds(const Player& player) const {
  return player.IsAlive() && (allowedTeam == NoTeam || player.team != allowedTeam) &&
         bounds.Holds(player.centerPosition);
}

void Zones::Created() {
  Instance = this;
}

void Zones::LayOut() {
  const MapScene* map = MapScene::Current();
  const GamemodeRules& rules = Gamemodes::CurrentGamemode();
  if (!map) return;
  AddBeyond(map->Limits(), outOfBoundsList);
  ShowEdgeOf(map->Limits(), NoTeam, Object());
  for (const MapPlaces::Closed& zone : map->Places().closed)
    if (Holds(zone, rules)) {
      outOfBoundsList.push_back({.bounds = Column(zone.area),
                                 .allowedTeam = zone.team,
                                 .pushPlayerToCenter = zone.pushes,
                                 .AutoKillPlayer = zone.kills});
      ShowEdgeOf(Column(zone.area), zone.team, Object());
    }
  for (const MapPlaces::Deadly& zone : map->Places().deadly) deadly.push_back(Column(zone.area, zone.top));
}

float Zones::SecondsToReturn() const {
  constexpr float Usual = 5, WithWings = 15;
  const bool hasWings = Player::LocalPlayer && Player::LocalPlayer->HasWings();
  return std::max((hasWings ? WithWings : Usual) - outOfBoundsTime, 0.f);
}

void Zones::PhysicsStep() {
  for (Player* robot : Players::All())
    if (robot->IsSimulatedHere() && HasArrived(*robot)) KillInDeadlyZone(*robot);
  if (Player::LocalPlayer) KeepInBounds(*Player::LocalPlayer);
}

void Zones::KeepInBounds(Player& robot) {
  const auto zone =
      std::ranges::find_if(outOfBoundsList, [&](const OutOfBounds& one) { return one.IsOutOfBounds(robot); });
  outOfBounds = HasArrived(robot) && zone != outOfBoundsList.end();
  isPushed = !robot.flying && (outOfBounds ? zone->pushPlayerToCenter
                                           : isPushed && HasArrived(robot) && SecondsToReturn() > 0 &&
                                                 IsAtBrink(robot, lastFooting));
  if (!outOfBounds && !isPushed) {
    if (robot.hasGroundThisFrame) lastFooting = robot.centerPosition.y;
    outOfBoundsTime = 0;
    outOfBoundsKilled = false;
    return;
  }
  outOfBoundsTime += Clock::StepTime();
  if (isPushed) PushToCentre(*robot.rigidbody, outOfBoundsTime);
  if (!outOfBounds) return;
  const bool isDue = zone->AutoKillPlayer || SecondsToReturn() == 0;
  if (isDue && !std::exchange(outOfBoundsKilled, true)) Pilot::Current().BringBack();
}

// Whoever drove it there gets the kill.
void Zones::KillInDeadlyZone(Player& robot) const {
  constexpr float Lethal = 99999;
  const Vector3 foot = robot.BaseOfWheelPosition();
  if (std::ranges::any_of(deadly, [&](const Box& zone) { return zone.Holds(foot); }))
    robot.GotHit(robot.lastDamager ? *robot.lastDamager : robot,
                 {.worldHitPoint = foot, .explosiveOrHitDamage = Lethal, .damageAroundPart = true});
}
