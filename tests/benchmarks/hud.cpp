// What the HUD costs in a full match.
#include "hud/hud.h"

#include <cstdio>
#include <cstdlib>

#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/weapon.h"
#include "core/ui_settings.h"
#include "environment/map_scene.h"
#include "input/pilot.h"
#include "picture/display.h"
#include "room/players.h"
#include "support/hud_tour.h"
#include "support/pictures.h"
#include "support/staging.h"
#include "weapons/guns/car_gun.h"

namespace {
// In turns, so that both meet the same match on the same busy machine.
double MillisecondsForHUD(EmptyGame& game) {
  constexpr int Turns = 12, Frames = 15;
  double least[2] = {1e9, 1e9};
  for (int turn = 0; turn < Turns; turn++)
    for (const bool isShown : {false, true}) {
      HUD::Instance->Object().SetActive(isShown);
      least[isShown] =
          std::min(least[isShown], LeastMilliseconds(2, [&] { game.Run(Frames * game.frameTime); }));
    }
  return (least[true] - least[false]) / Frames;
}

}  // namespace

BENCHMARK(hud) {
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 19});
  // Deploy would wait for ever for robots that came down on top of others.
  for (Player* robot : Players::All()) robot->RequestRespawnToMasterClient(-1);
  match.Run(20);
  if (HUD::Instance->Stage() != HUDStage::Driving) std::printf("the own robot is not being driven\n");
  std::printf("sections and layout in a match of 20, undrawn: %.3f ms a frame", MillisecondsForHUD(match));
  Strike(Key::Tab);
  std::printf(", %.3f with the scores open\n", MillisecondsForHUD(match));
}
