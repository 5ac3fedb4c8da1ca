// What a person sees who has looked into a flash grenade.
#include "camera/dazzle.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "widgets/panel.h"

class LensFlash : public Component {
  MEMBERS(LensFlash);
  static constexpr int order = UpdateOrder::Hud;
  FIELD(Ref<SceneObject>, white);
  FIELD(Ref<PanelGroup>, fade);

 private:
  void LateUpdate() override {
    fade->alpha = Dazzle::Current().Opacity();
    white->SetActive(fade->alpha > 0);
  }
};
COMPONENT(LensFlash);
