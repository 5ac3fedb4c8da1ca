// What it costs to put a robot together, and how many triangles the showroom's robots come to.
#include <cstdio>

#include "assembly/player_customization.h"
#include "benchmarks/benchmark.h"
#include "objects/scene.h"
#include "support/robot_studio.h"
#include "support/test_robots.h"

// Measures the assembly first in an otherwise plain game, and only then loads the showroom to
// count triangles.
BENCHMARK(assembly) {
  TestGame game;
  Player& robot = PlaceRobot();
  std::printf("  placing a whole robot: %.2f ms\n", LeastMilliseconds(20, [] { PlaceRobot(Robots::Tank); }));
  // Each run changes to the other set of parts and back, so both fits have real work to do.
  // Halving gives the cost of one.
  std::printf("  rebuilding one: %.2f ms\n", LeastMilliseconds(20, [&] {
                                               robot.playerCustomization->Fit(Robots::Alien);
                                               robot.playerCustomization->Fit(Robots::Tank);
                                             }) / 2);

  game.Load("showroom");
  // Lets one frame pass before the robots are gathered and counted.
  game.Run(game.frameTime);
  const std::vector<Player*> robots = Scenes::AllOf<Player>();
  for (int detail = 0; detail < DetailCount; detail++) {
    size_t most = 0, sum = 0;
    for (Player* one : robots) {
      most = std::max(most, TrianglesOf(*one, Detail(detail)));
      sum += TrianglesOf(*one, Detail(detail));
    }
    // The mean is a whole number, with any fraction cut off.
    std::printf("  triangles at detail %d: mean %zu, most %zu\n", detail, sum / robots.size(), most);
  }
}
