// Keeps a panel that spans the screen clear of a phone's notch.
#include "device/device.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "widgets/panel.h"

class SafeAreaParent : public Component {
  MEMBERS(SafeAreaParent);

 private:
  Vector2 lastResolution;

  void Update() override {
    if (std::exchange(lastResolution, Display::Size()) == Display::Size()) return;
    const SafeArea safe = Device::Safe();
    // A quarter on each side, not half: the screens have margins of their own.
    const float inset = (1 - (safe.high.x - safe.low.x) / lastResolution.x) / 4;
    Panel& panel = *Object().Find<Panel>();
    panel.anchorLow.x = inset;
    panel.anchorHigh.x = 1 - inset;
  }
};
COMPONENT(SafeAreaParent);
