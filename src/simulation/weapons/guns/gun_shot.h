// One shot of a gun as it travels between machines, and the arithmetic that turns it into projectiles.
#pragma once
#include <optional>

#include "base/space.h"
#include "catalogue/part_types.h"
#include "core/my_random.h"

struct Weapon;

struct GunShot {
  Vector3 firePosition, muzzleForward;
  Vector3 gunVelocity{};
  WeaponType weaponType{};
  int randomSeed = 0;
  float spread = 0;   // degrees
  int bulletID = -1;  // of the first projectile
  int targetPlayerID = -1;

  bool IsPossible() const;  // peers send these numbers
};

// The projectiles of a shot one after the other, the same on every machine.
class Spray {
 public:
  struct Round {
    Vector3 direction;  // a little longer than 1 where it strays
    int bulletID;
  };
  Spray(const Weapon& weapon, const GunShot& shot);
  std::optional<Round> Next();

 private:
  const Weapon& weapon;
  MyRandom random;
  Rotation aim;
  float width;
  int firstID, index = 0;

  Round Toward(float aside, float up, int idOffset) const;
};

// The high arc that ends at the target. None where that is out of reach.
std::optional<Vector3> MortarDirection(Vector3 from, Vector3 target, float speed, float gravity);

float ProjectileSpeed(const Weapon& weapon);
