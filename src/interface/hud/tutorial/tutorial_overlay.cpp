// Shows what the tutorial says, and points at what it speaks of.
#include "core/screen_state.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "tutorial/tutorial.h"
#include "widgets/canvas.h"
#include "widgets/image.h"
#include "widgets/label.h"
#include "widgets/panel_motion.h"

// Copies the running tutorial's state onto the screen in LateUpdate: which popup is open, its text
// and picture, and a hint at a side of the screen or at a button. While there is no tutorial, or
// the game is paused or shows scores, the canvas is off and what lies on it is left as it was. A
// press of the popup goes the other way, to Tutorial.
class TutorialOverlay : public Component {
  MEMBERS(TutorialOverlay);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Canvas>, tutorialOverlay);
  FIELD(Ref<SceneObject>, textPopupConfirm);
  FIELD(Ref<SceneObject>, textPopupTimed);
  FIELD(std::vector<Ref<Label>>, textPopupText);
  FIELD(Ref<Image>, popupTimedImage);
  FIELD(Ref<SceneObject>, tutorialCheckmark);
  FIELD(Ref<SceneObject>, leftSideOfScreen);
  FIELD(Ref<SceneObject>, rightSideOfScreen);
  FIELD(Ref<Panel>, tutorialHighlightButton);
  FIELD(Ref<Panel>, weaponButtonSwipe);
  FIELD(Ref<Panel>, shootButton);
  FIELD(Ref<Panel>, aimButton);
  FIELD(Ref<Panel>, turboButton);
  FIELD(Ref<Panel>, weaponButton);

  void TextPopupPressed() {
    if (Tutorial::Instance) Tutorial::Instance->TextPopupPressed();
  }
  OPERATION(TextPopupPressed)

 private:
  void LateUpdate() override {
    const Tutorial* tutorial = Tutorial::Instance;
    // Whoever was destroyed comes back first.
    const bool isShown = tutorial && !ScreenState::Current().paused && !HUD::Instance->ShowsScores() &&
                         (Tutorial::NeedsCursor() || HUD::Instance->Stage() == HUDStage::Driving);
    tutorialOverlay->SetEnabled(isShown);
    // Past here tutorial can't be null, since isShown needs it.
    if (!isShown) return;
    textPopupConfirm->SetActive(tutorial->popup == Tutorial::Popup::Confirm);
    textPopupTimed->SetActive(tutorial->popup == Tutorial::Popup::Timed);
    // IsActive is asked after the line above has set it, so the checkmark follows this frame's
    // popup and not the last one's.
    tutorialCheckmark->SetActive(textPopupTimed->IsActive() && tutorial->isLearnt);
    popupTimedImage->picture = tutorial->Picture();
    for (Label* label : textPopupText) label->text = tutorial->TextPopupMessage();
    // Hints go with timed popups. Otherwise None goes in, which also switches off what the last
    // hint left on.
    PointAt(textPopupTimed->IsActive() ? tutorial->Hint() : TutorialHint::None);
  }

  void PointAt(TutorialHint hint) {
    using enum TutorialHint;
    leftSideOfScreen->SetActive(hint == LeftSide);
    rightSideOfScreen->SetActive(hint == RightSide);
    weaponButtonSwipe->Object().SetActive(hint == WeaponButton);
    // Placed anew in each frame of the hint, so that it follows the button should that move.
    if (hint == WeaponButton) weaponButtonSwipe->PlaceAtPixel(weaponButton->OnScreen().Middle());
    const Panel* button = hint == ShootButton   ? shootButton.Get()
                          : hint == AimButton   ? aimButton.Get()
                          : hint == TurboButton ? turboButton.Get()
                                                : nullptr;
    // A hint that names none of these three buttons leaves the pointer null, which hides the
    // highlight.
    tutorialHighlightButton->Object().SetActive(button);
    if (button) Surround(*button);
  }

  void Surround(const Panel& button) {
    constexpr float Wider = 1.2f;
    // The button's own scale is multiplied in: 100 wide at a scale of 1.5 is 150, which makes the
    // highlight 180.
    tutorialHighlightButton->size = Scale(button.Extent(), button.scale) * Wider;
    tutorialHighlightButton->PlaceAtPixel(button.OnScreen().Middle());
  }
};
COMPONENT(TutorialOverlay);
