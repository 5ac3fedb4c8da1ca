// Where the master lets a robot come in: out of its enemies' sight, and neither near them nor far from them.
#include "base/log.h"
#include "base/random.h"
#include "core/session.h"
#include "environment/map_scene.h"
#include "match/match_manager.h"
#include "match/modes/match_mode.h"
#include "physics/cast.h"
#include "physics/paths.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/gamemodes.h"

namespace {
using SpawnGroup = MatchPlaces::SpawnGroup;
constexpr Vector3 AbovePoint{0, 4, 0};
constexpr float LeastGap = 7;  // between two that come in

Vector3 Level(Vector2 way) {
  return {way.x, 0, way.y};
}

std::string InLog(Vector3 place) {
  return Text("(", Fixed(place.x, 1), ", ", Fixed(place.y, 1), ", ", Fixed(place.z, 1), ")");
}

SpawnGroup Joined(const std::vector<SpawnGroup>& groups) {
  SpawnGroup all;
  for (const SpawnGroup& group : groups) all.insert(all.end(), group.begin(), group.end());
  return all;
}

float WeightNear(Vector3 base, Vector3 robot) {
  constexpr float Reach = 150, HeightCounts = 0.3f;
  return std::max(0.f, Reach - Length(Scale(robot - base, {1, HeightCounts, 1})));
}

// A side stands nearer to the other's base than to its own.
bool HaveSidesCrossed(const MatchPlaces& places) {
  if (places.teamCenters[HumanTeam].empty() || places.teamCenters[AlienTeam].empty()) return false;
  std::array<float, 2> homeward{};
  for (const Player* robot : Players::All())
    if (robot->IsAlive() && robot->team != NoTeam)
      homeward[robot->team] += WeightNear(places.teamCenters[robot->team][0], robot->WhereItIsOrWillBe()) -
                               WeightNear(places.teamCenters[1 - robot->team][0], robot->WhereItIsOrWillBe());
  return homeward[HumanTeam] < 0 || homeward[AlienTeam] < 0;
}

SpawnGroup Candidates(const MatchManager& match, int team, int pointID) {
  const GamemodeRules& rules = Gamemodes::CurrentGamemode();
  if (rules.spawnType == SpawnType::FFASpawn || Session::Current().inTutorial ||
      !MatchMode::Current().SpawnsAtBases(static_cast<int>(Players::All().size())))
    return match.ffaSpawns;
  if (rules.canCapturePoints && pointID >= 0)
    if (const SpawnGroup* atPoint = match.SpawnsAtConquestPoint(pointID, team)) return *atPoint;

  const std::vector<SpawnGroup>& bases = match.teamSpawns[team];
  const size_t base = pointID < 0 ? -(pointID + 1) : 0;
  SpawnGroup places = rules.canCapturePoints && base < bases.size() ? bases[base] : Joined(bases);
  const bool isStart = MatchManager::MatchStartingSoon() || !MatchManager::MatchInProgress();
  if (rules.firstSpawnTogether && isStart && !places.empty()) places.resize(1);
  return places;
}

// Least at the distance that is best for a fight to begin. In the air nothing hides one from the other, so
// that it begins from afar, however few they are.
float DistanceWeight(float distance, bool isInAir) {
  constexpr float TooNear = 65, AtNothing = 450, AtTooNear = 180, FullRoom = 16;
  const float fullness = isInAir ? 1 : std::min(static_cast<float>(Players::All().size()) / FullRoom, 1.f);
  const float best = Session::Current().inTutorial ? 60 : 80 + 220 * fullness;
  if (distance <= TooNear) return AtNothing - (AtNothing - AtTooNear) * distance / TooNear;
  return distance <= best ? AtTooNear * (best - distance) / (best - TooNear) : (distance - best) / 2;
}

// How many enemies see the place, and then how badly it lies; the lower the better.
std::pair<int, float> Danger(const Player& player, Vector3 place) {
  constexpr float EyeHeight = 1.5f, OutOfTheFight = 10, Beside = 15;
  constexpr int WorseThanSeen = 100;  // or in a full room, one beside an enemy beats those far from the rest
  std::pair<int, float> danger;
  for (const Player* enemy : Players::All()) {
    if (!enemy->IsAlive() || player.SameTeamAs(*enemy)) continue;
    const Vector3 gun =
        enemy->hasMovedToSpawnPoint ? enemy->AverageTurretPosition() : enemy->lastRespawnPosition;
    const bool isAloft = enemy->IsAircraft() && enemy->helicopterDistanceAboveGround >= OutOfTheFight;
    danger.first += !isAloft && IsWayClear(gun + Up * EyeHeight, place + AbovePoint);
    if (Length(OnPlane(gun - place, Up)) < Beside) danger.first += WorseThanSeen;
    // Who comes in for the first time has yet to get the parts that make it fly.
    const bool isInAir =
        Gamemodes::CurrentGamemode().everybodyFlies || (player.IsAircraft() && enemy->IsAircraft());
    danger.second += DistanceWeight(Distance(gun, place), isInAir);
  }
  return danger;
}

// Robots come in facing the field, so one that stands in file with another fills the front one's camera.
bool IsInFileWithOther(const Player& player, Vector3 place) {
  constexpr float CameraReach = 14, HalfWidth = 6;
  const Vector3 ahead = Unit(OnPlane(-place, Up));
  return std::ranges::any_of(Players::All(), [&](const Player* other) {
    const Vector3 way = OnPlane(other->WhereItIsOrWillBe() - place, Up);
    return other != &player && other->IsAlive() && std::fabs(Dot(way, ahead)) < CameraReach &&
           Length(OnPlane(way, ahead)) < HalfWidth;
  });
}

// There, or beside it; nowhere if it is full.
std::optional<Vector3> AwayFromOthers(const Player& player, Vector3 place) {
  constexpr float Room = 10, WiderEachTry = 0.4f;  // a whole side may come in at one place
  constexpr int Tries = 40, ChoosyTries = 30;
  // At any height, since what flies comes in far above its place.
  const auto neighbour = [&](Vector3 where, float within) -> const Player* {
    for (const Player* other : Players::All())
      if (other != &player && other->IsAlive() &&
          Length(OnPlane(other->WhereItIsOrWillBe() - where, Up)) < within)
        return other;
    return nullptr;
  };
  const Player* const near = neighbour(place, Room);
  if (near && player.isMine)
    Log::Info("other player ", near->profileName, " close to spawn ", InLog(near->WhereItIsOrWillBe()));
  if (!near && !IsInFileWithOther(player, place)) return place;
  const bool isOnPaths = Paths::Nearest(place, 2).has_value();
  for (int i = 0; i < Tries; i++) {
    const Vector3 beside = place + Unit(Level(Chance().InCircle())) * (Room + WiderEachTry * i);
    if (i < ChoosyTries && IsInFileWithOther(player, beside)) continue;
    const bool leavesPaths = isOnPaths && !Paths::IsStraight(place, beside);
    if (!leavesPaths && !neighbour(beside, LeastGap) && IsWayClear(place + AbovePoint, beside + AbovePoint))
      return beside;
  }
  return std::nullopt;
}

Vector3 SafestWithRoom(const Player& player, const SpawnGroup& places) {
  std::vector<std::pair<std::pair<int, float>, Vector3>> ranked;
  for (const Pose& place : places) ranked.emplace_back(Danger(player, place.position), place.position);
  std::ranges::stable_sort(ranked, {}, [](const auto& one) { return one.first; });
  for (const auto& [danger, place] : ranked)
    if (const std::optional<Vector3> free = AwayFromOthers(player, place)) return *free;
  return ranked.front().second;
}

// With room for everybody, so that nobody meets an enemy before finding a gun. Where a full map has no such
// place left, it is the one among many that is farthest from all others.
std::optional<Vector3> AnywhereWithinBorder(const Player& player) {
  constexpr int Tries = 50;
  constexpr float ShareOfBorder = 0.8f, ShareForEach = 0.12f;
  const MapScene* map = MapScene::Current();
  if (!map || !map->Places().border) return std::nullopt;
  const float enough = map->Places().border->start * ShareForEach;
  const auto roomAt = [&](Vector3 place) {
    float room = enough;
    for (const Player* other : Players::All())
      if (other != &player && other->IsAlive())
        room = std::min(room, Distance(other->WhereItIsOrWillBe(), place));
    return room;
  };
  std::optional<Vector3> emptiest;
  float mostRoom = 0;
  for (int i = 0; i < Tries && mostRoom < enough; i++) {
    const std::optional<Vector3> place = map->DropPlace(ShareOfBorder);
    const float room = place ? roomAt(*place) : 0;
    if (room <= mostRoom) continue;
    emptiest = place;
    mostRoom = room;
  }
  if (emptiest) Log::Info("FOUND RANDOM POS ", InLog(*emptiest));
  return emptiest;
}

}  // namespace

Vector3 MatchManager::GetSpawnPointForPlayer(const Player& player, bool checkForSpawnFlip, int pointID) {
  const GamemodeRules& rules = Gamemodes::CurrentGamemode();
  if (const std::optional<Vector3> own = MatchMode::Current().SpawnPlace(player)) return *own;
  if (rules.uniqueFFASpawnPerPlayer)
    if (const std::optional<Vector3> anywhere = AnywhereWithinBorder(player)) return *anywhere + AbovePoint;

  if (checkForSpawnFlip) spawnsFlipped = HaveSidesCrossed(*this);
  if (!rules.teamSpawnsCanFlip || MatchStartingSoon()) spawnsFlipped = false;
  SpawnGroup places = Candidates(*this, spawnsFlipped ? 1 - player.team : player.team, pointID);
  if (places.empty()) {
    Log::WarnOnce("the map ", ThisScene, " lacks spawn points for this mode");
    places = Joined({ffaSpawns, Joined(teamSpawns[HumanTeam]), Joined(teamSpawns[AlienTeam])});
    if (places.empty()) places = {Origin};
  }
  return SafestWithRoom(player, places) + Level(Chance().InCircle()) + AbovePoint;
}
