// The keys of the HUD's screens. Those that drive and shoot are read by the Pilot.
#include "base/clock.h"
#include "core/screen_state.h"
#include "device/input.h"
#include "hud/chat/chat.h"
#include "hud/hud.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "objects/game.h"
#include "widgets/focus.h"

// A tap of the key switches something on or off; held, the key shows it for as long. It may be let go while
// the chat or the garage has the keys.
class ShowingKey {
 public:
  explicit ShowingKey(Key key) : key(key) {}
  bool Switches(bool isShown) {
    constexpr double TapSeconds = 0.25;
    if (Input::WasPressed(key)) {
      timePressed = Clock::Unscaled();
      return isHeld = true;
    }
    if (Input::IsDown(key) || !std::exchange(isHeld, false)) return false;
    return isShown && Clock::Unscaled() - timePressed > TapSeconds;
  }

 private:
  Key key;
  double timePressed = 0;
  bool isHeld = false;
};

class HUDKeys : public Component {
  MEMBERS(HUDKeys);
  FIELD(Ref<SceneObject>, keyHelp);

 private:
  ShowingKey scores{Key::Tab}, help{Key::L};

  void Update() override {
    HUD& hud = *HUD::Instance;
    const ScreenState& screens = ScreenState::Current();
    const bool hasKeys = !screens.typing && !screens.garageVisible && !KeyboardFocus::IsTyping();
    KeyboardFocus::isTabIgnored = !screens.paused;
    const bool showsHelp = keyHelp->IsActive();
    keyHelp->SetActive(hasKeys && !screens.paused && help.Switches(showsHelp) != showsHelp);
    const bool drives = !screens.paused && !screens.garageVisible;
    if (drives && Chat::Instance->Chatting() && Input::WasPressed(Key::Escape)) hud.TogglePause();
    if (!hasKeys) return;
    if (WasPressedOnPage(Key::Escape) || WasPressedOnPage(Key::P)) hud.TogglePause();
    if (screens.paused) return;
    const bool isForStatistics =
        Input::IsDown(Key::LeftShift) && Game::Options().Last("--network-statistics");
    if (!isForStatistics && scores.Switches(hud.ShowsScores())) hud.ToggleScoreboardVisiblity();
    const bool deploys = Input::WasPressed(Key::Space) ||
                         (hud.Stage() == HUDStage::ChoosingSpawn && Input::WasPressed(Key::Return));
    if (deploys && !hud.choosesTeam) hud.RequestRespawn();
    if (Input::WasPressed(Key::F)) hud.UseAbility();
    if (Input::WasPressed(Key::B)) hud.UseAirstrike();
  }

  void Disabled() override { KeyboardFocus::isTabIgnored = false; }
};
COMPONENT(HUDKeys);
