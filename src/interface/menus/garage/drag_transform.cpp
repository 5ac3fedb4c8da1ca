// Turns what a preview shows as the pointer drags over its picture.
#include "base/easing.h"
#include "menus/garage/camera_pan.h"
#include "objects/component_entry.h"
#include "objects/reference.h"

class DragTransform : public PointerListener {
  MEMBERS(DragTransform);
  FIELD(Ref<SceneObject>, xAxisToRotate);  // tilts
  FIELD(Ref<SceneObject>, yAxisToRotate);  // within it, turns
  FIELD(Vector2, xAxisLimits){-89, 89};
  FIELD(Ref<SceneObject>, childTransform);  // held still meanwhile, if it turns by itself

  Dragging Drags() const override { return Dragging::AtOnce; }
  void Dragged(const PointerMove& move) override {
    const Vector2 degrees = CameraPan::DegreesOf(move);
    const float pitch = NormalizeAngle(EulerOf(xAxisToRotate->local.rotation).x) - degrees.y;
    xAxisToRotate->local.rotation = Euler({Clamp(pitch, xAxisLimits.x, xAxisLimits.y), 0, 0});
    yAxisToRotate->local.rotation = Unit(yAxisToRotate->local.rotation * About(Up, -degrees.x));
    childTransform->local.rotation = {};
  }
};
COMPONENT(DragTransform);
