// A campaign bot's home.
#pragma once
#include <optional>

#include "catalogue/part_types.h"
#include "objects/component.h"

class BotSpawnPoint : public Component {
  MEMBERS(BotSpawnPoint);
  FIELD(bool, guardArea) = false;            // its bot keeps to the target
  std::optional<MovementType> movementType;  // of its bot; without one it is drawn
  Vector3 target;                            // wanders about the point

  static void PlaceThoseOfMap(SceneObject& parent);

 private:
  void Created() override;
  void MoveTarget();
};
