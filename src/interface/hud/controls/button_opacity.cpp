#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "device/device.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "widgets/panel.h"

// On what a phone's player presses. It lies over the view, and some want to see more of that.
class ButtonOpacity : public Component {
  MEMBERS(ButtonOpacity);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<PanelGroup>, fade);

 private:
  void LateUpdate() override {
    if (Device::kind == DeviceKind::Phone)
      fade->alpha = ScreenState::Current().arrangingHud ? 1 : UISettings::Current().buttonOpacity;
  }
};
COMPONENT(ButtonOpacity);
