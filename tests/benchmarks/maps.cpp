// Loading each map, and the seconds that a robot needs along the paths from either base to A, B, C, D and E.
#include <cstdio>

#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "environment/map_scene.h"
#include "objects/scene.h"
#include "physics/paths.h"
#include "picture/landscape.h"
#include "support/route_driving.h"

// Drives from the base to each point in turn and prints the seconds. A drive without a result is a
// failure that tells where the robot stood.
static void PrintWaysFrom(TestDrive& drive, Vector3 base) {
  for (const MapPlaces::Point& point : MapScene::Current()->Places().points) {
    // Bots aim for the spot on the paths nearest to botTarget, within the point's radius. If there
    // is none, the point's own place is the goal.
    const Vector3 goal = Paths::Nearest(point.botTarget, point.radius).value_or(point.place);
    if (const std::optional<float> seconds = DriveRoute(drive, Paths::Find(base, goal).corners))
      std::printf(" %5.1f", *seconds);
    else
      Fail(Text("stuck at ", drive.Place().x, ",", drive.Place().z));
  }
}

static std::vector<std::string> MapNames() {
  const TestGame game;
  return Landscape::Names();
}

BENCHMARK(map_ways) {
  for (const std::string& name : MapNames()) {
    TestDrive drive;
    if (!Scenes::Exists(name)) continue;
    std::printf("  %-11s loads in %4.0f ms", name.c_str(), LeastMilliseconds(1, [&] { PlaceMap(name); }));
    drive.Start(Robots::Assault);
    // A map without points gets no ways, just its loading time. The others need a spawn for both
    // teams.
    for (const int team : {0, 1})
      if (const MapScene& map = *MapScene::Current(); !map.Places().points.empty()) {
        std::printf("; base %d:", team);
        PrintWaysFrom(drive, map.TeamSpawns(team)[0].position);
      }
    std::printf("\n");
  }
}
