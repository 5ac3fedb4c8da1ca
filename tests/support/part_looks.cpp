/*
 * Takes pictures of the parts of one kind on an otherwise plain robot, and ranks the pairs by how
 * few pixels set them apart. Of puts up each part in turn and Look takes its views; MostAlikeFirst
 * then compares the looks with one another. Pixels are compared by index, so the looks need equal
 * picture sizes and the same number of views.
 */
#include "support/part_looks.h"

#include <algorithm>

#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "catalogue/robot_accessory.h"
#include "picture/model.h"

namespace {
constexpr float Metres = 40;
constexpr int PlainDifference = 40;  // of 255, in any colour

CustomizationType SlotFor(LookKind kind) {
  using Slot = CustomizationType;
  return kind == LookKind::Weapons     ? Slot::Weapon
         : kind == LookKind::Addons    ? Slot::Addon
         : kind == LookKind::Bodies    ? Slot::Body
         : kind == LookKind::Movements ? Slot::Movement
         : kind == LookKind::Turrets   ? Slot::Turret
                                       : Slot::Camo;
}

RobotParts PlainRobotWith(CustomizationType slot, int id) {
  // Only the slot asked for takes the id, the others keep their plain part: with Slot::Turret and
  // 3, the turret is TurretType(3) and the body stays Standard.
  const auto chosen = [&]<class Id>(CustomizationType kind, Id plain) {
    return kind == slot ? Id(id) : plain;
  };
  using Slot = CustomizationType;
  return {.bodyType = chosen(Slot::Body, BodyType::Standard),
          .movementType = chosen(Slot::Movement, MovementType::StandardWheels),
          .turretType = chosen(Slot::Turret, TurretType::Mini),
          .weapons = {chosen(Slot::Weapon, WeaponType::MachineGun), WeaponType::None, WeaponType::None},
          .addons = {chosen(Slot::Addon, AddonType::None), AddonType::None},
          .camo = chosen(Slot::Camo, CamoType::None)};
}

int PixelsThatDiffer(const PartLook& one, const PartLook& other) {
  int count = 0;
  for (size_t view = 0; view < one.views.size(); view++)
    for (size_t i = 0; i < one.views[view].pixels.size(); i++) {
      const Snapshot::Pixel a = one.views[view].pixels[i], b = other.views[view].pixels[i];
      // The widest gap among the three colours decides: 41 in red alone counts, 40 in all three
      // doesn't.
      count += std::max({abs(a.r - b.r), abs(a.g - b.g), abs(a.b - b.b)}) > PlainDifference;
    }
  // The mean is rounded down: 100 pixels over 3 views give 33.
  return count / int(one.views.size());
}
}  // namespace

PartLook PartLooks::Look(const std::string& name) {
  PartLook look{name, {}};
  for (const float yaw : {35.f, 90.f, 150.f}) look.views.push_back(studio.SeenFrom(Metres, yaw));
  return look;
}

std::vector<PartLook> PartLooks::Of(LookKind kind, int team) {
  std::vector<PartLook> looks;
  if (kind == LookKind::Accessories) {
    studio.Stand(PlainRobotWith(CustomizationType::Addon, 0), team);
    // One robot serves for all of them, as Wear overwrites the same entry each time.
    for (const RobotAccessory& accessory : RobotAccessory::All()) {
      studio.Wear(accessory.accessoryID);
      looks.push_back(Look(accessory.prefab));
    }
    return looks;
  }
  for (const PlayerCustomizable* part : PlayerCustomizables::All(SlotFor(kind))) {
    // Parts whose model isn't found are left out. Camos skip that test and go by their name
    // instead of a prefab.
    if (kind != LookKind::Camos && !Assets::Find<Model>(part->objectPrefab)) continue;
    studio.Stand(PlainRobotWith(SlotFor(kind), part->customizationID), team);
    looks.push_back(Look(kind == LookKind::Camos ? part->name : part->objectPrefab));
  }
  return looks;
}

std::vector<LookPair> MostAlikeFirst(const std::vector<PartLook>& looks) {
  std::vector<LookPair> pairs;
  // Each pair comes up once, the earlier look first: three looks give 0 and 1, 0 and 2, 1 and 2.
  for (size_t i = 0; i < looks.size(); i++)
    for (size_t k = 0; k < i; k++)
      pairs.push_back({looks[k].name, looks[i].name, PixelsThatDiffer(looks[k], looks[i])});
  std::ranges::stable_sort(pairs, {}, &LookPair::pixels);
  return pairs;
}
