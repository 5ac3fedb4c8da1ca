// What Escape opens in a match: the settings, and the way back to the main menu.
#include "core/screen_state.h"
#include "matchmaking/network_manager.h"
#include "menus/widgets/screen_helpers.h"
#include "network/room_client.h"
#include "objects/component_entry.h"
#include "objects/reference.h"

class MatchMenu : public Component {
  MEMBERS(MatchMenu);
  static constexpr int order = -1;
  FIELD(Ref<SceneObject>, page);
  FIELD(Ref<SceneObject>, touchControls);

  void Show(bool isShown) {
    page->SetActive(isShown);
    ScreenState::Current().paused = isShown;
  }
  OPERATION(Show)
  void Leave() { NetworkManager::LeaveToMainMenu(); }
  OPERATION(Leave)

 private:
  void Update() override {
    const bool isInMatch = RoomClient::InRoom() && !NetworkManager::Instance->gameLoadingScreenShowing &&
                           !ScreenState::Current().garageVisible;
    touchControls->SetActive(isInMatch && !page->IsActive());
    if (isInMatch ? WasEscapePressed() : page->IsActive()) Show(!page->IsActive());
  }
};
COMPONENT(MatchMenu);
