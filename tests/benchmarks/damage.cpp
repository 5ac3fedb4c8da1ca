// How long equals need to destroy each other, and what a wreck costs beside the robot that it was.
#include <cstdio>

#include "assembly/player_customization.h"
#include "benchmarks/benchmark.h"
#include "catalogue/weapon.h"
#include "picture/camera.h"
#include "picture/visual.h"
#include "support/physics_yard.h"
#include "support/pictures.h"
#include "support/test_fight.h"
#include "support/test_robots.h"
#include "wrecks/wreck.h"

// With the gun that the body comes with: every shot square on the hull from 30 m, and no reloading.
BENCHMARK(time_to_kill) {
  OfflineMatch match({.bots = 1});
  Player &me = SpawnForFight(match), &foe = *me.enemyList.at(0);
  for (const BodyType body : Enumerators<BodyType>()) {
    for (Player* robot : {&me, &foe}) {
      robot->playerCustomization->Fit({.bodyType = body});
      robot->FinishAssembly();
      PutAt(*robot, {Forward * (robot->isMine ? 0 : 30.f)});
    }
    foe.health = 1;
    foe.SetMaxHealth();
    const Weapon& gun = *me.ActiveWeapon();
    int hits = 0;
    for (; foe.IsAlive() && hits < 999; hits++) foe.GotHit(me, HitOn(foe, gun.weaponType()));
    std::printf("  %s with %s: %.1f s\n", std::string(NameOf(body)).c_str(), gun.name.c_str(),
                hits * 60 / (gun.RPM * gun.projectilesPerShot * gun.shotsPerBurst));
  }
}

static void ReportFrame(TestGame& game, const char* what) {
  size_t draws = 0, triangles = 0;
  for (const Visual* visual : Scenes::AllOf<Visual>()) {
    if (!visual->IsRunning() || !visual->shape) continue;
    draws++;
    triangles += visual->shape->levels[0].indices.size() / 3;
  }
  std::printf("  %s: %zu pieces, %zu near triangles, %.2f ms a frame\n", what, draws, triangles,
              LeastMilliseconds(8, [&] { game.Run(game.frameTime); }));
}

BENCHMARK(wrecks) {
  const RobotParts kinds[]{Robots::Scout, Robots::Tank, Robots::Tracks, Robots::Legs, Robots::Alien};
  TestGame game;
  PlaceFloor();
  SceneObject& eye = Scenes::Active().Add("Eye");
  eye.local = {{0, 9, -28}, Euler({18, 0, 0})};
  eye.Add<Camera>();
  const TestDisplay display(800, 450);
  ReportFrame(game, "nothing");
  std::vector<Player*> robots;
  for (int i = 0; i < 20; i++)
    robots.push_back(&PlaceRobot(kinds[i % 5], {{7.f * (i % 5 - 2), 0, 7.f * (i / 5 - 2)}}));
  game.Run(0.2f);
  ReportFrame(game, "20 robots");
  std::printf("  building a wreck: %.2f ms\n", LeastMilliseconds(20, [&] {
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
