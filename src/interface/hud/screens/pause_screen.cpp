// The buttons beside the settings. The match goes on behind them.
#include "camera/free_spectator.h"
#include "core/session.h"
#include "hud/hud.h"
#include "match/team_choice.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "widgets/controls/button.h"

class PauseScreen : public Component {
  MEMBERS(PauseScreen);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Button>, switchTeamButton);
  FIELD(Ref<Button>, freeCameraButton);
  FIELD(Ref<Button>, selfDestructButton);

 private:
  void LateUpdate() override {
    const HUDStage stage = HUD::Instance->Stage();
    const bool isLocked = stage == HUDStage::MatchOver || Session::Current().inTutorial;
    switchTeamButton->isOff = isLocked || !HasTeamChoice();
    freeCameraButton->isOff = isLocked;
    freeCameraButton->isOn = FreeSpectator::Spectating();
    selfDestructButton->isOff = isLocked || stage != HUDStage::Driving;
  }
};
COMPONENT(PauseScreen);
