// Shows the airstrike's button for as long as there is one to call.
#include "addons/airstrike.h"
#include "core/screen_state.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"

class AirstrikeButton : public Component {
  MEMBERS(AirstrikeButton);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<SceneObject>, button);
  FIELD(Ref<SceneObject>, inUse);

 private:
  void LateUpdate() override {
    const Airstrike* strike = Airstrike::Instance;
    button->SetActive((strike && strike->IsOffered()) || ScreenState::Current().arrangingHud);
    inUse->SetActive(strike && strike->IsAiming());
  }
};
COMPONENT(AirstrikeButton);
