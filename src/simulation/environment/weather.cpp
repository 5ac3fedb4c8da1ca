// Snow, embers or dust in the air: the Particles beside it go where the eye goes, and a little ahead of it.
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "picture/camera.h"

class Weather : public Component {
  MEMBERS(Weather);
  static constexpr int order = UpdateOrder::Aids;
  FIELD(float, ahead) = 14;  // metres, since robots outrun what drifts

 private:
  void LateUpdate() override {
    const Camera* camera = Camera::Main();
    if (!camera) return;
    const SceneObject& eye = camera->Object();
    Object().MoveTo({eye.Position() + OnPlane(eye.Ahead(), Up) * ahead, {}});
  }
};
COMPONENT(Weather);
