/*
 * Decides where a bot goes and at which point it respawns. Choose walks down a ladder from the
 * most pressing reason to the least, and the first rung that applies sets kind, target and radius
 * together. The timers and the stored spots outlive a call, which keeps a bot from changing its
 * mind each time it is asked. Bots also read each other's errands through LeadsTo, so that mates
 * spread over the points.
 */
#include "bots/bot_errand.h"

#include "base/log.h"
#include "base/random.h"
#include "bots/bot_lookout.h"
#include "bots/offline_player.h"
#include "camera/camera_manager.h"
#include "core/session.h"
#include "match/match_manager.h"
#include "match/modes/match_mode.h"
#include "match/modes/royale/map_border.h"
#include "match/points/conquest_point.h"
#include "match/zones.h"
#include "physics/cast.h"
#include "physics/paths.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/gamemodes.h"

namespace {
// Counts only mates who are nearer than the robot, so the first in line isn't put off by those
// behind it. A mate without an OfflinePlayer has no errand to read and doesn't count.
int MatesAheadFor(const Player& robot, Vector3 place) {
  return static_cast<int>(std::ranges::count_if(Players::All(), [&](const Player* mate) {
    if (mate == &robot || !mate->IsAlive() || !robot.SameTeamAs(*mate)) return false;
    const OfflinePlayer* brain = mate->Object().Find<OfflinePlayer>();
    return brain && brain->errand.LeadsTo(place) &&
           Distance(mate->centerPosition, place) < Distance(robot.centerPosition, place);
  }));
}

// An enemy inside a zone that is closed to this robot is left out, since the robot could not
// follow it there.
bool MayGoAfter(const Player& robot, const Player& other) {
  return IsLivingEnemy(robot, other) && !IsForbiddenTo(robot, other.centerPosition);
}

// Gives NoLimit when there is no such enemy, which the callers' comparisons then read as far away.
float DistanceToEnemy(const Player& robot, Vector3 place) {
  float least = NoLimit;
  for (const Player* other : Players::All())
    if (MayGoAfter(robot, *other)) least = std::min(least, Distance(place, other->centerPosition));
  return least;
}

bool IsToLastRobot() {
  return Gamemodes::CurrentGamemode().winType == WinType::PlayersEliminated;
}

// In an elimination a point is good for nothing but bringing back the fallen.
bool HasFallenMate(const Player& robot) {
  return std::ranges::any_of(
      Players::All(), [&](const Player* other) { return !other->IsAlive() && robot.SameTeamAs(*other); });
}

// Picks at random among them, whether seen or not, and gives null when there are none.
const Player* AnyEnemy(const Player& robot) {
  std::vector<const Player*> enemies;
  for (const Player* other : Players::All())
    if (MayGoAfter(robot, *other)) enemies.push_back(other);
  return enemies.empty() ? nullptr : OneOf(enemies);
}

// From some places the way to the middle leads out and round, where the border would be first.
bool IsSafeFromBorder(Vector3 place) {
  // The whole way to the border's middle has to be in play, corner by corner, and not just the
  // place itself. Without a border any place will do.
  const auto isInPlay = [](Vector3 one) { return MatchMode::Current().IsInPlay(one); };
  const MapBorder* border = MapBorder::Instance;
  return !border || (isInPlay(place) &&
                     std::ranges::all_of(Paths::Find(place, border->Object().Position()).corners, isInPlay));
}

std::optional<Vector3> PlaceNearby(const Player& robot) {
  constexpr int Tries = 8;
  constexpr float Stroll = 70, OffPaths = 10;
  // A try fails if no path runs near the point, if the way there doesn't arrive, or if the border
  // threatens it. After the last one the caller gets nothing and may ask again later.
  for (int i = 0; i < Tries; i++) {
    const Vector2 way = Chance().InCircle() * Stroll;
    const auto place = Paths::Nearest(robot.centerPosition + Vector3{way.x, 0, way.y}, OffPaths);
    if (place && Paths::Find(robot.centerPosition, *place).arrives && IsSafeFromBorder(*place)) return place;
  }
  return std::nullopt;
}

// Where somebody was, since it knows no more than that of those that it doesn't see.
Vector3 PlaceToLook(const Player& robot) {
  if (const Player* enemy = AnyEnemy(robot)) return enemy->centerPosition;
  const MatchPlaces::SpawnGroup& places = MatchManager::Instance->ffaSpawns;
  return places.empty() ? robot.lastRespawnPosition : OneOf(places).position;
}

// The nearest that is to be taken or to be saved. Each bot has its lasting whims, so that a side spreads over
// the map: one is enough for a point that nobody defends, and a fight is worth company. Who has set out turns
// round only for a clearly better one, or those who start together would keep changing places.
const ConquestPoint* PointToTake(const Player& robot, const BotErrand& present) {
  constexpr float Threatened = 45, Contested = 110, MetresPerIdleMate = 220, MetresPerFightingMate = 25,
                  UnderWay = 0.6f;
  const ConquestPoint* best = nullptr;
  float least = NoLimit;
  for (const ConquestPoint* point : MatchManager::Instance->conquestPoints) {
    const Vector3 place = point->offlinePlayerTarget;
    const float toEnemy = DistanceToEnemy(robot, place), way = Distance(robot.centerPosition, place);
    // A point of its own side matters only while an enemy is within 45 of it.
    if (point->IsSettled() || (point->OwnerTeam == robot.team && toEnemy > Threatened)) continue;
    // Between 0.8 and 1.2, and fixed by the two IDs alone, so it is the same at each call. Player
    // 3 and point 2 give 1.854 + 0.74 = 2.594, of which 0.594 remains, hence about 1.04.
    const float whim = 0.8f + 0.4f * std::fmod(robot.playerID * 0.618f + point->pointID * 0.37f, 1.f);
    const float perMate = toEnemy < Contested ? MetresPerFightingMate : MetresPerIdleMate;
    // For a point 100 away with a whim of 1 and one mate ahead, the cost is 320 if no enemy is
    // near and 125 if one is. If the bot is already on its way there, 320 shrinks to 192, which
    // another point has to undercut.
    const float cost =
        (way * whim + perMate * MatesAheadFor(robot, place)) * (present.LeadsTo(place) ? UnderWay : 1);
    if (cost >= least) continue;
    least = cost;
    best = point;
  }
  return best;
}

// Bots that don't care for objectives take a point only with no enemy to chase and the point much
// nearer than any: one 50 away needs the nearest enemy beyond about 83.
const ConquestPoint* ObjectiveOf(const Player& robot, const PlayerAttributes& attributes, bool hasEnemy,
                                 const BotErrand& present) {
  constexpr float OnItsWay = 0.6f;
  if (IsToLastRobot() && !HasFallenMate(robot)) return nullptr;
  const ConquestPoint* point = PointToTake(robot, present);
  if (!point || attributes.goesToObjective) return point;
  const float way = Distance(robot.centerPosition, point->offlinePlayerTarget);
  return !hasEnemy && way < OnItsWay * DistanceToEnemy(robot, robot.centerPosition) ? point : nullptr;
}

// Both ends are raised by 5, so that low bumps don't spoil the view. One point or one base in view
// is enough.
bool HasView(Vector3 spot) {
  constexpr Vector3 Raised{0, 5, 0};
  const auto shows = [&](Vector3 place) { return IsWayClear(spot + Raised, place + Raised); };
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
    // The ray starts 50 above the higher base and is 150 long, so it finds ground down to 100
    // below that base. With the base at 20 it runs from 70 to -80.
    const Vector3 sky{Chance().Real(area.low.x, area.high.x), area.high.y + Above,
                      Chance().Real(area.low.z, area.high.z)};
    const std::optional<Hit> ground = CastRay({sky, -Up}, Depth, {CameraManager::GeometryRaycastMask()});
    // The path search comes last, so it runs only for spots that passed the other tests. It starts
    // at the respawn position, not where the robot happens to be.
    if (ground && !IsForbiddenTo(robot, ground->point) && HasView(ground->point) &&
        Paths::Find(robot.lastRespawnPosition, ground->point).arrives) {
      const auto [x, y, z] = ground->point;
      Log::Info("CAMPING SPOT FOR ", robot.profileName, " ", x, ", ", y, ", ", z);
      return ground->point;
    }
  }
  return std::nullopt;
}
}  // namespace

// A zone with NoTeam is closed to everybody. The separate test for it matters for a robot whose
// own team is NoTeam, which would otherwise count as allowed.
bool IsForbiddenTo(const Player& robot, Vector3 place) {
  return Zones::Instance &&
         std::ranges::any_of(Zones::Instance->outOfBoundsList, [&](const OutOfBounds& zone) {
           return (zone.allowedTeam == NoTeam || zone.allowedTeam != robot.team) && zone.bounds.Holds(place);
         });
}

int SpawnPointFor(const Player& robot) {
  constexpr float LongestWay = 1000, MostWhim = 1.5f;
  const float overrun = robot.IsAircraft() ? 150 : 35;  // nothing hides what comes in above the roofs
  const MatchManager& match = *MatchManager::Instance;
  int best = -1;
  float least = NoLimit;
  for (const ConquestPoint* point : match.conquestPoints) {
    const std::vector<Pose>* places = match.SpawnsAtConquestPoint(point->pointID, robot.team);
    if (!places) continue;
    // They may lie well behind it, and an enemy who has passed it is right among them.
    float toEnemy = DistanceToEnemy(robot, point->offlinePlayerTarget);
    // The nearest enemy to the point or to any of its spawns decides whether it is overrun.
    for (const Pose& place : *places) toEnemy = std::min(toEnemy, DistanceToEnemy(robot, place.position));
    if (toEnemy < overrun) continue;
    // The cap matters when no enemy is left: NoLimit times the whim would never be below least,
    // and no point would be chosen. The whim varies who goes where, as an enemy at 200 costs 200
    // to 300 and one at 280 may win.
    const float cost = std::min(toEnemy, LongestWay) * Chance().Real(1, MostWhim);
    if (cost >= least) continue;
    least = cost;
    best = point->pointID;
  }
  return best;
}

// Sets all three together, so that the radius of an earlier errand doesn't linger on a chase or a
// hunt.
void BotErrand::Set(Kind newKind, Vector3 place, float newRadius) {
  kind = newKind;
  target = place;
  radius = newRadius;
}

void BotErrand::Choose(const Player& robot, const PlayerAttributes& attributes, const Player* enemy) {
  constexpr float PostRadius = 16, ShareOfPoint = 0.65f;
  if (const auto place = WayOut(robot)) return Set(Kind::Escape, *place);
  const std::optional<BotGoal> goal = MatchMode::Current().GoalFor(robot);
  // False without a goal, so the goal may be read wherever this holds.
  const auto leadsOn = [&](GoalPriority least) { return goal && goal->priority >= least; };
  if (leadsOn(GoalPriority::Duty) || (leadsOn(GoalPriority::Objective) && attributes.goesToObjective))
    return Set(Kind::Objective, goal->place, goal->radius);
  // In the tutorial the bot goes for the learner whether or not it has an enemy in sight.
  const Player* learner = Session::Current().inTutorial ? Player::LocalPlayer.Get() : nullptr;
  if (learner && IsLivingEnemy(robot, *learner)) return Set(Kind::Chase, learner->centerPosition);
  if (const auto place = Refuge(robot)) return Set(Kind::Post, *place, PostRadius);

  // Who has a post lies in wait there.
  const bool isPosted = goal && goal->priority == GoalPriority::Idle;
  if (const auto spot = attributes.camper && !isPosted ? CampingSpot(robot, enemy) : std::nullopt)
    return Set(Kind::Post, *spot, PostRadius);
  // An enemy in a closed zone is no reason to chase, though it still keeps a camper from getting
  // bored.
  const bool canChase = enemy && !IsForbiddenTo(robot, enemy->centerPosition);
  // This errand is passed before Set overwrites it, since PointToTake favours the point that the
  // bot is already heading for. The radius is cut to 0.65, so a capture radius of 20 has the bot
  // stop within 13.
  if (const ConquestPoint* point = ObjectiveOf(robot, attributes, canChase, *this))
    return Set(Kind::Objective, point->offlinePlayerTarget, point->captureRadius * ShareOfPoint);
  if (canChase) return Set(Kind::Chase, enemy->centerPosition);
  if (goal) return Set(Kind::Post, goal->place, goal->radius);
  Hunt(robot);
}

// It keeps going for a while, or it would turn round right on the line.
std::optional<Vector3> BotErrand::WayOut(const Player& robot) {
  constexpr float Margin = 3;
  const MapBorder* border = MapBorder::Instance;
  // Each call in danger starts the three seconds anew, so they count from the last such call. The
  // refuge is dropped because the place chosen earlier may be out of play by now.
  if (!IsSafeFromBorder(robot.centerPosition) || IsForbiddenTo(robot, robot.centerPosition)) {
    escape.Start(Margin);
    refuge.reset();
  }
  if (!escape.IsRunning()) return std::nullopt;
  return border ? border->Object().Position() : robot.lastRespawnPosition;
}

// Who drives about meets one enemy after the other, and the border brings them soon enough.
std::optional<Vector3> BotErrand::Refuge(const Player& robot) {
  // With the border fully closed there is no refuge left to seek, and the later rungs take over.
  // Until then a place once found is kept until WayOut drops it.
  if (!MapBorder::Instance || MapBorder::Instance->ShareClosed() == 1) return std::nullopt;
  if (!refuge) refuge = PlaceNearby(robot);
  return refuge;
}

// A spot where nobody comes by is given up.
std::optional<Vector3> BotErrand::CampingSpot(const Player& robot, bool hasEnemy) {
  constexpr float Stay = 60, Retry = 35, Boredom = 6, There = 25;
  // One timer serves both cases: how long a spot is kept, and how long to wait after a search that
  // found none.
  if (!camping.IsRunning()) {
    campingSpot = GetNewCampingSpot(robot);
    camping.Start(campingSpot ? Stay : Retry);
    patience.Start(Boredom);
  }
  if (!campingSpot) return std::nullopt;
  // Patience runs down only while the bot is at the spot with no enemy. If it arrives after 20
  // seconds and sees nobody, it leaves after about 26, and looks for a new spot when the 60 are
  // over.
  if (hasEnemy || LevelDistance(*campingSpot, robot.centerPosition) > There) patience.Start(Boredom);
  if (!patience.IsRunning()) campingSpot.reset();
  return campingSpot;
}

void BotErrand::Hunt(const Player& robot) {
  constexpr float Arrived = 15, LongestLook = 25;
  // The kind has to be checked as well, since any other errand in between has overwritten the
  // target.
  const bool isUnderWay = kind == Kind::Hunt && LevelDistance(target, robot.centerPosition) > Arrived;
  if (looking.IsRunning() && isUnderWay) return;
  looking.Start(LongestLook);
  // The place is a snapshot: it doesn't follow the enemy, and is renewed on arrival or after 25
  // seconds.
  Set(Kind::Hunt, PlaceToLook(robot));
}
