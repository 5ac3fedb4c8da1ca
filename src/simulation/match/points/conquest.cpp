/*
 * Gathers the conquest points of a match and works out what a side gains by holding them.
 * FindConquestPoints builds the points of a baked map, then lists whatever points the scene has,
 * in the order of their ids. That list has to be filled before the questions below give useful
 * answers. Held points are counted afresh at each call, turned into a level and the level into a
 * perk's factor, so a change of owner tells at once.
 */
#include "match/points/conquest.h"

#include "base/log.h"
#include "environment/map_scene.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "match/place_looks.h"
#include "match/points/conquest_point.h"
#include "objects/scene.h"
#include "robot/team_score.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

static void PlacePoint(const MapPlaces::Point& place, int id, SceneObject& parent) {
  SceneObject& object = parent.AddChild("Point " + place.name);
  object.MoveTo({place.place});
  ConquestPoint& point = object.Add<ConquestPoint>();
  point.pointID = id;
  point.captureRadius = place.radius;
  if (place.area) {
    constexpr float Depth = 3, Height = 15;
    // No height in the half size, so the box reaches from 3 below the place to 15 above it,
    // whatever the area.
    const Vector3 half{place.area->size.x / 2, 0, place.area->size.y / 2};
    point.captureBounds = {place.place - half - Up * Depth, place.place + half + Up * Height};
    point.captureRadius = std::min(half.x, half.z);  // for those that only need to be well inside
  }
  point.offlinePlayerTarget = place.botTarget;
  for (const Vector3 spawn : place.spawns) point.spawns.push_back({spawn});
}

// A baked map brings its points along; a scene that is put together by hand holds them as objects.
void MatchManager::FindConquestPoints() {
  if (!Gamemodes::CurrentGamemode().canCapturePoints) {
    for (ConquestPoint* point : Scenes::AllOf<ConquestPoint>()) point->Object().Discard();
    return;
  }
  if (const MapScene* map = MapScene::Current())
    for (int id = 0; const MapPlaces::Point& place : map->Places().points) PlacePoint(place, id++, Object());
  for (ConquestPoint* point : Scenes::AllOf<ConquestPoint>()) {
    conquestPoints.push_back(point);
    ShowConquestPoint(*point);
  }
  // SpawnsAtConquestPoint takes a pointID as an index into this list, which holds while the ids
  // run from 0 without gaps.
  std::ranges::sort(conquestPoints, {}, [](const ConquestPoint* point) { return point->pointID; });
  Log::Info("found ", conquestPoints.size(), " points to capture");
  if (conquestPoints.empty()) Log::WarnOnce("the map ", ThisScene, " has no points to capture");
}

// Null sends the spawn choice on to the bases. Otherwise the pointer leads into the point's own
// list, so don't keep it beyond the point.
const std::vector<Pose>* MatchManager::SpawnsAtConquestPoint(int pointID, int team) const {
  if (pointID < 0 || pointID >= std::ssize(conquestPoints) || team == NoTeam) return nullptr;
  const ConquestPoint& point = *conquestPoints[pointID];
  return point.OwnerTeam == team && !point.spawns.empty() ? &point.spawns : nullptr;
}

int MatchManager::PointsHeldBy(int team) const {
  return static_cast<int>(
      std::ranges::count(conquestPoints, team, [](const ConquestPoint* point) { return point->OwnerTeam; }));
}

int ConquestLevelOf(int team) {
  const MatchManager* match = MatchManager::Instance;
  if (!match || team == NoTeam) return -1;
  return GameSettings::Conquest().GetConquestLevel(match->PointsHeldBy(team),
                                                   static_cast<int>(match->conquestPoints.size()));
}

float GetStatsForPerk(ConquestPerkType perk, int team) {
  return GameSettings::Conquest().FactorAtLevel(perk, ConquestLevelOf(team));
}

std::string GetPerkString(const ConquestPerk& perk) {
  const bool isMore = perk.percentage >= 1;
  // The distance from 1 in percent: 1.25 gives 25 with the word for more, 0.8 gives 20 with the
  // word for less.
  const std::string amount = Shortest(Round(std::fabs(perk.percentage - 1) * 100)) + (isMore ? " % " : "%");
  return "• " +
         TranslateWith(perk.perkString,
                       {{"[x]", amount}, {"[y]", Translate(isMore ? perk.moreString : perk.lessString)}});
}
