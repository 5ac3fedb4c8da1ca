#include "core/graphics_settings.h"

#include <algorithm>

#include "core/ui_settings.h"
#include "objects/game.h"
#include "objects/per_game.h"
#include "picture/display.h"
#include "picture/quality.h"

namespace {
constexpr std::string_view Concerned[] = {"GRAPHICS", "SCREEN_RESOLUTION_PERCENTAGE", "TARGET_FPS_DROPDOWN",
                                          "30_FPS"};
constexpr int FramesForEachOption = 30;

// The platform outlives a game, and the next one must find it as it was.
struct PlatformBefore {
  const Quality quality = Quality::current;
  const int targetFrameRate = Game::targetFrameRate;
  ~PlatformBefore() {
    Quality::current = quality;
    Game::targetFrameRate = targetFrameRate;
  }
};

struct Watcher : Mortal {
  Watcher() {
    Game::opened.Tell(*this, GraphicsSettings::ApplyGraphicsSetting);
    UISettings::changed.Tell(*this, [](const std::string& name) {
      if (std::ranges::count(Concerned, name) > 0) GraphicsSettings::ApplyGraphicsSetting();
    });
  }
} watcher;
}  // namespace

GraphicsSetting GraphicsSettings::CurrentGraphicsSetting() {
  return static_cast<GraphicsSetting>(UISettings::Current().graphics);
}

void GraphicsSettings::ApplyGraphicsSetting() {
  PerGame<PlatformBefore>();
  const UISettings& chosen = UISettings::Current();
  Quality::current = Quality::Of(static_cast<QualityLevel>(chosen.graphics));
  if (chosen.screenResolutionPercentage > 0)
    Quality::current.renderScale = std::min(Quality::current.renderScale, chosen.screenResolutionPercentage);

  Game::targetFrameRate = FramesForEachOption * (chosen.only30Fps ? 1 : chosen.targetFpsDropdown + 1);
  if (Display::IsOpen()) Display::SetWaitsForScreen(false);  // the frame limit sets the pace
}
