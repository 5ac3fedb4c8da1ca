// The catalogue: every part and sub-option. It is read from the content when first asked for, and its records
// stay where they are until the game closes, so robots may point at them.
#pragma once
#include <span>

#include "base/members.h"
#include "catalogue/option_types.h"
#include "catalogue/part_types.h"

struct PlayerCustomizable;
struct Weapon;
struct Addon;
struct Movement;
struct Body;
struct Turret;
struct Camo;
struct Thruster;
struct TracerColor;
struct Effect;
struct Trail;
struct DustColor;
struct BodyClass;
struct Customization;
struct WeaponCustomization;
struct BodyClassCustomization;

struct CatalogueRules {
  MEMBERS(CatalogueRules);
  FIELD(float, weaponMuzzleVelocityMultiplier) = 1;
  FIELD(float, healthMultiplier) = 1;
  FIELD(bool, useRecoilPatterns) = false;
  FIELD(bool, allowHitscan) = true;
  FIELD(bool, damageDropoff) = true;
};

class PlayerCustomizables {
 public:
  static CatalogueRules& Rules();

  // Numbers from peers and saves go through Find or EnumeratorOf; one that is no id here gives entry 0.
  static Weapon& Get(WeaponType id);
  static Addon& Get(AddonType id);
  static Movement& Get(MovementType id);
  static Body& Get(BodyType id);
  static Turret& Get(TurretType id);
  static Camo& Get(CamoType id);
  static Thruster& Get(ThrusterType id);
  static TracerColor& Get(TracerColorType id);
  static Effect& Get(EffectType id);
  static Trail& Get(TrailType id);
  static DustColor& Get(DustColorType id);
  static const BodyClass* GetBodyClassFromType(ClassType type);

  static std::span<PlayerCustomizable* const> All(CustomizationType kind);  // by id
  static PlayerCustomizable* Find(CustomizationType kind, int id);

  // Only guns, bodies and movements have sub-options.
  static std::span<Customization* const> Options(CustomizationType kind);
  static Customization* GetCustomization(CustomizationType kind, int optionKind, int optionID);
  static const WeaponCustomization* GetCustomization(WeaponCustomizationType optionKind, int optionID);
  static const BodyClassCustomization* GetCustomization(BodyClassCustomizationType optionKind, int optionID);

  // For bots and prizes; among all of the kind unless a list is given. Entry 0 where nothing suits.
  static const PlayerCustomizable& GetRandomCustomizableOfType(
      CustomizationType kind, BodyType body, bool allowNothing, int team,
      std::span<const PlayerCustomizable* const> randomList = {});
  static const Body& GetRandomBody(int team);
  static int& ForceTeam();  // from 0 on, the side that both of them draw for

  static void Refresh();  // works out again what follows from the fields, once these have changed
};
