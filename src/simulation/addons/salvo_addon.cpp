#include "addons/salvo_addon.h"

#include "base/clock.h"
#include "base/random.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "weapons/guns/gun_shot.h"

void SalvoAddon::Use() {
  Usable::Use();
  if (ActsHere()) bulletsInBurst = amountOfShots;
}

int SalvoAddon::Yield() const {
  return amountOfShots * Fired().projectilesPerShot;
}

const Weapon& SalvoAddon::Fired() const {
  return PlayerCustomizables::Get(weaponType);
}

void SalvoAddon::Update() {
  if (bulletsInBurst <= 0 || owner->forceFieldActive || Clock::Since(timeLastShot) < SecondsBetweenShots())
    return;
  bulletsInBurst--;
  timeLastShot = Clock::Now();
  FireOnce();
}

void SalvoAddon::Fire(GunShot shot) const {
  constexpr int Seeds = 1000;
  shot.weaponType = weaponType;
  shot.randomSeed = Chance().Whole(0, Seeds);
  owner->FireExplosive(0, shot);
}

// Bolts that go straight up and rain down around its robot, also where it stands on a slope.
class LaserBarrage : public SalvoAddon {
  MEMBERS(LaserBarrage, SalvoAddon);
  FIELD(float, delayBetweenShots) = 0.1f;
  FIELD(float, spread) = 10;  // degrees

 private:
  float SecondsBetweenShots() const override { return delayBetweenShots; }

  void FireOnce() override {
    const Vector3 from = Object().Position();
    // Under a low roof they would all burst right over their own robot.
    if (!IsWayClear(from, from + Up * (Fired().explosionRadius * 2))) return;
    for (int i = 0; i < Fired().projectilesPerShot; i++)
      Fire({.firePosition = from, .muzzleForward = Up, .spread = spread});
  }
};
COMPONENT(LaserBarrage);

// Shells or bombs that leave along the shape's anchor of this name.
class CompactMortar : public SalvoAddon {
  MEMBERS(CompactMortar, SalvoAddon);
  FIELD(bool, usePlayerForward) = false;  // at what its robot aims at, instead of along the anchor
  FIELD(float, shakeScreenAmount) = 0;

 private:
  float SecondsBetweenShots() const override { return 60 / Fired().RPM; }

  void FireOnce() override {
    Visual* shape = Object().Find<Visual>();
    const SceneObject* anchor = shape ? shape->Node("forwardTransform") : nullptr;
    const SceneObject& muzzle = anchor ? *anchor : Object();
    const Vector3 from = muzzle.Position();
    Fire({.firePosition = from,
          .muzzleForward =
              usePlayerForward ? Unit(owner->gunTarget - from) : addonOnVehicle->Upright(muzzle.Ahead()),
          .gunVelocity = owner->Velocity() * Fired().velocityPercentToMaintain,
          .spread = Fired().minSpread});
    if (owner->isMine) CarSmoothFollow::JoltView({.position = from, .power = shakeScreenAmount});
  }
};
COMPONENT(CompactMortar);
