// The real main menu, with flat yards in place of the maps so that they load at once.
#pragma once
#include "support/screen.h"
#include "support/test_menu.h"

// Comes back once the backend has answered all that the menu asks at first.
inline void OpenMainMenu(EmptyGame& game) {
  for (const MapDescription& map : std::vector(Gamemodes::Maps())) PutFlatYard(game, map.name);
  game.Load("Main");
  game.Run(0.05f);
  game.AwaitAnswers();
  game.Run(0.05f);
}
