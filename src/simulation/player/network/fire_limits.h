// What a robot on another machine can have fired, for judging its shots and its hits alike.
#pragma once
#include "catalogue/part_types.h"

class Player;
struct Weapon;

bool HasAsGun(const Player& robot, WeaponType type);
bool Carries(const Player& robot, WeaponType type);  // as a gun or in an addon
// A use lets it fire and hurt for a while, and yields so many things to throw, lay or fire.
void NoteAddonUse(const Player& robot, AddonType type, int yield);
bool SpendAddonUse(const Player& robot, AddonType type);  // on one of them
bool SpendShot(const Player& robot, WeaponType type);     // of an addon; guns have no such limit

// Books the shots by moving `firingUntil` on, unless that is too far ahead already. Their age is for how many
// seconds word of them was under way.
bool KeepsRateOfFire(double& firingUntil, const Weapon& weapon, float shots, float leniency = 3,
                     float age = 0);
