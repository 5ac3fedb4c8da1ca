// Lets the operator's tuning colour the interface and say how lively its buttons are.
#include "objects/component_entry.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/tuning_download.h"
#include "widgets/controls/pressable.h"
#include "widgets/graphic.h"

// In the order of the tuned colours.
ENUMERATION(UIElementType, HUDIcon, HUDButtonBG, HUDIconInUse, Hangar_ButtonBG, Hangar_ButtonText,
            Hangar_TextBG);

// Colours the graphic beside it from two tuned lists, for rest and for pressed, whenever it is
// enabled or new tuning arrives.
class UIElement : public Component {
  MEMBERS(UIElement);
  FIELD(UIElementType, uiElementType){};
  // Below zero keeps the tuned alpha; 0 is a real value and makes the resting colour invisible.
  FIELD(float, alphaOverride) = -1;

 private:
  void Created() override { TuningDownload::valuesChanged.Subscribe(*this, &UIElement::Refresh); }
  void Enabled() override { Refresh(); }

  void Refresh() {
    const GameGraphicsSettings& tuning = GameSettings::Graphics();
    const size_t place = static_cast<size_t>(uiElementType);
    // Both lists must reach this place, or the graphic keeps its colours. With five entries,
    // Hangar_TextBG at place 5 is skipped.
    if (place >= tuning.uiElementColors.size() || place >= tuning.uiElementColorsPressed.size()) return;
    Graphic& graphic = *Object().Find<Graphic>();
    Color color = tuning.uiElementColors[place];
    if (alphaOverride >= 0) color.a = alphaOverride;
    graphic.color = Tint(color);
    graphic.states.pressed = Tint(tuning.uiElementColorsPressed[place]);
    Pressable* button = Object().Find<Pressable>();
    // Other types keep their own scale when pressed, as does a graphic with no Pressable beside
    // it.
    if (button && uiElementType == UIElementType::HUDButtonBG)
      button->pressedScale = tuning.buttonSizeDeltaScaleWhenPressed;
  }
};
COMPONENT(UIElement);

// Sets values that all Pressables share, so one of these serves the whole interface.
class ButtonTuning : public Component {
  MEMBERS(ButtonTuning);

 private:
  void Created() override {
    TuningDownload::valuesChanged.Subscribe(*this, Apply);
    // The subscription hears only later changes, so the present values are applied here.
    Apply();
  }
  static void Apply() {
    const GameGraphicsSettings& tuning = GameSettings::Graphics();
    Pressable::colorLerpSpeed = tuning.buttonColorLerpSpeed;
    Pressable::sizeLerpSpeed = tuning.buttonSizeLerpSpeed;
    Pressable::secondsUntilNormal = tuning.delayForButtonToGoBackToNormal;
  }
};
COMPONENT(ButtonTuning);
