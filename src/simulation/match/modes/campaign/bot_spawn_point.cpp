#include "match/modes/campaign/bot_spawn_point.h"

#include "base/random.h"
#include "environment/map_scene.h"
#include "objects/component_entry.h"

COMPONENT(BotSpawnPoint);

void BotSpawnPoint::PlaceThoseOfMap(SceneObject& parent) {
  const MapScene* map = MapScene::Current();
  if (!map) return;
  for (const MapPlaces::Bot& bot : map->Places().bots) {
    SceneObject& object = parent.AddChild("Bot spawn point");
    object.MoveTo({bot.place});
    BotSpawnPoint& point = object.Add<BotSpawnPoint>();
    point.guardArea = bot.guards;
    point.movementType = EnumeratorOf<MovementType>(bot.movement);
  }
}

void BotSpawnPoint::Created() {
  constexpr float Interval = 5;
  target = Object().Position();
  Every(Interval, &BotSpawnPoint::MoveTarget);
}

void BotSpawnPoint::MoveTarget() {
  constexpr float Radius = 5;
  const Vector2 way = Chance().InCircle();
  target = Object().Position() + Vector3{way.x, 0, way.y} * Radius;
}
