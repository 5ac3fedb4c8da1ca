// The lens of a scope: one's own hangs before the eye that looks
// through it, others' give themselves away by their glint.
#pragma once
#include "objects/component.h"
#include "objects/update_order.h"

class Particles;

class Optic : public Component {
  MEMBERS(Optic);
  static constexpr int order = UpdateOrder::GunLooks;
  FIELD(float, distanceFromCamera) = 2;
  bool isOwn = false, active = false;

 private:
  Ref<Particles> renderer;

  void Created() override;
  void LateUpdate() override;
};
