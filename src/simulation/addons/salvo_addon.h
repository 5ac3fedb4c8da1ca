// An addon that fires a salvo. Its shots are sent one by one, so that every machine sees them fly alike.
#pragma once
#include "addons/usable.h"
#include "base/clock.h"
#include "catalogue/part_types.h"

struct GunShot;
struct Weapon;

class SalvoAddon : public Usable {
  MEMBERS(SalvoAddon, Usable);
  FIELD(WeaponType, weaponType){};
  FIELD(int, amountOfShots) = 1;

  void Use() override;
  void Stop() override { bulletsInBurst = 0; }
  int Yield() const override;

 protected:
  const Weapon& Fired() const;
  void Fire(GunShot shot) const;

 private:
  float timeLastShot = LongAgo;
  int bulletsInBurst = 0;  // still to come

  void Update() override;
  virtual float SecondsBetweenShots() const = 0;
  virtual void FireOnce() = 0;
};
