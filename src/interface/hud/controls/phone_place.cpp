#include "base/log.h"
#include "device/device.h"
#include "objects/component_entry.h"
#include "widgets/panel.h"

// Moves a panel out of the thumbs' way on a phone.
class PhonePlace : public Component {
  MEMBERS(PhonePlace);
  FIELD(std::string, at);

 private:
  void Created() override {
    if (Device::kind == DeviceKind::Phone && !Panel::Of(Object()).PlaceAs(at))
      Log::Warning(Object().name, " has no such place: ", at);
  }
};
COMPONENT(PhonePlace);
