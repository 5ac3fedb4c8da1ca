/*
 * Ties a collider to the robot above it, and makes child objects that carry a hit box together
 * with the record of the part it stands for.
 */
#include "assembly/player_part_collider.h"

#include "objects/component_entry.h"
#include "physics/collider.h"
#include "robot/player.h"

COMPONENT(PlayerPartCollider);

void PlayerPartCollider::Created() {
  player = Object().FindAbove<Player>();
  collider = Object().Find<Collider>();
  health = startHealth;
}

BoxCollider& PlayerPartCollider::AddHitBox(SceneObject& part, const Box& box, PartType type, int index) {
  SceneObject& object = part.AddChild(std::string(NameOf(type)));
  // The box is given in the space of `part`, so its middle becomes the child's place and the
  // collider needs only a size.
  object.local.position = box.Middle();
  BoxCollider& hitBox = object.Add<BoxCollider>([&](BoxCollider& made) {
    made.size = box.Size();
    made.isHitBox = true;
  });
  object.Add<PlayerPartCollider>([&](PlayerPartCollider& made) {
    made.partType = type;
    made.partIndex = index;
  });
  return hitBox;
}
