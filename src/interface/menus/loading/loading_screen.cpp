// Covers the way into a map with its picture, and the way back to the menu with a plain screen.
#include "backend/analytics/screen_time.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "matchmaking/network_manager.h"
#include "menus/loading/map_picture.h"
#include "objects/component_entry.h"
#include "objects/reference.h"
#include "objects/update_order.h"
#include "picture/display.h"
#include "picture/texture.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"
#include "widgets/bar_gauge.h"
#include "widgets/image.h"
#include "widgets/label.h"
#include "widgets/panel.h"

// Show fills the canvas and puts it up when the NetworkManager announces a map. From then on
// LateUpdate follows the manager's progress, and fades the canvas out once the manager no longer
// wants it. The screen for the way back to the menu just follows a flag.
class LoadingScreen : public Component {
  MEMBERS(LoadingScreen);
  static constexpr int order = UpdateOrder::Hud;
  FIELD(Ref<PanelGroup>, loadingCanvasGroup);
  FIELD(Ref<SceneObject>, mainMenuLoadingGO);
  FIELD(Ref<SceneObject>, hardcoreOverlay);
  FIELD(Ref<Image>, mapImage);
  FIELD(Ref<Label>, mapText);
  FIELD(Ref<Label>, mapGeoSettingText);
  FIELD(Ref<Label>, yearText);
  FIELD(Ref<Label>, tipText);
  FIELD(Ref<Label>, loadingPercentage);
  FIELD(Ref<BarGauge>, loadingSlider);
  FIELD(std::vector<std::string>, tips);

 private:
  static constexpr float FadeSeconds = 0.3f;
  // The progress comes in a few steps; the bar glides after it.
  static constexpr float BarSpeed = 0.55f, BarSpeedAtEnd = 1.5f;
  static constexpr int ScreenPriority = 100;

  void Created() override { NetworkManager::loadingMap.Subscribe(*this, &LoadingScreen::Show); }

  void Show(const std::string& map, bool hardcore) {
    const MapDescription* known = Gamemodes::MapNamed(map);
    // A map that isn't known appears under the name it came with, and its other texts keep their
    // defaults.
    const MapDescription description = known ? *known : MapDescription{.visibleName = map};
    mapText->Say(description.visibleName);
    mapGeoSettingText->Say(description.mapGeographicalSetting);
    yearText->Say(description.yearText);
    tipText->Say(OneOf(tips));
    hardcoreOverlay->SetActive(hardcore);
    mapImage->texture = Display::IsOpen() ? PictureOfMap(map) : nullptr;
    // Without a texture the image is switched off, so that no blank picture covers the screen.
    mapImage->SetEnabled(mapImage->texture != nullptr);
    // The last run left the bar advanced and the alpha at 0. Setting both also breaks off a fade
    // still under way.
    loadingSlider->share = 0;
    loadingCanvasGroup->alpha = 1;
    loadingCanvasGroup->Object().SetActive(true);
  }

  void LateUpdate() override {
    const NetworkManager& manager = *NetworkManager::Instance;
    // Stands before the early return, because the menu screen shows without the map canvas.
    mainMenuLoadingGO->SetActive(manager.mainMenuLoading);
    if (!loadingCanvasGroup->Object().IsActive()) return;
    ShowProgress(manager.levelLoadingProgress);
    if (manager.gameLoadingScreenShowing)
      AnalyticsManager::OnScreen(ScreenType::LoadingScreen, ScreenPriority);
    else
      FadeOut();
  }

  void ShowProgress(float progress) {
    const float speed = progress < 1 ? BarSpeed : BarSpeedAtEnd;
    // At 0.55 a second a full bar takes about 1.8 seconds. Once the progress is 1 it hurries: from
    // 0.4 the rest takes 0.6 / 1.5 = 0.4 seconds. Unscaled time keeps it moving when the game's
    // time is slowed or stopped.
    loadingSlider->share = Toward(loadingSlider->share, progress, speed * Clock::UnscaledFrameTime());
    // The cast cuts off fractions, so 99.9 still reads 99%.
    loadingPercentage->text = Text(static_cast<int>(loadingSlider->share * 100), "%");
  }

  void FadeOut() {
    float& alpha = loadingCanvasGroup->alpha;
    // A frame of 0.03 seconds takes away a tenth, so the fade lasts 0.3 seconds at whatever frame
    // rate.
    alpha = Toward(alpha, 0.f, Clock::UnscaledFrameTime() / FadeSeconds);
    if (alpha > 0) return;
    loadingCanvasGroup->Object().SetActive(false);
    // PictureOfMap holds its textures weakly, so letting go here allows the large picture to be
    // freed.
    mapImage->texture = nullptr;
  }
};
COMPONENT(LoadingScreen);
