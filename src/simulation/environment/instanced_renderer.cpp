// Lets the mesh beside it be drawn in one call with its like: for what is there in numbers and moves. What
// stands still suits TavikStaticBatch better.
#include "objects/component_entry.h"
#include "picture/visual.h"

class InstancedRenderer : public Component {
  MEMBERS(InstancedRenderer);

 private:
  void FirstFrame() override {
    if (MeshVisual* renderer = Object().Find<MeshVisual>()) renderer->isInstanced = true;
  }
};
COMPONENT(InstancedRenderer);
