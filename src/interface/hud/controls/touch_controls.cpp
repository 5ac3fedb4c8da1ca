// Shows those of a phone's controls that do something just now.
#include "catalogue/movement.h"
#include "core/colors.h"
#include "core/screen_state.h"
#include "hud/aim/aiming_overlay.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "locomotion/turbo.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "widgets/controls/button.h"
#include "widgets/image.h"

// Switches the groups of touch controls on and off each frame by the HUD's stage, and colours and
// fills the turbo button from the robot's state. Arranging the HUD overrides most of the
// conditions, so that controls which are useless just now can still be seen. The groups that
// depend on the stage are settled first; what needs the robot comes after the check for one and
// keeps its last state without it.
class TouchControls : public Component {
  MEMBERS(TouchControls);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<SceneObject>, moving);  // also of the free camera
  FIELD(Ref<SceneObject>, fighting);
  FIELD(Ref<SceneObject>, land);  // ends the free camera
  FIELD(Ref<SceneObject>, corner);
  FIELD(Ref<SceneObject>, jumpButton);
  FIELD(Ref<Button>, aimButton);
  FIELD(Ref<Image>, turboButtonImage);
  FIELD(Ref<Image>, turboRing);
  FIELD(Ref<SceneObject>, zoom);

 private:
  // A robot whose delay is 100 seconds or more counts as one that cannot jump, and gets no button
  // for it.
  static constexpr float NeverJumpsFrom = 100;  // seconds between jumps

  void LateUpdate() override {
    const ScreenState& screens = ScreenState::Current();
    const HUD& hud = *HUD::Instance;
    const bool drives = hud.Stage() == HUDStage::Driving, flies = hud.Stage() == HUDStage::FreeCamera;
    const bool arranges = screens.arrangingHud;
    corner->SetActive((!screens.paused || arranges) && !screens.matchEndVisible);
    moving->SetActive(((drives || flies) && !hud.IsFightCovered()) || arranges);
    fighting->SetActive(drives || arranges);
    // Unlike the other groups this one hides while the HUD is being arranged. It also needs a
    // robot of the player's own.
    land->SetActive(flies && !arranges && Player::LocalPlayer);
    if (!Player::LocalPlayer) return;
    const Movement& movement = *Player::LocalPlayer->movement;
    // The free camera has the button whatever the robot's own movement allows.
    jumpButton->SetActive(flies || arranges ||
                          (movement.jumpMultiplier > 0 && movement.delayBeforeCanJump < NeverJumpsFrom));
    aimButton->isOn = Player::LocalPlayer->aiming;
    zoom->SetActive(Player::LocalPlayer->aiming && !SightInUse(*Player::LocalPlayer));  // which has its own
    turboButtonImage->color = Player::LocalPlayer->turboInUse
                                  ? Colors::Current().enemyColor
                                  : GameSettings::Graphics().uiElementColors.front();
    turboRing->share = ShareOfMost(Turbo::Current().TurboRemaining(), Turbo::Current().MaxTurbo);
  }
};
COMPONENT(TouchControls);
