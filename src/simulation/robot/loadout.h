// What the robot is made of. The slots write it as parts are fitted.
#pragma once
#include <map>
#include <tuple>
#include <vector>

#include "base/clock.h"
#include "base/space.h"
#include "catalogue/part_types.h"
#include "catalogue/stats_change.h"
#include "network/rooms/properties.h"
#include "objects/ref.h"

struct Body;
struct Movement;
struct Turret;
class CarGun;
class Collider;
class CustomizableBody;
class CustomizableCamo;
class CustomizableTurret;
class MovementPart;
class PlayerCustomization;
class PlayerPartCollider;
class SceneObject;
class VehicleBodyReferences;

struct Loadout {
  // The definitions in the slots. A robot always has all three.
  const Body* body = nullptr;
  const Movement* movement = nullptr;
  const Turret* turret = nullptr;
  int tracerColorIndex = 0;
  int countOfRegen = 0, countOfRadar = 0;  // addons of these kinds
  float timeLastFoundChassis = LongAgo;    // the master's: when it last let the robot pick one up
  std::map<WeaponType, float> laidAside;   // when it last carried a gun that it has no more

  Ref<PlayerCustomization> playerCustomization;
  Ref<CustomizableBody> customizableBody;
  Ref<MovementPart> movementPart;
  Ref<CustomizableTurret> customizableTurret;
  Ref<CustomizableCamo> customizableCamo;
  std::vector<Ref<CarGun>> carGuns;
  int activeCarGunIndex = 0;
  WeaponType activeWeaponType{};

  // The sub-options of another machine's robot, by kind of part, slot and kind of option.
  std::map<std::tuple<CustomizationType, int, int>, int> selectedCustomizations;

  Properties newParts;  // that its owner has published since the last fitting
  std::int64_t frameOfLastFitting = -1;

  // What follows from the parts.
  StatsChange statsChange;
  BodyStats bodyClassCustomizationStatsChange;  // of the body's two perks
  float totalSize = 1, totalWeight = 0, weightAccelMult = 0, movementSizeSpeed = 1;
  Vector3 dimensionsCached, localCenterPosCached;
  Ref<VehicleBodyReferences> vehicleBodyReferences;
  Ref<SceneObject> bodyCenter;  // its scale is the body's size
  Ref<SceneObject> playerObjects, engine, turboTrailPos, antennaHalo;
  std::vector<Ref<Collider>> colliders;
  std::map<int, Ref<PlayerPartCollider>> playerPartColliders;  // by part index
  std::vector<Ref<PlayerPartCollider>> activePPCs;

  // Slots ask for these; the next frame does them once.
  bool updateBody = false, updateColliders = false;
  bool refreshCamo = false, refreshAccessories = false;
  float timeLastCustomizationChanged = 0;
};
