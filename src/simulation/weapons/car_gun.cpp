/*
 * Fits a gun into its slot and keeps the slot's references in step with it. Choosing a type sets
 * the customization; Fitted then reads the weapon back from it, and binds and gives a hitbox to
 * the spawned model if there is one. An empty slot holds the catalogue's None, so the weapon is
 * set from creation on.
 */
#include "weapons/car_gun.h"

#include "assembly/player_part_collider.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "objects/component_entry.h"
#include "physics/collider.h"
#include "picture/visual.h"
#include "player/player.h"
#include "weapons/weapon_object.h"

COMPONENT(CarGun);

void CarGun::Created() {
  CustomizedPart::Created();
  weapon = &PlayerCustomizables::Get(WeaponType::None);
}

void CarGun::SetWeaponType(WeaponType type) {
  SetCustomization(PlayerCustomizables::Get(type));
}

void CarGun::Fitted() {
  weapon = static_cast<const Weapon*>(playerCustomizable);
  weaponType = WeaponType(weapon->customizationID);
  if (slotNumber == player->activeCarGunIndex) player->activeWeaponType = weaponType;
  // What belonged to the previous gun is cleared before the early return, or an empty slot would
  // still point to it.
  gunReadyToAim = false;
  weaponObject = nullptr;
  gunHitbox = nullptr;
  if (!spawnedObject) return;

  weaponObject = spawnedObject->Find<WeaponObject>();
  if (!weaponObject) weaponObject = spawnedObject->Add<WeaponObject>();
  weaponObject->Bind(*player, weaponType);
  if (const Visual* shape = Shape(); shape && shape->Whole())
    gunHitbox = PlayerPartCollider::AddHitBox(*spawnedObject, shape->Whole()->bounds, PartType::Gun,
                                              FirstGunPart + slotNumber);
}

void CarGun::SetPositionAsDefault() {
  defaultPosition = Object().local.position;
  turretDefaultLocalPosition = player->activeTurretDefaultPosition;
}

Vector3 CarGun::MuzzlePosition() const {
  // An empty slot has no muzzle, so its own position stands in.
  return (weaponObject ? *weaponObject->muzzle : Object()).Position();
}
