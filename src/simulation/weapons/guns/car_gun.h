// The slot of a gun, and the gun in it. Its fields stand in the records that it inherits, its code in the
// files that are named below. It hangs on the robot's active turret.
//
// Every gun aims at its robot's gunTarget. The Pilot pulls the trigger of this machine's robot; a bot or the
// garage sets the robot's `shooting`; another machine's robot fires what its owner has counted.
#pragma once
#include "assembly/customized_part.h"
#include "base/event.h"
#include "catalogue/option_types.h"
#include "objects/update_order.h"
#include "robot/gun_state.h"

struct Customization;
struct GunShot;
struct Weapon;
class Collider;
class GunLook;
class GunSounds;
class HealingBeam;
class WeaponObject;

class CarGun : public CustomizedPart,
               public GunOptions,
               public GunAmmo,
               public GunAim,
               public GunTrigger,
               public GunRecoil {
  MEMBERS(CarGun, CustomizedPart);
  static constexpr int order =
      UpdateOrder::Guns;  // once its robot has moved, and before the camera takes its recoil
  // On every machine. Charge and heat have been paid by then.
  static inline Event<const CarGun&, const GunShot&> fired;

  const Weapon* weapon = nullptr;  // the catalogue's None in an empty slot
  WeaponType weaponType{};
  Ref<WeaponObject> weaponObject;  // none in an empty slot
  Ref<Collider> gunHitbox;

  // car_gun.cpp
  void SetWeaponType(WeaponType type);
  bool IsActiveGun() const;
  Vector3 MuzzlePosition() const;
  bool IsStowed() const { return lowered >= StowedAt; }

  // gun_stats.cpp: the weapon's figures, as parts and perks change them
  int ShotsPerCharge() const;
  float AmmoOfOptions() const;
  float ReloadTime() const;
  float ShotsBeforeOverheat() const;
  float RPMPerks() const;
  float ShotInterval() const;
  SightType Scope() const;  // bought for it, else the one it comes with; FromWeapon without any
  WeaponStats CustomizationStatsChange() const;
  WeaponStats CustomizationStatsExcludingCustomization(const Customization* excluded) const;
  void RefreshCustomizationStatsChange();

  // gun_ammo.cpp
  void FillAmmo();
  void PickedUpCharges(int chargeCount);
  void Recharge();
  void RechargeNow();
  void CancelRecharge();
  bool MindsAmmo() const;       // whether an empty charge stops it
  float RechargeShare() const;  // how far the running reload has come
  float HeatShare() const;      // 1 overheats it

  // gun_aim.cpp
  Vector3 GetFutureMuzzlePosition();  // once turret and gun have caught up with the aim

  // gun_trigger.cpp
  bool IsBeingSwitchedTo() const;
  void TakeOwnersShotCount(std::uint8_t count);
  bool IsFiringSteadily() const;  // no shot has been left out since the last

  // gun_recoil.cpp
  void TakeOverRecoil(CarGun& before);
  Vector3 HandRecoilToLook();  // none but right after a change of guns

  // gun_shooting.cpp
  Ray LineOfFire(Vector3 target);   // before spread and gravity
  bool Shoot();                     // whatever the trigger says; false where it can't
  void Shoot(const GunShot& shot);  // also for the shots of addons

 private:
  static constexpr float StowedAt = .49f;
  Ref<HealingBeam> beam;
  Ref<GunLook> look;      // none where nothing is drawn
  Ref<GunSounds> sounds;  // none where nobody listens

  // car_gun.cpp
  void Created() override;
  void FirstFrame() override;
  void Fitted() override;
  void LateUpdate() override;
  bool IsControlledByPilot() const;

  // gun_ammo.cpp
  void PayForShot();
  void KeepAmmoAndHeat();

  // gun_aim.cpp
  std::optional<Vector3> AimPoint() const;
  float UpdateInterval() const;
  void UpdateRotation();
  void UpdateTurretRotation(Vector3 target, float seconds);
  void HoldTurretInSights();
  void PlaceModel();
  void RaiseOrLower();

  // gun_trigger.cpp
  void ControlFire();
  void FollowPilot();
  void FollowShootingFlag();
  void FollowOwner();
  bool IsHeldBack() const;
  bool FinishCharging();
  void StartShot();
  bool ContinueBurst();
  void HoldBurst();
  void LetGo();

  // gun_shooting.cpp
  std::optional<GunShot> PlanShot();
  void FireRounds(const Weapon& shotWeapon, const GunShot& shot);
  void KickRobot() const;

  // gun_recoil.cpp
  void AddRecoil();
  void AddSpread();
  void HandleGunSpread();
};
