// Shows which way a throw would take, and where it would come down. Whoever aims one keeps writing it here.
#pragma once
#include <optional>

#include "objects/component.h"
#include "objects/update_order.h"

class LineRibbon;
class Visual;

class ThrowPath : public Component {
  MEMBERS(ThrowPath);
  static constexpr int order = UpdateOrder::Aids;
  Vector3 origin, velocity;
  float gravityMultiplier = 1;  // of what falls as grenades do
  float sphereScale = 1;        // of the mark on the ground

  static ThrowPath& Current();
  void Show() { Object().SetActive(true); }
  static void Hide();
  std::optional<Vector3> EndPoint() const;  // none where it leads into the sky, or isn't laid yet

 private:
  Ref<LineRibbon> line;
  Ref<Visual> mark;

  void Created() override;
  void LateUpdate() override;
  void Disabled() override;
};
