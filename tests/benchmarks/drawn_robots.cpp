// What robots cost when chance puts them together.
#include "support/drawn_robots.h"

#include <cstdio>

#include "benchmarks/benchmark.h"
#include "picture/visual.h"
#include "support/test_robots.h"

// Places one robot at a time and discards it before the next, with a frame run in between so that
// it is set up when its triangles are counted. The mean is rounded down.
static void PrintTrianglesOfBots(TestGame& game, Detail detail) {
  const std::vector<RobotParts> robots = RobotsOfBots(200);
  size_t sum = 0, most = 0;
  for (const RobotParts& parts : robots) {
    Player& robot = PlaceRobot(parts);
    game.Run(game.frameTime);
    const size_t triangles = TrianglesOf(robot, detail);
    sum += triangles;
    most = std::max(most, triangles);
    robot.Object().Discard();
  }
  std::printf("    %zu bots: mean %zu, most %zu\n", robots.size(), sum / robots.size(), most);
}

BENCHMARK(robot_triangles) {
  constexpr size_t Shown = 5;
  TestGame game;
  // The level serves both as the printed number and as the index into the budgets.
  for (const Detail detail : {NearDetail, MiddleDetail, FarDetail}) {
    std::printf("  level %d, at most %zu\n", detail, TriangleBudget[detail]);
    PrintTrianglesOfBots(game, detail);
    std::vector<HeaviestRobot> robots = HeaviestRobots(game, detail);
    // Heaviest first. Taking the first five below needs at least that many robots in the list.
    std::ranges::sort(robots, std::greater(), &HeaviestRobot::triangles);
    for (const HeaviestRobot& robot : std::span(robots).first(Shown))
      std::printf("    %zu:%s\n", robot.triangles, robot.parts.c_str());
  }
}
