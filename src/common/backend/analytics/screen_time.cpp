/*
 * Books each frame's time to one kind of screen. During Update the visible screens bid through
 * OnScreen, and LateUpdate then adds the frame to the winner and opens the bidding anew.
 */
#include "backend/analytics/screen_time.h"

#include "base/clock.h"
#include "device/input.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "widgets/panel.h"

COMPONENT(AnalyticsManager);

class AnalyticsScreen : public Component {
  MEMBERS(AnalyticsScreen);
  FIELD(ScreenType, screenType){};
  FIELD(int, priority) = 0;
  FIELD(bool, onlyUnderPointer) = false;  // for a part of a larger screen

 private:
  void Update() override {
    if (!onlyUnderPointer || Panel::Of(Object()).Holds(Input::Mouse()))
      AnalyticsManager::OnScreen(screenType, priority);
  }
};
COMPONENT(AnalyticsScreen);

namespace {
struct ScreenTimes {
  std::map<ScreenType, double> timeInScreens;
  ScreenType currentScreenType = ScreenType::None;
  int topPriority = 0;
};
}  // namespace

void AnalyticsManager::OnScreen(ScreenType screenType, int priority) {
  ScreenTimes& times = PerGame<ScreenTimes>();
  // With <= the first of equal bids stays.
  if (priority <= times.topPriority) return;
  times.currentScreenType = screenType;
  times.topPriority = priority;
}

float AnalyticsManager::GetScreenTime(ScreenType screenType) {
  // A screen not seen yet is entered with 0.
  return static_cast<float>(PerGame<ScreenTimes>().timeInScreens[screenType]);
}

void AnalyticsManager::LateUpdate() {
  ScreenTimes& times = PerGame<ScreenTimes>();
  times.timeInScreens[times.currentScreenType] += Clock::FrameTime();
  // Below the default priority of 0, so that such a screen can win the next frame. The type is
  // kept for frames without a bid.
  times.topPriority = -1;
}
