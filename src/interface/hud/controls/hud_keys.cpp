// The keys of the HUD's screens. Those that drive and shoot are read by the Pilot.
#include "core/screen_state.h"
#include "device/input.h"
#include "hud/chat/chat.h"
#include "hud/hud.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "widgets/focus.h"

class HUDKeys : public Component {
  MEMBERS(HUDKeys);
  static constexpr int order = UpdateOrder::Escape;  // while a list that Escape closes is still open
  FIELD(Ref<SceneObject>, keyHelp);

 private:
  void Update() override {
    HUD& hud = *HUD::Instance;
    const ScreenState& screens = ScreenState::Current();
    const bool hasKeys = !screens.typing && !screens.garageVisible && !KeyboardFocus::IsTyping();
    KeyboardFocus::isTabIgnored = !screens.paused;
    keyHelp->SetActive(hasKeys && !screens.paused && Input::IsDown(Key::L));
    const bool drives = !screens.paused && !screens.garageVisible;
    if (drives && Chat::Instance->Chatting() && Input::WasPressed(Key::Escape)) hud.TogglePause();
    if (!hasKeys) return;
    if (WasEscapePressed() || Input::WasPressed(Key::P)) hud.TogglePause();
    if (screens.paused) return;
    if (Input::WasPressed(Key::Tab)) hud.ToggleScoreboardVisiblity();
    const bool deploys = Input::WasPressed(Key::Space) ||
                         (hud.Stage() == HUDStage::ChoosingSpawn && Input::WasPressed(Key::Return));
    if (deploys && !hud.choosesTeam) hud.RequestRespawn();
    if (Input::WasPressed(Key::F)) hud.UseAbility();
    if (Input::WasPressed(Key::B)) hud.UseAirstrike();
  }

  void Disabled() override { KeyboardFocus::isTabIgnored = false; }
};
COMPONENT(HUDKeys);
