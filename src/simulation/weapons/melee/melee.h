// What fists, blades, saws and claws have in common: they reach out, and hurt the first robot that they meet.
#pragma once
#include <optional>

#include "catalogue/part_types.h"
#include "physics/cast.h"

class Player;

struct MeleeHit : Hit {
  Player* victim;
  int partIndex;
};

// Past the dealer's own parts. None where something else, or nothing, comes first.
std::optional<MeleeHit> ReachFor(const Player& dealer, const Ray& ray, float length, float thickness = 0);
// Shown on every machine, and reported by one. Some parts take less of what doesn't come from above them.
void DealBlow(Player& dealer, WeaponType weaponType, const MeleeHit& hit, float damage, Vector3 from);
float DamageFrom(Vector3 from, const MeleeHit& hit, float damage);
