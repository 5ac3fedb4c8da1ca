// The garage, opened as the game does, and an account to shop with.
#pragma once
#include "assembly/player_customization.h"
#include "backend/account/account_manager.h"
#include "base/store.h"
#include "catalogue/player_customizables.h"
#include "menus/garage/customize_screen.h"
#include "objects/scene.h"
#include "robot/player.h"
#include "support/screen.h"
#include "support/test_game.h"
#include "widgets/controls/scroll_panel.h"

inline void LoadGarage(EmptyGame& game) {
  Scenes::Load("CustomizeScene", Beside);
  game.Run(2 * game.frameTime);
}

inline void OpenGarage(EmptyGame& game) {
  LoadGarage(game);
  CustomizeScreen::SetVisible(true);
  game.Run(0.2f);
}

// Lets the list come to rest first, as a person would.
inline void ChoosePart(EmptyGame& game, const std::string& name) {
  Panel& card = PanelAt("Rows/" + name);
  card.Object().FindAbove<ScrollPanel>()->Reveal(card);
  game.Run(0.6f);
  Click("Rows/" + name);
  game.Run(0.6f);
}

inline void ReachRank(int rank) {
  SealedStore().Write("xp", AccountManager::XPForRank(rank));
}

// By an account that is known, with the rank that any part asks for.
template <class... Ids>
void Own(Ids... ids) {
  ReachRank(12);
  AccountState::Current().accountInfo.id = 1;
  (AccountState::Current().accountInfo.unlockedCustomizables.push_back(
       PlayerCustomizables::Get(ids).FullIdentifier()),
   ...);
}

inline const std::string& NameIn(const Player& robot, CustomizationType kind, int slot = 0) {
  return robot.playerCustomization->Slot(kind, slot)->playerCustomizable->name;
}

inline const std::string& Worn(CustomizationType kind, int slot = 0) {
  return NameIn(CustomizeScreen::Instance->Robot(), kind, slot);
}
