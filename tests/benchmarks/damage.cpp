// How long equals need to destroy each other, and what a wreck costs beside the robot that it was.
#include <cstdio>

#include "benchmarks/benchmark.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "picture/camera.h"
#include "picture/quality.h"
#include "picture/visual.h"
#include "support/physics_yard.h"
#include "support/pictures.h"
#include "support/test_fight.h"
#include "support/test_robots.h"
#include "wrecks/wreck.h"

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
    if (!gun.enabledForUse || gun.damageCurve.At(0) <= 0) continue;
    std::printf("  Standard with %s: %.1f s\n", std::string(NameOf(type)).c_str(),
                SecondsToKill(foe, me, BodyType::Standard, type));
  }
}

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
  for (int i = 0; i < 20; i++)
    robots.push_back(&PlaceRobot(kinds[i % 5], {{7.f * (i % 5 - 2), 0, 7.f * (i / 5 - 2)}}));
  game.Run(0.2f);
  ReportFrame(game, "20 robots");
  std::printf("    building a wreck: %.2f ms\n", LeastMilliseconds(20, [&] {
                BuildWreck(*robots.back(), {});
                robots.back()->Object().Discard();
                robots.pop_back();
              }));
  ReportFrame(game, "their wrecks, falling");
  game.frameTime = 0.1f;
  game.Run(6.5f);
  game.frameTime = 1 / 60.f;
  ReportFrame(game, "their wrecks, at rest");
}

BENCHMARK(wrecks) {
  for (const QualityLevel level : {QualityLevel::Low, QualityLevel::High}) CompareWrecks(level);
}
