// Props stand still until they break, so their shadows needn't be drawn anew in every frame.
#include "environment/destructible_object.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "picture/visual.h"

class DisableShadowsOnStatic : public Component {
  MEMBERS(DisableShadowsOnStatic);

 private:
  void FirstFrame() override {
    for (const DestructibleObject* prop : Scenes::AllOf<DestructibleObject>())
      for (Visual* visual : prop->Object().AllBelow<Visual>()) visual->LeaveShadowToMap();
  }
};
COMPONENT(DisableShadowsOnStatic);
