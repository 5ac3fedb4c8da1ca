// Controls that open an address in the browser. "{base}" in one stands for the backend that the game uses.
#include "backend/backend_protocol.h"
#include "base/text.h"
#include "device/device.h"
#include "menus/main/menu_pages.h"
#include "network/server_addresses.h"
#include "objects/component_entry.h"
#include "widgets/controls/button.h"

static void Open(const Component& part, const std::string& address) {
  MenuPages::Around(part).OpenLink(Replaced(address, "{base}", Text(BackendAddress(), BackendFolder)));
}

class OpenURL : public Component {
  MEMBERS(OpenURL);
  FIELD(std::string, url);

  void Open() { ::Open(*this, url); }
  OPERATION(Open)
};
COMPONENT(OpenURL);

// Stands on a button, and may lead elsewhere on a phone.
class openLink : public Component {
  MEMBERS(openLink);
  FIELD(std::string, androidLink);
  FIELD(std::string, otherLink);

  void SetURL(std::string defaultURL, std::string androidURL) {
    otherLink = defaultURL;
    androidLink = androidURL.empty() ? defaultURL : androidURL;
  }
  OPERATION(SetURL)

 private:
  void Created() override {
    Object().Find<Button>()->pressed.Subscribe(*this, [this] {
      const bool isPhone = Device::kind == DeviceKind::Phone;
      ::Open(*this, isPhone && !androidLink.empty() ? androidLink : otherLink);
    });
  }
};
COMPONENT(openLink);
