#include "device/device.h"
#include "objects/component_entry.h"

// Hides its object on the other kind of device: key caps on a phone, touch buttons on a desktop.
class OnlyOn : public Component {
  MEMBERS(OnlyOn);
  FIELD(DeviceKind, device) = DeviceKind::Desktop;

 private:
  void Enabled() override {
    if (Device::kind != device) Object().SetActive(false);
  }
};
COMPONENT(OnlyOn);
