/*
 * Fits a gun into its slot and drives it each frame. Fitted takes the weapon from the
 * customization, resets charge and heat if the type changed, and rebuilds the model's helpers.
 * LateUpdate then runs ammo and heat, lock-on, raising, turning, firing and spread in that order,
 * handing each to code of its own. Only the slot that matches the robot's active index fires; the
 * others let go of the trigger.
 */
#include "weapons/guns/car_gun.h"

#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "physics/collider.h"
#include "picture/display.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "weapons/guns/gun_look.h"
#include "weapons/guns/gun_sounds.h"
#include "weapons/guns/healing_beam.h"
#include "weapons/guns/lock_on_system.h"
#include "weapons/guns/weapon_object.h"

COMPONENT(CarGun);

void CarGun::Created() {
  CustomizedPart::Created();
  weapon = &PlayerCustomizables::Get(WeaponType::None);
}

void CarGun::FirstFrame() {
  RechargeNow();  // only now are all parts there that change the charge
}

void CarGun::SetWeaponType(WeaponType type) {
  SetCustomization(PlayerCustomizables::Get(type));
}

void CarGun::Fitted() {
  weapon = static_cast<const Weapon*>(playerCustomizable);
  // The old type is kept for the comparison below: refitting the same weapon leaves its charge and
  // heat alone, while a new one starts with a full charge and cold.
  const WeaponType before = std::exchange(weaponType, WeaponType(weapon->customizationID));
  if (IsActiveGun()) player->activeWeaponType = weaponType;
  RefreshCustomizationStatsChange();
  if (before != weaponType) {
    player->laidAside[before] = Clock::Now();
    LetGo();
    RechargeNow();
    currentOverheatValue = 0;
    overheated = false;
  }
  // All of these belong to the previous model. They are cleared before the early return, so that
  // an empty slot keeps none of them.
  gunReadyToAim = false;
  weaponObject = nullptr;
  gunHitbox = nullptr;
  beam = nullptr;
  look = nullptr;
  sounds = nullptr;
  if (!spawnedObject) return;

  weaponObject = spawnedObject->Find<WeaponObject>();
  if (!weaponObject) weaponObject = spawnedObject->Add<WeaponObject>();
  weaponObject->Bind(*player, weaponType);
  if (const Visual* shape = Shape(); shape && shape->Whole())
    gunHitbox = PlayerPartCollider::AddHitBox(*spawnedObject, shape->Whole()->bounds, PartType::Gun,
                                              FirstGunPart + slotNumber);
  if (weapon->beam) beam = spawnedObject->Add<HealingBeam>();
  if (Display::IsOpen()) look = spawnedObject->Add<GunLook>();
  if (ParticleSystemsManager::HasAudience()) sounds = spawnedObject->Add<GunSounds>();
}

void CarGun::LateUpdate() {
  if (!player) return;
  // Comes before the early returns, so that ammo and heat are also kept up for guns that are
  // stowed or not enabled for use.
  KeepAmmoAndHeat();
  if (IsActiveGun() && IsControlledByPilot()) LockOnSystem::Current().Track(*this);
  if (!enabledForUse || !weaponObject) {
    // Clears the flag that the pilot's robot may still carry, as ControlFire is not reached this
    // frame.
    if (IsActiveGun() && IsControlledByPilot()) player->shooting = false;
    return;
  }
  RaiseOrLower();
  const bool isInHand = IsActiveGun() && (player->IsAlive() || player->isCustomizationPlayer);
  // A gun that is not in hand, or whose robot is dead, can't be hit.
  if (gunHitbox) gunHitbox->SetEnabled(isInHand);

  // Turning comes before firing, so a shot leaves along this frame's aim; spread is handled last,
  // once the frame's shots are out.
  UpdateRotation();
  isInHand ? ControlFire() : LetGo();
  HandleGunSpread();
}

bool CarGun::IsActiveGun() const {
  return slotNumber == player->activeCarGunIndex;
}

bool CarGun::IsControlledByPilot() const {
  // The robot in the garage may be this machine's own too, but the pilot does not pull its
  // trigger.
  return player->isMine && !player->isCustomizationPlayer;
}

Vector3 CarGun::MuzzlePosition() const {
  return (weaponObject ? *weaponObject->muzzle : Object()).Position();
}
