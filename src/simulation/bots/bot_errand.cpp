#include "bots/bot_errand.h"

#include "base/random.h"
#include "bots/bot_lookout.h"
#include "bots/offline_player.h"
#include "camera_input/camera_manager.h"
#include "core/session.h"
#include "match/bot_spawn_point.h"
#include "match/conquest_point.h"
#include "match/map_border.h"
#include "match/match_manager.h"
#include "match/zones.h"
#include "matchmaking/network_manager.h"
#include "physics/cast.h"
#include "physics/paths.h"
#include "player/player.h"
#include "tuning/gamemodes.h"

namespace {
std::optional<Vector3> GuardPost(const Player& robot) {
  const BotSpawnPoint* home = BotSpawnPoint::Of(robot.playerID);
  return home && home->guardArea ? std::optional(home->target) : std::nullopt;
}

int MatesBoundFor(const Player& robot, Vector3 place) {
  return static_cast<int>(std::ranges::count_if(NetworkManager::Players(), [&](const Player* mate) {
    if (mate == &robot || !mate->IsAlive() || !robot.SameTeamAs(*mate)) return false;
    const OfflinePlayer* brain = mate->Object().Find<OfflinePlayer>();
    return brain && brain->errand.target == place;
  }));
}

// The nearest, but each bot has its lasting whims and shuns a crowd, so that a side spreads over the map.
std::optional<Vector3> PointToTake(const Player& robot) {
  constexpr float MetresPerMate = 60;
  std::optional<Vector3> best;
  float least = INFINITY;
  for (const ConquestPoint* point : MatchManager::Instance->conquestPoints) {
    if (point->OwnerTeam == robot.team || point->IsSettled()) continue;
    const Vector3 place = point->offlinePlayerTarget;
    const float whim = 0.7f + 0.6f * std::fmod(robot.playerID * 0.618f + point->pointID * 0.37f, 1.f);
    const float cost =
        Distance(robot.centerPosition, place) * whim + MetresPerMate * MatesBoundFor(robot, place);
    if (cost >= least) continue;
    least = cost;
    best = place;
  }
  return best;
}

bool HasView(Vector3 spot) {
  constexpr Vector3 Raised{0, 5, 0};
  const auto shows = [&](Vector3 place) { return CameraManager::IsSightFree(spot + Raised, place + Raised); };
  const MatchManager& match = *MatchManager::Instance;
  return std::ranges::any_of(match.conquestPoints,
                             [&](const ConquestPoint* point) { return shows(point->Object().Position()); }) ||
         std::ranges::any_of(match.teamCenters,
                             [&](const auto& centres) { return !centres.empty() && shows(centres.front()); });
}

// Between the bases, or round the robot on a map without two of them.
Box CampingArea(const Player& robot) {
  constexpr Vector3 Surroundings{120, 0, 120};
  Box area;
  for (const std::vector<Vector3>& centres : MatchManager::Instance->teamCenters) {
    if (centres.empty()) return Box::Around(robot.centerPosition, Surroundings);
    area.Grow(centres.front());
  }
  return area;
}

std::optional<Vector3> GetNewCampingSpot(const Player& robot) {
  constexpr int Attempts = 5;
  constexpr float Above = 50, Depth = 150;
  const Box area = CampingArea(robot);
  for (int attempt = 0; attempt < Attempts; attempt++) {
    const Vector3 sky{Chance().Real(area.low.x, area.high.x), area.high.y + Above,
                      Chance().Real(area.low.z, area.high.z)};
    const std::optional<Hit> ground = CastRay({sky, -Up}, Depth, {CameraManager::GeometryRaycastMask()});
    if (ground && !IsForbiddenTo(robot, ground->point) && HasView(ground->point) &&
        Paths::Find(robot.lastRespawnPosition, ground->point).arrives)
      return ground->point;
  }
  return std::nullopt;
}

// Mostly a near one, though not always the same for all.
const Player* DrawPrey(const Player& robot) {
  const Player* prey = nullptr;
  float least = INFINITY;
  for (const Player* other : NetworkManager::Players()) {
    if (!IsLivingEnemy(robot, *other) || IsForbiddenTo(robot, other->centerPosition)) continue;
    const float cost = Distance(robot.centerPosition, other->centerPosition) * Chance().Real(1, 2);
    if (cost >= least) continue;
    least = cost;
    prey = other;
  }
  return prey;
}
}  // namespace

bool IsForbiddenTo(const Player& robot, Vector3 place) {
  return Zones::Instance &&
         std::ranges::any_of(Zones::Instance->outOfBoundsList, [&](const OutOfBounds& zone) {
           return (zone.allowedTeam == NoTeam || zone.allowedTeam != robot.team) && zone.bounds.Holds(place);
         });
}

void BotErrand::Set(Kind newKind, Vector3 place) {
  kind = newKind;
  target = place;
}

void BotErrand::Choose(const Player& robot, const PlayerAttributes& attributes, const Player* enemy) {
  if (const auto place = WayOut(robot)) return Set(Kind::Escape, *place);
  const Player* learner = Session::Current().inTutorial ? Player::LocalPlayer.Get() : nullptr;
  if (learner && IsLivingEnemy(robot, *learner)) return Set(Kind::Chase, learner->centerPosition);

  const std::optional<Vector3> post = GuardPost(robot);
  if (const auto spot = attributes.camper && !post ? CampingSpot(robot) : std::nullopt)
    return Set(Kind::Post, *spot);
  const bool canChase = enemy && !IsForbiddenTo(robot, enemy->centerPosition);
  if (const auto point = !canChase || attributes.goesToObjective ? PointToTake(robot) : std::nullopt)
    return Set(Kind::Objective, *point);
  if (canChase) return Set(Kind::Chase, enemy->centerPosition);
  post ? Set(Kind::Post, *post) : Set(Kind::Hunt, HuntingGround(robot));
}

// It keeps going for a while, or it would turn round right on the line.
std::optional<Vector3> BotErrand::WayOut(const Player& robot) {
  constexpr float Margin = 3;
  const MapBorder* border = MapBorder::Instance;
  if ((border && !border->InsideBorder(robot.centerPosition)) || IsForbiddenTo(robot, robot.centerPosition))
    escape.Start(Margin);
  if (!escape.IsRunning()) return std::nullopt;
  return border ? border->Object().Position() : robot.lastRespawnPosition;
}

std::optional<Vector3> BotErrand::CampingSpot(const Player& robot) {
  constexpr float Stay = 60, Retry = 35;
  if (camping.IsRunning()) return campingSpot;
  campingSpot = GetNewCampingSpot(robot);
  camping.Start(campingSpot ? Stay : Retry);
  return campingSpot;
}

// Where an enemy was. A place that changed with every thought would have the bot turn back and forth.
Vector3 BotErrand::HuntingGround(const Player& robot) {
  constexpr float Patience = 8, Arrived = 15;
  if (kind == Kind::Hunt && hunt.IsRunning() &&
      Length(OnPlane(huntingGround - robot.centerPosition, Up)) > Arrived)
    return huntingGround;
  hunt.Start(Patience);
  if (const Player* prey = DrawPrey(robot)) return huntingGround = prey->centerPosition;
  const MatchPlaces::SpawnGroup& places = MatchManager::Instance->ffaSpawns;
  return huntingGround = places.empty() ? robot.lastRespawnPosition
                                        : places[Chance().Whole(0, static_cast<int>(places.size()))].position;
}
