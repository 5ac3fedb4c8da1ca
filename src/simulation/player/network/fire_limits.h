// What a robot on another machine can have fired, for judging its shots and its hits alike.
#pragma once
#include "catalogue/part_types.h"

class Player;
struct Weapon;

bool HasAsGun(const Player& robot, WeaponType type);
bool Carries(const Player& robot, WeaponType type);       // as a gun or in an addon
void NoteAddonUse(const Player& robot, AddonType type);   // which lets it fire and hurt for a while
bool SpendAddonUse(const Player& robot, AddonType type);  // on the one thing that it throws or lays

// Books the shots by moving `firingUntil` on, unless that is too far ahead already. Their age is for how many
// seconds word of them was under way.
bool KeepsRateOfFire(double& firingUntil, const Weapon& weapon, float shots, float leniency = 3,
                     float age = 0);
