// What every part in the catalogue has, whatever its kind. Icons, templates and sounds are names.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "base/space.h"
#include "catalogue/part_types.h"
#include "catalogue/stats_change.h"
#include "objects/ref.h"

class SceneObject;

ENUMERATION(CategoryType, All, Weapon_Normal = 1001, Weapon_Explosive = 1002, Weapon_HeatSeeking = 1003,
            Weapon_Misc = 1004, Addon_Defense = 2001, Addon_Attack = 2002, Addon_Utility = 2003);
ENUMERATION(UnlockStatType, Kills);

struct UnlockRequirement {
  MEMBERS(UnlockRequirement);
  FIELD(UnlockStatType, statType){};
  FIELD(float, minToUnlock) = 0;
  FIELD(std::string, formattedUnlockString);  // [x] is the goal, [c] the player's count
};

struct CustomObjectPrefab {
  MEMBERS(CustomObjectPrefab);
  FIELD(BodyType, bodyType){};
  FIELD(std::string, prefab);
};

struct CustomPlacement {
  MEMBERS(CustomPlacement);
  FIELD(BodyType, bodyType){};
  FIELD(Vector3, offset);
  FIELD(Vector3, wheelOffset);
  FIELD(float, scale) = 1;
  FIELD(float, wheelScale) = 1;
  FIELD(Vector3, angleOffset);  // degrees
};

struct PlayerCustomizable {
  MEMBERS(PlayerCustomizable);

  // What it is
  CustomizationType customizationType{};
  int customizationID = 0;   // its place in the list of its kind
  FIELD(std::string, like);  // one above it, whose values hold where its own entry says none
  FIELD(int, extraID) = 0;   // a gun's EquipType

  // In the shop
  FIELD(std::string, name);
  FIELD(std::string, description);
  FIELD(std::string, icon);
  FIELD(Color, iconColor);
  FIELD(CategoryType, category){};
  FIELD(int, cost) = 0;
  FIELD(bool, costsGold) = false;
  FIELD(int, minLevel) = 0;
  FIELD(std::vector<UnlockRequirement>, unlockRequirements);

  // Where it fits
  FIELD(bool, enabledForUse) = true;
  FIELD(bool, human) = true;
  FIELD(bool, alien) = true;
  FIELD(std::vector<ClassType>, supportedClasses){ClassType::Scout, ClassType::Assault, ClassType::Tank};
  FIELD(std::vector<BodyType>, disabledForBodies);
  FIELD(int, limitPerVehicle) = 1;  // negative: none

  // Its shape
  FIELD(std::string, objectPrefab);
  FIELD(std::vector<CustomObjectPrefab>, customObjectPrefabs);
  FIELD(std::vector<CustomPlacement>, customPlacements);
  FIELD(std::string, destroyedObjectPrefab);

  // What it does to the robot
  FIELD(int, points) = 0;
  FIELD(float, weight) = 0;
  FIELD(float, sizeForScaleOne) = 1;
  FIELD(float, healthPerSize) = 1;
  FIELD(float, shieldPerSize) = 1;
  FIELD(float, baseHPShieldAdd) = 0;
  FIELD(float, finalHPShieldMult) = 1;
  FIELD(StatsChange, statsChange);
  FIELD(std::vector<float>, customValues);  // each addon reads them in its own way

  bool isNone() const;                 // stands for an empty slot
  std::string FullIdentifier() const;  // as accounts list it
  std::string ToString() const;

  const CustomPlacement& GetCustomPlacementForBody(BodyType body) const;
  const std::string& GetObjectPrefab(BodyType body) const;
  const std::string& GetWreckPrefab(BodyType body) const;  // its own template where it has no other

  // What is left of it once its robot is destroyed is made in advance: so many pieces for each shape that it
  // has on some body, which wait at home until they are shown. By row of customObjectPrefabs, from 1 on.
  std::map<int, std::vector<Ref<SceneObject>>> pooledDestroyedObjects;
  void InitPooledObjects(int count, SceneObject& home);
  SceneObject* GetPooledObject(BodyType body) const;  // any that is in use, once all are; none without pieces

  bool SuitsTeam(int team) const { return (team == 0 && human) || (team == 1 && alien); }
  bool InWeightClass(BodyType body) const;
  bool Fits(BodyType body, int team) const;  // enabled, and right for that body and side
  bool CanEquip(int copiesInOtherSlots) const;
};
