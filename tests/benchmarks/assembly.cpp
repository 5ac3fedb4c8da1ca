// What it costs to put a robot together, and how many triangles the showroom's robots come to.
#include <cstdio>

#include "assembly/player_customization.h"
#include "benchmarks/benchmark.h"
#include "objects/scene.h"
#include "picture/visual.h"
#include "support/test_game.h"
#include "support/test_robots.h"

static size_t Triangles(Player& robot, int detail) {
  size_t triangles = 0;
  for (const Visual* visual : robot.Object().AllBelow<Visual>())
    if (visual->shape) triangles += visual->shape->levels[detail].indices.size() / 3;
  return triangles;
}

BENCHMARK(assembly) {
  TestGame game;
  Player& robot = PlaceRobot();
  std::printf("  placing a whole robot: %.2f ms\n", LeastMilliseconds(20, [] { PlaceRobot(Robots::Tank); }));
  std::printf("  rebuilding one: %.2f ms\n", LeastMilliseconds(20, [&] {
                                               robot.playerCustomization->Fit(Robots::Alien);
                                               robot.playerCustomization->Fit(Robots::Tank);
                                             }) / 2);

  game.Load("showroom");
  game.Run(game.frameTime);
  const std::vector<Player*> robots = Scenes::AllOf<Player>();
  for (int detail = 0; detail < DetailCount; detail++) {
    size_t most = 0, sum = 0;
    for (Player* one : robots) {
      most = std::max(most, Triangles(*one, detail));
      sum += Triangles(*one, detail);
    }
    std::printf("  triangles at detail %d: mean %zu, most %zu\n", detail, sum / robots.size(), most);
  }
}
