// The real main menu, with flat yards in place of the maps so that they load at once.
#pragma once
#include "support/screen.h"
#include "support/test_menu.h"
#include "tutorial/tutorial.h"

inline void AcceptPrivacy() {
  TypeInto("Privacy/Window/Age/Field", "30");
  if (IsOnScreen("Keyboard/Last/Done")) {
    Click("Keyboard/Last/Done");
    FeedFrame({});
  }
  Click("Privacy/Window/Accept");
}

// Comes back once the backend has answered all that the menu
// asks at first. Only a newcomer is offered the tutorial.
inline void OpenMainMenu(EmptyGame& game, bool isNewcomer = false) {
  if (!isNewcomer) Tutorial::SetTutorialCompleted();
  for (const MapDescription& map : std::vector(Gamemodes::Maps())) PutFlatYard(game, map.name);
  game.Load("Main");
  game.Run(0.05f);
  game.AwaitAnswers();
  game.Run(0.05f);
}
