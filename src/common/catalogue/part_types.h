// The kinds of part and the ids within each. The numbers are in saves, accounts and messages: only append.
#pragma once
#include "base/enumeration.h"

// The number picks the list in the catalogue's arrays, and the name is part of the identifiers
// that accounts hold, as in "type_Weapon_id_3". Renaming a kind would therefore lose purchases
// just as moving it would.
ENUMERATION(CustomizationType, Weapon, Addon, Movement, Body, Camo, Thruster, TracerColor, Effects, Trail,
            Dust, Turret);
// Must grow with the enumeration above, as it sizes the catalogue's lists for each kind and says
// how many shelves have their files checked.
constexpr int CustomizationTypeCount = 11;

// An id is also the place of its record in the content file: the entry at place 3 must be Shotgun.
// A new id needs a record at the same place.
ENUMERATION(WeaponType, None, MachineGun, RPG, Shotgun, GrenadeLauncher, Sniper, Minigun, MultiRocket,
            HeavyMachineGun, Spinner, Puncher, Hammer, Shredder, PK14, SCRGamut, J9Hero, Mine, P9, Spre4d,
            SonicBoom, ExtraTurret, CompactMortar, Doom, PlasmaRifle, MG44, RPG11, S43TriRocket, MarksmanM3,
            MP14, M104Burst, HG224, P17, XEGrenadeLauncher, CrackL2, Melee, HealingBeam, RAM,
            HealingBeamHuman, SelfDestruct, VehicleFire, Airstrike, LaserBarrage, AirMortar, MinigunHuman,
            RobotExplosion, QuickBombs, SOKMFGS, BlazeB0, T2Sword, TigerT0);
// Some names are also in WeaponType under other numbers: Spinner is 3 here and 9 there, so a bare
// number means nothing without its kind.
ENUMERATION(AddonType, None, Regen, TurboSuperCharger, Spinner, Radar, Armor01, Claw, Shovel, Jaw, Shield,
            Shredder, Forcefield, MineDeploy, QuickRecharge, SonicBoom, Jumpshot, ExtraTurret, SuperZoom,
            LightSpeed, CompactMortar, SelfDestruct, FlashGrenade, SmokeGrenade, BulletBurner, LaserBarrage,
            Absorption, QuickBombs, Flares, IRSmoke, Propeller);
// Entry 0 is a real part here, as it is for bodies and turrets; isNone makes an exception for
// these three kinds.
ENUMERATION(MovementType, StandardWheels, BigWheels, LiftedWheels, Legs, BotWheels, BigBotWheels, SpiderLegs,
            HugeWheels, NoFrictionWheels, Helicopter, AlienFactoryWheel, Walker, TripleWheel, Wings,
            HelicopterHuman, WingsAlien, TracksAlien);
ENUMERATION(BodyType, Standard, Angled, Mammoth, StandardV2, StandardV2Small, StandardV2Big, Bot, Bot02,
            StandardV3, ProtoM2Mini, SquareBot, AngledLegacy, Buggy, BTR, MiniBot, ZovozeMini, ZovozeHeavy);
ENUMERATION(TurretType, Mini, Heavy, Square, Armored, Bulbous, Standard, Skeleton, ZovozeMini, ZovozeHeavy);
ENUMERATION(CamoType, None, Green, Frost, Nature, Warning, Strong, Magma, Solar, Derby, Rusty, Fortress,
            Energy, Sun, Cool, Orbitrox, IcyHot, Rose, Steel, Gold, Aluminum, Grit, Suspicions, TheSun,
            NeonFighter, Psycho, FromTheDeep, Tavik, Scorpion);
ENUMERATION(ThrusterType, Default, Blue, Rainbow, Green, Purple, Pink, Red, Patriot, White);
ENUMERATION(TracerColorType, Default, Blue, Patriot, Rainbow, Green, Red, Purple);
ENUMERATION(EffectType, None, GreenFlames, BurningTires, CyanOrb);
ENUMERATION(TrailType, None, CyanLight, Rainbow);
ENUMERATION(DustColorType, Default, Blue, Orange, Rainbow);

ENUMERATION(ClassType, Scout, Assault, Tank);
