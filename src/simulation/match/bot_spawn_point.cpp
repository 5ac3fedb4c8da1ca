/*
 * Turns the map's list of bots into spawn points in the campaign, and finds a bot's point by its
 * player ID. Once created, a point keeps moving its target about itself on a timer.
 */
#include "match/bot_spawn_point.h"

#include "base/random.h"
#include "environment/map_scene.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "tuning/gamemodes.h"

COMPONENT(BotSpawnPoint);

static bool IsCampaign() {
  return Gamemodes::CurrentGamemode().gamemode == Gamemode::Campaign;
}

void BotSpawnPoint::PlaceThoseOfMap(SceneObject& parent) {
  const MapScene* map = MapScene::Current();
  if (!map || !IsCampaign()) return;
  for (const MapPlaces::Bot& bot : map->Places().bots) {
    SceneObject& object = parent.AddChild("Bot spawn point");
    object.MoveTo({bot.place});
    BotSpawnPoint& point = object.Add<BotSpawnPoint>();
    point.guardArea = bot.guards;
    point.movementType = EnumeratorOf<MovementType>(bot.movement);
  }
}

BotSpawnPoint* BotSpawnPoint::Of(int playerID) {
  constexpr int FirstBotID = 2;
  if (playerID < FirstBotID || !IsCampaign()) return nullptr;
  const std::vector<BotSpawnPoint*> points = Scenes::AllOf<BotSpawnPoint>();
  // ID 2 takes the first point and ID 4 the third; with only two points, ID 4 gets null.
  return playerID - FirstBotID < std::ssize(points) ? points[playerID - FirstBotID] : nullptr;
}

void BotSpawnPoint::Created() {
  constexpr float Interval = 5;
  target = Object().Position();
  Every(Interval, &BotSpawnPoint::MoveTarget);
}

void BotSpawnPoint::MoveTarget() {
  constexpr float Radius = 5;
  const Vector2 way = Chance().InCircle();
  // Counted from the point, not from the last target, so the steps never add up to a drift. The
  // height stays.
  target = Object().Position() + Vector3{way.x, 0, way.y} * Radius;
}
