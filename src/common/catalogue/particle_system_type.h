// The pooled effects that guns, robots and maps ask for.
#pragma once
#include "base/enumeration.h"

// The numbers run on from 0 in this order: Explosion is 1 and Hit_Vehicle 2. An entry put between
// them would move all that follow, while one added at the end leaves the others as they are.
ENUMERATION(ParticleSystemType, Hit_Terrain, Explosion, Hit_Vehicle, Car_Explosion, Hit_Vehicle_Small,
            SmallExplosion, SmokeAndFire, Sparks, Hit_Vehicle_Destructive, Mine_Explosion, Laser_Hit_01,
            Plasma_Explosion, CriticalHit, Hit_Terrain_Sparks, Big_Explosion, Wheel_Smash, Melee,
            Car_Explosion_Subtle, GroundShockwave, PurpleExplosion, FlashExplosion, SmokeExplosion,
            JumpGroundEffect, TurboSmoke, RPGSmoke, RobotExplosion, FeetHitGround, LightEnergyExplosion,
            Car_Shrapnel, PlayerHitOrientTowardsCamera, HitIndicatorEffect, Hit_Vehicle_Variant_2,
            Hit_Vehicle_Variant_3, Car_Explosion_Subtle_Alien);
