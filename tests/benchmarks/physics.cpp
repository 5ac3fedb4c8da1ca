/*
 * Measures steps, casts and paths on hills made from a formula and seeded random numbers, and then
 * how long real maps take to become solid and passable. On the hills the order matters: the map is
 * placed first, then the vehicles, and casts and paths meet the world as the driving has left it.
 * One random series places blocks and vehicles, so another draw in it shifts whatever comes after.
 */
#include <cstdio>

#include "base/random.h"
#include "benchmarks/benchmark.h"
#include "physics/cast.h"
#include "physics/paths.h"
#include "physics/solid_landscape.h"
#include "physics/world.h"
#include "support/physics_yard.h"
#include "support/test_game.h"

// Heights stay between -6.5 and 6.5. As a plain formula it also tells where the ground is without
// asking the physics, which would add to the times.
static float HillsAt(float x, float z) {
  return 6 * std::sin(x / 45) * std::cos(z / 38) + 0.5f * std::sin(x / 7 + z / 9);
}

// Stays within 300 of the middle along both axes, inside the map of 700. The height is counted
// from the hills, not from any block that stands there.
static Vector3 SomewhereOnTheHills(Random& random, float above) {
  const float x = random.Real(-300, 300), z = random.Real(-300, 300);
  return {x, HillsAt(x, z) + above, z};
}

static void PlaceMap(Random& random) {
  PlaceHeights(700, HillsAt);
  for (int i = 0; i < 500; i++)
    PlaceBlock({SomewhereOnTheHills(random, 1), About(Up, random.Real(0, 90))},
               {random.Real(2, 12), 6, random.Real(2, 12)});
}

// Each with a dozen solid parts on a turret that turns.
static std::vector<RigidBody*> PlaceRobots(Random& random) {
  std::vector<RigidBody*> robots;
  for (int i = 0; i < 20; i++) {
    RigidBody& robot = PlaceCart({SomewhereOnTheHills(random, 8), About(Up, random.Real(0, 360))});
    // Has to remain the last child added, because Drive turns whichever child is at the back.
    SceneObject& turret = robot.Object().AddChild("turret");
    for (int part = 0; part < 12; part++) {
      SceneObject& piece = turret.AddChild("part");
      piece.local.position = Up * 1.6f + Scale(random.InSphere(), {1, 0.3f, 1});
      piece.Add<BoxCollider>().size = {0.5f, 0.5f, 0.5f};
    }
    robots.push_back(&robot);
  }
  return robots;
}

// The turrets turn by one degree a step and begin at 0 again with each call, so the solid parts on
// them move in every step.
static void Drive(const std::vector<RigidBody*>& robots, int steps) {
  for (int step = 0; step < steps; step++) {
    for (RigidBody* robot : robots) {
      SceneObject& object = robot->Object();
      object.Children().back()->local.rotation = About(Up, static_cast<float>(step));
      // Keeps vehicles from leaving the map: one at (330, 0, 0) is put at (165, 12, 0), upright.
      // Height counts in the distance too, so one that fell off the edge also comes back in the
      // end.
      if (Length(object.Position()) > 320) robot->Place({object.Position() * 0.5f + Up * 12, {}});
      // Pushed just while slower than 20, which keeps them moving without letting them race away.
      if (Length(robot->Velocity()) < 20) robot->Push(object.Ahead() * 10, PushKind::Acceleration);
    }
    World::Step(0.018f);
  }
}

static void MeasureCasts(const char* what, float radius, float length) {
  constexpr int Casts = 20000;
  int hits = 0;
  const double milliseconds = LeastMilliseconds(3, [&] {
    // Seeded anew in each round, so all rounds and all three kinds of cast use the same starts and
    // directions. The hits are reset with it and so count one round.
    Random random(2);
    hits = 0;
    for (int i = 0; i < Casts; i++)
      hits +=
          CastSphere({SomewhereOnTheHills(random, 2), Scale(random.InSphere(), {1, 0.1f, 1})}, radius, length)
              .has_value();
  });
  std::printf("  %s: %.0f a second, %d %% hit\n", what, Casts / milliseconds * 1000, 100 * hits / Casts);
}

// The paths are built before anything is looked up on them. Each path found counts as arrived only
// if it says so itself.
static void MeasurePaths() {
  constexpr int Queries = 500;
  std::printf("  paths for the map: %.0f ms\n", LeastMilliseconds(3, [] { Paths::Build(Scenes::Active()); }));
  Random random(3);
  int arrived = 0;
  // One round only: arrived is not reset, and further rounds would push the share over 100 %.
  const double finding = LeastMilliseconds(1, [&] {
    for (int i = 0; i < Queries; i++)
      arrived += Paths::Find(SomewhereOnTheHills(random, 0), SomewhereOnTheHills(random, 0)).arrives;
  });
  std::printf("  a path across it: %.3f ms, %d %% arrive\n", finding / Queries, 100 * arrived / Queries);
  const double edges = LeastMilliseconds(3, [&] {
    for (int i = 0; i < Queries; i++) Paths::NearestEdge(SomewhereOnTheHills(random, 0));
  });
  std::printf("  the nearest edge: %.4f ms\n", edges / Queries);
}

BENCHMARK(physics) {
  constexpr int Steps = 300;
  EmptyGame game;
  World::gravity = Up * -20;
  Random random(1);
  // The first step belongs to the time of the map, so work that waits for a step is included.
  std::printf("  a map of 700 m with 500 boxes: %.0f ms\n", LeastMilliseconds(1, [&] {
                PlaceMap(random);
                World::Step(0.018f);
              }));
  const std::vector<RigidBody*> robots = PlaceRobots(random);
  // 100 steps are 1.8 seconds. A fall from 8 with this gravity takes about 0.9, so the vehicles
  // are down before the steps are timed.
  Drive(robots, 100);
  std::printf("  a step of 20 vehicles with 13 colliders each: %.3f ms\n",
              LeastMilliseconds(5, [&] { Drive(robots, Steps); }) / Steps);
  MeasureCasts("flat rays of 60 m", 0, 60);
  MeasureCasts("flat rays without end", 0, INFINITY);
  MeasureCasts("spheres of 0.5 m without end", 0.5f, INFINITY);
  // Turned over about their long axis, and lifted by 3 so that the roofs do not start inside the
  // ground.
  for (RigidBody* robot : robots) robot->Place({robot->Exact().position + Up * 3, About(Forward, 180)});
  std::printf("  a step with all of them sliding on their roofs: %.3f ms\n",
              LeastMilliseconds(3, [&] { Drive(robots, Steps); }) / Steps);
  MeasurePaths();
}

BENCHMARK(solid_maps) {
  constexpr int Frames = 600;
  TestGame game;
  for (const std::string& name : Landscape::Names()) {
    const Asset<Landscape> map = Assets::Find<Landscape>(name);
    const double solid = LeastMilliseconds(1, [&] {
      Scenes::Active().Add("map").Add<SolidLandscape>(
          [&](SolidLandscape& landscape) { landscape.map = map; });
      World::Step(0.018f);
    });
    const double paths = LeastMilliseconds(1, [] { Paths::Build(Scenes::Active()); });
    // Ways are counted from the first free spawn, which is itself among those asked. Without free
    // spawns the function is not called, so the first is never read.
    const auto reached = std::ranges::count_if(map->places.freeSpawns, [&](Vector3 spawn) {
      return Paths::Find(map->places.freeSpawns[0], spawn).arrives;
    });
    std::printf("  %-12s solid in %3.0f ms, paths in %3.0f ms; they join %td of %zu spawns\n", name.c_str(),
                solid, paths, reached, map->places.freeSpawns.size());
    // Clears the map before the next one, or its ground and paths would be measured along with it.
    Scenes::Clear();
  }
  game.Load("proving-ground");
  game.Run(1);
  std::printf("  a frame of the proving ground, not drawn: %.3f ms\n",
              LeastMilliseconds(3, [&] { game.Run(Frames * game.frameTime); }) / Frames);
}
