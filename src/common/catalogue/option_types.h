// The sub-options of parts: their kinds, and the ids within each. The numbers are in saves and messages.
#pragma once
#include "base/enumeration.h"

ENUMERATION(WeaponCustomizationType, Sight, Perk1, Perk2);
ENUMERATION(SightType, FromWeapon, Sniper, HOLOGreen, PrismBlue, HOLOWhite, DotRed, HOLOClear, DotClear,
            SniperAlien, Triangle4X, Sniper16X);
ENUMERATION(AccessoryType, None, Overload, Stabilizer, Overclock);        // a gun's first perk
ENUMERATION(Accessory2Type, None, PointBlank, PreciseShot, StealthMode);  // its second

ENUMERATION(BodyClassCustomizationType, Perk1, Perk2);
ENUMERATION(Perk1Type, None, LubedAxles = 1001, Zipper = 1002, Deathify = 2001, ColdHeart = 2002,
            Tanked = 3001);
ENUMERATION(Perk2Type, None, Hopper = 1001, Life = 2001, UltraMech = 3001);

ENUMERATION(MovementCustomizationType, Lift, Track, Suspension);
ENUMERATION(LiftType, Normal, ExtraLift, SuperLift);
ENUMERATION(TrackType, Normal, Wide, SuperWide);
ENUMERATION(SuspensionType, Normal, Small, Big);
