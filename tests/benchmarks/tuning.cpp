/*
 * Times how long the tuning and the catalogue take to load, and then how long it takes to read one
 * value from each of four places that game code asks often. Reads are too short to time singly, so
 * a million are timed together.
 */
#include <cstdio>

#include "benchmarks/benchmark.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "core/ui_settings.h"
#include "objects/game.h"
#include "support/test_game.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "tuning/tuning_object.h"

static void PrintRead(const char* what, auto read) {
  constexpr int Reads = 1'000'000;
  const double milliseconds = LeastMilliseconds(5, [&] {
    // Storing to a volatile keeps the compiler from dropping the reads. A million in 5 ms make 5
    // ns each.
    for (int i = 0; i < Reads; i++) [[maybe_unused]] volatile float value = read();
  });
  std::printf("%-32s %6.1f ns\n", what, milliseconds * 1e6 / Reads);
}

BENCHMARK(tuning) {
  const TestGame game;
  std::printf("%-32s %6.1f ms\n", "loading tuning and catalogue", LeastMilliseconds(5, [] {
                // Closing the game first makes each of the five runs load everything anew.
                Game::Close();
                TuningObject::All();
              }));
  PrintRead("a tuning value", [] { return GameSettings::General().afkTime; });
  PrintRead("a user setting", [] { return UISettings::Current().fov; });
  PrintRead("a gun's field", [] { return PlayerCustomizables::Get(WeaponType::Sniper).RPM; });
  PrintRead("a rule of the mode", [] { return Gamemodes::CurrentGamemode().timeInMinutes; });
}
