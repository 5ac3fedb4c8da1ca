// The slot of a gun, and the gun in it. Its fields stand in the records that it inherits, its code in the
// files that are named below. It hangs on the robot's active turret.
#pragma once
#include "assembly/customized_part.h"
#include "weapons/gun_state.h"

struct Weapon;
class Collider;
class WeaponObject;

class CarGun : public CustomizedPart, public GunAmmo, public GunAim, public GunTrigger, public GunRecoil {
  MEMBERS(CarGun, CustomizedPart);
  const Weapon* weapon = nullptr;  // the catalogue's None in an empty slot
  WeaponType weaponType{};
  Ref<WeaponObject> weaponObject;  // none in an empty slot
  Ref<Collider> gunHitbox;

  // car_gun.cpp
  void SetWeaponType(WeaponType type);
  void SetPositionAsDefault();
  Vector3 MuzzlePosition() const;

  // gun_ammo.cpp
  void FillAmmo();
  void Recharge();
  void RechargeNow();
  void CancelRecharge();

 private:
  void Created() override;
  void Fitted() override;
};
