/*
 * Measures what shooting costs in the simulation. It times the ring of robots while they stand
 * idle, then the same robots while a hook before each frame fires their guns, and prints the
 * difference per second of game time.
 */
#include <cstdio>

#include "benchmarks/benchmark.h"
#include "support/shooting_range.h"

// Twenty robots in a ring, each firing its gun at its full rate at the one across.
BENCHMARK(shots) {
  using enum WeaponType;
  constexpr WeaponType Guns[] = {MachineGun, PlasmaRifle, Shotgun,     Minigun, RPG,
                                 Sniper,     Spre4d,      MultiRocket, MG44,    Doom};
  constexpr int Count = 20;
  constexpr float Seconds = 10;
  TestGame game;
  PlaceFloor();
  std::vector<Player*> robots;
  // The last argument splits the ring in halves, so robot 3 and its target, robot 13, differ in
  // it.
  for (int i = 0; i < Count; i++)
    robots.push_back(
        &PlaceRobot(Robots::Assault, {About(Up, 360.f * i / Count) * Forward * 30}, i < Count / 2));
  game.Run(1);
  const double idle = LeastMilliseconds(3, [&] { game.Run(Seconds); });

  std::vector<float> due(Count);
  int fired = 0;
  game.beforeFrame = [&] {
    for (int i = 0; i < Count; i++) {
      const Weapon& weapon = PlayerCustomizables::Get(Guns[i % std::size(Guns)]);
      // Refilled each frame, so that no robot dies and the load stays the same.
      robots[i]->health = robots[i]->maxHealthCached = 1e6f;
      // Fractions of a shot carry over: 600 RPM with frames of 0.05 s make half a shot a frame, so
      // one is fired every second frame.
      for (due[i] += game.frameTime * weapon.RPM / 60; due[i] >= 1; due[i]--)
        for (int pellet = 0; pellet < weapon.projectilesPerShot; pellet++, fired++)
          FireAt(*robots[i], weapon.weaponType(), *robots[(i + Count / 2) % Count]);
    }
  };
  const double firing = LeastMilliseconds(3, [&] { game.Run(Seconds); });
  std::printf("  %.0f shots a second, headless: %.2f ms a second on top of %.1f for the robots\n",
              fired / (3 * Seconds), (firing - idle) / Seconds, idle / Seconds);
}
