/*
 * Looks up the places that a gun's shape names and keeps them, along with who carries it.
 */
#include "weapons/weapon_object.h"

#include "objects/component_entry.h"
#include "picture/visual.h"
#include "player/player.h"

COMPONENT(WeaponObject);

void WeaponObject::Bind(Player& carrier, WeaponType type) {
  player = carrier;
  weaponType = type;
  Visual* shape = Object().Find<Visual>();
  const auto node = [&](std::string_view anchor) { return shape ? shape->Node(anchor) : nullptr; };
  muzzle = node("muzzle");
  // Without a shape or such a node the gun's own object serves, so muzzle is never empty.
  if (!muzzle) muzzle = Object();
  ejectPoint = node("ejectPoint");
  adsPoint = node("adsPoint");
  optic = node("optic");
  damagePoint = node("damagePoint");
  beam = node("beam");
  beamEnd = node("beamEnd");
}
