// Puts the player's own robot before the camera of the main menu.
#include "assembly/player_customization.h"
#include "core/screen_state.h"
#include "objects/component_entry.h"
#include "objects/reference.h"
#include "picture/camera.h"
#include "player/player.h"

class MenuStage : public Component {
  MEMBERS(MenuStage);
  FIELD(Ref<Player>, robot);
  FIELD(Ref<Camera>, camera);

 private:
  bool isShown = false;

  // The robot is fitted anew after each visit to the garage.
  void Update() override {
    const ScreenState& screens = ScreenState::Current();
    if (isShown == !screens.garageVisible) return;
    isShown = !isShown;
    camera->SetEnabled(isShown);
    if (!isShown) return;
    robot->team = screens.garageTeam;
    robot->playerCustomization->ResetToSaved(robot->team);
  }
};
COMPONENT(MenuStage);
