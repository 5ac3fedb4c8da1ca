/*
 * Times the same ring of robots twice, first while they aim and then while they shoot. Before each
 * frame a callback renews targets, health, charge, heat and recoil, so that no gun runs dry or
 * overheats and the load stays even. Two listeners count shots and hits meanwhile.
 */
#include <cstdio>

#include "benchmarks/benchmark.h"
#include "support/gun_range.h"

// Twenty robots in a ring, each firing at the one across without a pause. Nobody dies of it.
BENCHMARK(guns) {
  constexpr int Count = 20, Frames = 300;
  constexpr WeaponType Kinds[]{WeaponType::MachineGun, WeaponType::Minigun, WeaponType::Shotgun,
                               WeaponType::PlasmaRifle, WeaponType::Doom};
  TestGame game;
  PlaceFloor();
  std::vector<Player*> robots;
  // Robot i stands at 18 degrees times i, 30 from the middle. The last argument is true for the
  // first ten, and as targets are ten further on, everyone aims into the other half.
  for (int i = 0; i < Count; i++)
    robots.push_back(&PlaceRobot({.bodyType = BodyType::Standard, .weapons = {Kinds[i % 5]}},
                                 {About(Up, 360.f * i / Count) * Forward * 30}, i < Count / 2));
  int shots = 0, hits = 0;
  Trackable listener;
  CarGun::fired.Subscribe(listener, [&](const CarGun&, const GunShot&) { shots++; });
  HitReports::sent.Subscribe(listener, [&](const Player&, const Player&, const HitReport&) { hits++; });
  game.beforeFrame = [&] {
    for (int i = 0; i < Count; i++) {
      Player& robot = *robots[i];
      robot.gunTarget = robots[(i + Count / 2) % Count]->centerPosition;
      robot.health = 1000;
      robot.ActiveCarGun()->RechargeNow();
      robot.ActiveCarGun()->currentOverheatValue = 0;
      robot.ActiveCarGun()->recoilAngles = {};
    }
  };
  constexpr int Runs = 5;
  const auto frame = [&] {
    return LeastMilliseconds(Runs, [&] { game.Run(Frames * game.frameTime); }) / Frames;
  };
  game.Run(1);
  const double aiming = frame();
  for (Player* robot : robots) robot->shooting = true;
  const double firing = frame();
  // The counters run through all five rounds of 300 frames, so they are divided by the time of
  // 1500 frames, not by that of the fastest round.
  const float seconds = Runs * Frames * game.frameTime;
  std::printf("  20 robots: %.3f ms a frame aiming, %.3f firing %.0f shots a second, with %.0f hits\n",
              aiming, firing, shots / seconds, hits / seconds);
}
