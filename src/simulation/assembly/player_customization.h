// A robot's slots and accessories: fits parts into them, and adds up what they come to.
#pragma once
#include <array>
#include <span>

#include "assembly/customized_part.h"
#include "assembly/robot_parts.h"
#include "base/value.h"
#include "catalogue/robot_accessory.h"

class AccessoryOnBot;
class Properties;

struct SizeTotals {
  float size = 0, health = 0, shield = 0;
};

class PlayerCustomization : public Component {
  MEMBERS(PlayerCustomization);
  FIELD(RobotParts, firstParts);  // fitted as it is placed, so that no robot is ever without parts
  Ref<Player> player;
  std::array<AccessoryInfo, MaxAccessoriesPerRobot> accessoryInfos;
  std::array<Ref<AccessoryOnBot>, MaxAccessoriesPerRobot> spawnedAccessories;

  // player_customization.cpp
  // In the order of fitting: the body first, and a turret before its guns.
  std::span<const Ref<CustomizedPart>> Slots() const { return slots; }
  CustomizedPart* Slot(CustomizationType kind, int slotNumber = 0) const;
  void SetCustomization(const PlayerCustomizable& part, int slotNumber);  // ignored without such a slot
  void Fit(const RobotParts& parts);
  // What is saved but no longer allowed is replaced, in the save too. With -1 the side's saved body is meant.
  void ResetToSaved(int team, int savedBody = -1);
  int GetCountOfPartsOfTypeOnVehicle(const PlayerCustomizable& part) const;

  // loadout_properties.cpp: the loadout among its owner's properties. What makes no sense there is ignored.
  Properties LoadoutProperties() const;
  // Any key may be offered. Takes parts and sub-options; gives the part, if one was meant and has its slot.
  const PlayerCustomizable* FitFromProperty(std::string_view key, const Value& value);
  void ReadAccessories(const Properties& all);  // they appear in the next frame

  // robot_figures.cpp
  float CalculatedTotalWeight() const;
  SizeTotals CalculatedTotalSize() const;
  float GetSpeedFromWeight() const;
  float LevelSpeed(bool isFlying) const;  // without turbo
  float TopSpeed(bool hasTurbo) const;    // that the robot reaches on level ground, or in level flight
  float GetAccelFromWeight() const;
  float WeightAccelMult() const;
  int PointsUsed() const;

  // accessory_on_bot.cpp; the own robot and the garage's read theirs from the save
  void RefreshAccessories(bool spawnAccessories);

 private:
  std::vector<Ref<CustomizedPart>> slots;

  void Created() override;
  void Enabled() override;
  const PlayerCustomizable& SavedPart(const CustomizedPart& slot, int team, BodyType body) const;
  void MountAccessory(int index);
};
