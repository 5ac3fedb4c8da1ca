// Lets the tuning, and so a backend, colour the interface.
#include "core/colors.h"
#include "objects/component_entry.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "widgets/theme.h"

// Copies tuned colours into the theme's named ones every frame, so new tuning shows without a
// signal.
class TunedColors : public Component {
  MEMBERS(TunedColors);

 private:
  static void Use(const char* name, Color color) {
    // A fully transparent colour counts as not given and leaves the theme's own.
    if (color.a > 0) Theme::Recolor(name, color);
  }

  static void UseSecond(const char* name, const std::vector<Color>& colors) {
    // Lists shorter than two change nothing.
    if (colors.size() > 1) Use(name, colors[1]);
  }

  void Update() override {
    const GameGraphicsSettings& tuned = GameSettings::Graphics();
    Use("gold", Colors::Current().goldColor);
    Use("human", tuned.humanHUDColor);
    Use("alien", tuned.alienHUDColor);
    UseSecond("human2", tuned.humanHangarColors);
    UseSecond("alien2", tuned.alienHangarColors);
    Use("ink3", tuned.mainMenuColors.front());
    UseSecond("ink", tuned.mainMenuColors);
  }
};
COMPONENT(TunedColors);
