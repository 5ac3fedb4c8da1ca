// What a driver sees of each map: from both bases, the way to the middle, and where free ones come in. A foe
// stands ahead, to tell whether robots stand out. On the left at the highest quality, on the right at the
// lowest. MAPS="Rift Needles" draws only those.
#include "base/text.h"
#include "picture/display.h"
#include "picture/landscape.h"
#include "picture/quality.h"
#include "sheets/sheet.h"
#include "support/robot_studio.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"

static std::vector<Pose> DriversPlaces(const MapPlaces& places) {
  std::vector<Pose> poses;
  for (const int team : {0, 1})
    for (const MapPlaces::Spawn& spawn : places.spawns)
      if (spawn.team == team) {
        poses.push_back({spawn.place, About(Up, spawn.yaw)});
        break;
      }
  const auto facingMiddle = [&](Vector3 place) {
    poses.push_back({place, Along(Vector3{-place.x, 0, -place.z + 1})});
  };
  for (size_t i = 0; i < places.points.size(); i += 3)
    if (!places.points[i].spawns.empty()) facingMiddle(places.points[i].spawns.front());
  for (size_t i = 0; i < places.freeSpawns.size() && poses.size() < 6; i += 5)
    facingMiddle(places.freeSpawns[i]);
  return poses;
}

SHEET(map_views) {
  constexpr int Width = 960, Height = 540, Shrunk = 12;
  std::vector<std::string> maps;
  if (const char* wanted = std::getenv("MAPS")) {
    maps = Split(wanted, " ");
  } else {
    const TestGame game;  // knows the list
    for (const MapDescription& map : Gamemodes::Maps()) maps.push_back(map.name);
  }
  for (const std::string& map : maps) {
    OfflineMatch match({.map = map, .gamemode = Gamemode::TeamDeathmatch, .bots = 1});
    match.frameTime = .1f;
    const TestDisplay display(Width / Shrunk, Height / Shrunk);
    Player& me = SpawnForFight(match);
    std::vector<Snapshot> views;
    for (const Pose& pose : DriversPlaces(Assets::Find<Landscape>(map)->places)) {
      const float heading = HeadingOf(pose.rotation);
      PutOnGround(me, pose.position, heading);
      PutAhead(*me.enemyList[0], 9, 24, 130);
      match.Run(.6f);
      AimAt(match, me.Object().ToWorld({0, 2, 60}));
      match.Run(.4f);
      Display::Resize(Width, Height);
      for (const QualityLevel level : {QualityLevel::High, QualityLevel::Low}) {
        Quality::current = Quality::Of(level);
        match.Run(match.frameTime);
        views.push_back(Display::Read());
      }
      Display::Resize(Width / Shrunk, Height / Shrunk);
    }
    ContactSheet(views, 2).Save(SheetFile(Text("map_views_", map, ".png")));
  }
}
