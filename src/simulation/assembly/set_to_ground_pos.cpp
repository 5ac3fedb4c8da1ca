/*
 * Compares the marker's height with the ground's, both in the space of `playerObjects`, and moves
 * the marker's parent by the difference.
 */
#include "assembly/set_to_ground_pos.h"

#include "base/log.h"
#include "objects/component_entry.h"
#include "picture/visual.h"
#include "robot/player.h"

COMPONENT(SetToGroundPos);

void SetToGroundPos::UpdateGroundPos() {
  const Player* robot = Object().FindAbove<Player>();
  Visual* shape = Object().Find<Visual>();
  const SceneObject* marker = shape ? shape->Node("transformOnGround") : nullptr;
  if (!robot || !marker) return;
  SceneObject& piece = *marker->Parent();
  const float ground = robot->calculatedGunYPosition - robot->gunHeightFromGround;
  Log::Info("GROUND AT Y ", ground);
  const float height = robot->playerObjects->ToLocal(marker->Position()).y;
  // A local position is in the parent's units: 0.4 too high under a scale of 2 means moving down
  // by 0.2.
  piece.local.position.y += (ground - height) / piece.Parent()->WorldScale().y;
}
