// How long equals need to destroy each other, and what a wreck costs beside the robot that it was.
#include <cstdio>

#include "benchmarks/benchmark.h"
#include "benchmarks/frame_cost.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "picture/camera.h"
#include "picture/quality.h"
#include "picture/visual.h"
#include "support/allocations.h"
#include "support/physics_yard.h"
#include "support/pictures.h"
#include "support/test_fight.h"
#include "support/test_robots.h"
#include "wrecks/wreck.h"

// One match with a single bot serves every fight. The first list changes the body and leaves the
// weapon to SecondsToKill, which is why the gun's name is read only after the fight. The second
// list keeps the Standard body and changes the weapon.
BENCHMARK(time_to_kill) {
  OfflineMatch match({.bots = 1});
  Player &me = SpawnForFight(match), &foe = *me.enemyList.at(0);
  for (const BodyType body : Enumerators<BodyType>()) {
    const float seconds = SecondsToKill(foe, me, body);
    std::printf("  %s with %s: %.2f s\n", std::string(NameOf(body)).c_str(), me.ActiveWeapon()->name.c_str(),
                seconds);
  }
  for (const WeaponType type : Enumerators<WeaponType>()) {
    const Weapon& gun = PlayerCustomizables::Get(type);
    // A gun that is switched off, or whose damage curve starts at nothing, has no meaningful time
    // to kill.
    if (!gun.enabledForUse || gun.damageCurve.At(0) <= 0) continue;
    std::printf("  Standard with %s: %.1f s\n", std::string(NameOf(type)).c_str(),
                SecondsToKill(foe, me, BodyType::Standard, type));
  }
}

// Counts the running visuals that have a shape, whether or not the camera sees them, and always at
// their finest level, three indices to a triangle: 36 indices make 12. The counts are taken before
// the timed frames run.
static void ReportFrame(TestGame& game, const char* what) {
  size_t draws = 0, triangles = 0;
  for (const Visual* visual : Scenes::AllOf<Visual>()) {
    if (!visual->IsRunning() || !visual->shape) continue;
    draws++;
    triangles += visual->shape->levels[0].indices.size() / 3;
  }
  std::printf("    %s: %zu pieces, %zu near triangles, %.2f ms a frame\n", what, draws, triangles,
              LeastMilliseconds(8, [&] { game.Run(game.frameTime); }));
}

// All stages share one scene, so each figure holds the cost of everything in it. The row with
// nothing in the scene is what to subtract from the others.
static void CompareWrecks(QualityLevel level) {
  const RobotParts kinds[]{Robots::Scout, Robots::Tank, Robots::Tracks, Robots::Legs, Robots::Alien};
  TestGame game;
  PlaceFloor();
  SceneObject& eye = Scenes::Active().Add("Eye");
  eye.local = {{0, 9, -28}, Euler({18, 0, 0})};
  eye.Add<Camera>();
  const TestDisplay display(800, 450);
  Quality::current = Quality::Of(level);
  std::printf("  %s\n", std::string(NameOf(level)).c_str());
  ReportFrame(game, "nothing");
  std::vector<Player*> robots;
  // Five columns and four rows, seven metres apart, with one kind to a column. Robot 7 is a Tracks
  // in column 2 and row 1, at x 0 and z -7.
  for (int i = 0; i < 20; i++)
    robots.push_back(&PlaceRobot(kinds[i % 5], {{7.f * (i % 5 - 2), 0, 7.f * (i / 5 - 2)}}));
  game.Run(0.2f);
  ReportFrame(game, "20 robots");
  // Each run takes the last robot off the list and puts a wreck in its place. The runs must not
  // outnumber the robots, as back() needs one to be left. The time includes discarding the robot.
  std::printf("    building a wreck: %.2f ms\n", LeastMilliseconds(20, [&] {
                BuildWreck(*robots.back(), {});
                robots.back()->Object().Discard();
                robots.pop_back();
              }));
  ReportFrame(game, "their wrecks, falling");
  // Long steps bring the wrecks to rest in 65 frames. ReportFrame times a frame of whatever length
  // is set, so the step goes back to a sixtieth before the last row.
  game.frameTime = 0.1f;
  game.Run(6.5f);
  game.frameTime = 1 / 60.f;
  ReportFrame(game, "their wrecks, at rest");
}

// In the frame of a death, on the game's own thread.
BENCHMARK(building_wrecks) {
  constexpr int Wrecks = 40;
  TestGame game;
  PlaceFloor();
  const TestDisplay display(64, 36);
  Quality::current = Quality::Of(QualityLevel::Low);
  game.frameTime = 0.1f;
  for (const RobotParts& parts : {Robots::Scout, Robots::Tank, Robots::Tracks, Robots::Legs, Robots::Wings}) {
    Player& robot = PlaceRobot(parts);
    game.Run(0.2f);
    // The first wreck of each kind is kept out of the sum, so that whatever is prepared only once
    // does not colour the mean.
    double sum = 0, first = 0;
    size_t allocations = 0;
    // The same robot is wrecked again and again and discarded only after the last time. Every
    // second wreck explodes, so the mean covers both sorts.
    for (int i = 0; i < Wrecks; i++) {
      const size_t before = AllocationsSoFar();
      const double spent =
          FrameCost::Of([&] { BuildWreck(robot, {.explodes = i % 2 == 1, .burns = true}); }).ownThread;
      allocations += AllocationsSoFar() - before;
      (i == 0 ? first : sum) += spent;
      // These six seconds lie outside both measurements, so the falling and burning count neither
      // as time nor as allocations.
      game.Run(6);
    }
    // The time is shared among the 39 later wrecks, but the allocations among all 40, in whole
    // numbers: 1239 of them print as 30.
    std::printf("  %s: %.3f ms and %zu allocations, the first %.2f ms\n",
                std::string(NameOf(*parts.movementType)).c_str(), sum / (Wrecks - 1), allocations / Wrecks,
                first);
    robot.Object().Discard();
  }
}

BENCHMARK(wrecks) {
  for (const QualityLevel level : {QualityLevel::Low, QualityLevel::High}) CompareWrecks(level);
}
