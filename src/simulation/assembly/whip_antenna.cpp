/*
 * Tilts the antenna in its parent's frame by an angle that eases toward the one the guns call for,
 * and skips the work while the robot has no active turret or isn't shown.
 */
#include "assembly/whip_antenna.h"

#include "assembly/addon_on_vehicle.h"
#include "base/clock.h"
#include "base/easing.h"
#include "objects/component_entry.h"
#include "robot/player.h"

COMPONENT(WhipAntenna);

void WhipAntenna::Created() {
  player = Object().FindAbove<Player>();
}

void WhipAntenna::LateUpdate() {
  constexpr float Height = 1.1f, Springiness = 14, AsGoodAsStill = 0.05f;
  if (!player->activeTurret || !(player->renderersShown || player->isCustomizationPlayer)) return;
  const float wanted = LeanFromGuns(*player, *Object().Parent(), Height);
  // Once this close, the rotation set last stays as it is.
  if (std::fabs(wanted - lean) < AsGoodAsStill) return;
  lean = Damp(lean, wanted, Springiness, Clock::FrameTime());
  const Vector3 away = Inverse(Object().Parent()->WorldRotation()) *
                       (Object().Parent()->Position() - player->activeTurret->Position());
  Object().local.rotation = About(Unit(Cross(Up, OnPlane(away, Up))), lean);
}
