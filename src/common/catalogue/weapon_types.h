// The names in a gun's record that guns, shots, effects and the HUD share.
#pragma once
#include "base/enumeration.h"

ENUMERATION(EquipType, Primary, Secondary);
ENUMERATION(ADSAnimationType, None, Shutter, Static);
ENUMERATION(BulletRenderType, None, Laser, Laser2, Plasma, Shotgun, Rocket, Capsule);
ENUMERATION(MuzzleFlashType, None, Laser, Fire, Halo, AlienSparkles, BigFire, HugeFire);
