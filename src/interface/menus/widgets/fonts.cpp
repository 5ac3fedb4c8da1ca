/*
 * Changes the fonts of labels, either across all scenes by a table or for one label from the
 * tuning.
 */
#include "menus/widgets/fonts.h"

#include "base/log.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "widgets/label.h"

COMPONENT(FontReplacer);

void FontReplacer::Update() {
  // Lowers the flag as it reads it, so one request makes one pass.
  if (!std::exchange(replace, false)) return;
  int replaced = 0;
  for (Label* label : Scenes::AllOf<Label>(Which::InactiveToo)) {
    // The first matching entry counts, and a label is looked up once per pass: with A to B and B
    // to C, a text in A ends in B.
    const auto found = std::ranges::find(replacementFonts, label->FontName(), &ReplacementFont::oldFont);
    if (found == replacementFonts.end() || found->newFont.empty()) continue;
    label->font = found->newFont;
    replaced++;
  }
  Log::Info(replaced, " texts replaced fonts");
}

// Sets the text beside it in the font that the tuning names as the game's own.
class GameFont : public Component {
  MEMBERS(GameFont);

  void UpdateFont() {
    if (Label* text = Object().Find<Label>()) text->font = GameSettings::Graphics().mainGameFont;
  }
  OPERATION(UpdateFont)

 private:
  void Enabled() override { UpdateFont(); }
};
COMPONENT(GameFont);
