/*
 * Turns the player's graphics settings, the tuning and the start option into the platform's
 * current quality and frame rate. The watcher applies them when a game opens, when tuning values
 * change and when a concerned setting changes. Each time ApplyGraphicsSetting rebuilds the whole
 * result, so nothing from an earlier level lingers. A level given for this run goes before the
 * stored one until the player picks another.
 */
#include "core/graphics_settings.h"

#include <algorithm>

#include "base/store.h"
#include "core/setting_description.h"
#include "core/ui_settings.h"
#include "objects/game.h"
#include "objects/per_game.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/tuning_download.h"

namespace {
// Names whose change calls ApplyGraphicsSetting. A setting newly read there belongs in this list
// too, or its change would wait for the next occasion.
constexpr std::string_view Concerned[] = {"GRAPHICS", "TEXTURE_QUALITY", "SCREEN_RESOLUTION_PERCENTAGE",
                                          "TARGET_FPS_DROPDOWN", "30_FPS"};
constexpr int FramesForEachOption = 30;

// The platform outlives a game, and the next one must find it as it was.
struct PlatformBefore {
  // Both values are taken when the object is made, so it must exist before the first change to
  // either.
  const Quality quality = Quality::current;
  const int targetFrameRate = Game::targetFrameRate;
  ~PlatformBefore() {
    Quality::current = quality;
    Game::targetFrameRate = targetFrameRate;
  }
};

const bool qualityIsEntered =
    StartOption::Enter({"--quality", "LEVEL", "of the picture for this run: High, Medium or Low",
                        [](StartOptions& options, const std::string& value) {
                          options.others.emplace("--quality", value);
                          // False for a word that names no level.
                          return EnumeratorOf<GraphicsSetting>(value).has_value();
                        }});

// Until the player chooses another.
struct LevelOfThisRun {
  std::optional<GraphicsSetting> level =
      EnumeratorOf<GraphicsSetting>(Game::Options().Last("--quality").value_or(""));
};

const std::string PictureSize = "SCREEN_RESOLUTION_PERCENTAGE";

bool IsChosen(const std::string& setting) {
  return PlainStore().Has(UISettings::GetPrefsKeyForSetting(setting));
}

// Suits both the level and the device.
float UsualPictureSize(int level) {
  // The smaller of two sizes: a level at 1 on a device whose default is 0.7 gives 0.7. Without a
  // described setting the level alone decides.
  const float ofLevel = Quality::Of(static_cast<QualityLevel>(level)).renderScale;
  const SettingDescription* setting = SettingDescription::Named(PictureSize);
  return setting ? std::min(ofLevel, setting->Default().As<float>().value_or(1)) : ofLevel;
}

// Each level brings its own, and the player may then change that.
void SuitPictureSize() {
  UISettings::Set(PictureSize, UsualPictureSize(UISettings::Current().graphics));
}

// Without a graphics card, the usual level would be too slow even to find the settings.
void Begin() {
  if (Display::IsSlow() && !IsChosen("GRAPHICS") && !GraphicsSettings::IsSetForThisRun())
    UISettings::Set("GRAPHICS", GraphicsSetting::Low);
  // Built anew, which reads the option from the game that has just opened.
  PerGame<LevelOfThisRun>() = {};
  // A stored level without a stored size gets the size that suits it; a size the player has stored
  // is left alone.
  if (IsChosen("GRAPHICS") && !IsChosen(PictureSize)) SuitPictureSize();
  GraphicsSettings::ApplyGraphicsSetting();
}

struct Watcher : Trackable {
  Watcher() {
    Game::opened.Subscribe(*this, Begin);
    TuningDownload::valuesChanged.Subscribe(*this, GraphicsSettings::ApplyGraphicsSetting);
    UISettings::changed.Subscribe(*this, [](const std::string& name) {
      if (name == "GRAPHICS") {
        // Cleared before anything is applied, or the run's level would still hide the player's new
        // choice.
        PerGame<LevelOfThisRun>().level.reset();
        SuitPictureSize();
      }
      if (std::ranges::count(Concerned, name) > 0) GraphicsSettings::ApplyGraphicsSetting();
    });
  }
} watcher;
}  // namespace

GraphicsSetting GraphicsSettings::CurrentGraphicsSetting() {
  const auto chosen = static_cast<GraphicsSetting>(UISettings::Current().graphics);
  return PerGame<LevelOfThisRun>().level.value_or(chosen);
}

bool GraphicsSettings::IsSetForThisRun() {
  return PerGame<LevelOfThisRun>().level.has_value();
}

void GraphicsSettings::ApplyGraphicsSetting() {
  // Called for its effect: it notes the old values, so it has to stay ahead of the assignments
  // below.
  PerGame<PlatformBefore>();
  const UISettings& chosen = UISettings::Current();
  // Replaces the whole Quality, so the single figures must be set after it. The cast needs both
  // enumerations to number their levels alike.
  Quality::current = Quality::Of(static_cast<QualityLevel>(CurrentGraphicsSetting()));
  Quality::current.textureHalvings = chosen.textureQuality;
  const GameGraphicsSettings& tuning = GameSettings::Graphics();
  if (const GraphicsSettingsDetails* details = tuning.GetGraphicsSettingsDetails(CurrentGraphicsSetting()))
    Quality::current.particleShare = details->particleEmissionCountMultiplier;
  Quality::current.interfaceBias = tuning.spritesMipmapBias;
  // An empty curve in the tuning leaves the level's own in place.
  if (!tuning.vtSizeVsDistance.IsEmpty()) Quality::current.vtSizeVsDistance = tuning.vtSizeVsDistance;
  if (!tuning.vtSizeVsDistance256.IsEmpty())
    Quality::current.vtSizeVsDistance256 = tuning.vtSizeVsDistance256;
  // One that merely came with the chosen level isn't meant for that of this run.
  const float pictureSize = chosen.screenResolutionPercentage;
  // Say the stored level usually has size 1 and this run's level 0.5. A stored size of 1 then
  // counts as the level's and becomes 0.5, while 0.8 counts as the player's and stays.
  Quality::current.renderScale = pictureSize == UsualPictureSize(chosen.graphics)
                                     ? UsualPictureSize(static_cast<int>(CurrentGraphicsSetting()))
                                     : pictureSize;

  // The 30 FPS switch beats the list, whose places 0, 1 and 3 give 30, 60 and 120.
  Game::targetFrameRate = FramesForEachOption * (chosen.only30Fps ? 1 : chosen.targetFpsDropdown + 1);
  if (Display::IsOpen()) Display::SetWaitsForScreen(false);  // the frame limit sets the pace
}
