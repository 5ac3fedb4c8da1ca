// The glow behind another living robot, by which it stands out from ground of its own colour.
#pragma once
#include "objects/component.h"
#include "objects/update_order.h"

class MeshVisual;
class Player;

class PlayerVisiblitiyThing : public Component {
  MEMBERS(PlayerVisiblitiyThing);
  static constexpr int order = UpdateOrder::Effects;  // after the camera
  Vector3 dimensions;

 private:
  Ref<Player> player;
  Ref<MeshVisual> renderer;

  void FirstFrame() override;
  void LateUpdate() override;
};
