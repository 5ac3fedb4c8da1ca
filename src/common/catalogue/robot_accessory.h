// Ornaments that players place freely on a robot: what there is, and how a placement is kept and sent.
#pragma once
#include <string>
#include <vector>

#include "base/members.h"
#include "base/space.h"
#include "catalogue/part_types.h"

constexpr int MaxAccessoriesPerRobot = 10;

struct RobotAccessory;

// One accessory on a robot, within the part that it hangs on.
struct AccessoryInfo {
  int accessoryID = 0;  // an empty slot
  Vector3 position, eulerAngles;
  float scale = 0;
  CustomizationType parentCustomizationType{};
  int slotNumber = 0;  // of that part
  bool operator==(const AccessoryInfo&) const = default;

  const RobotAccessory* Accessory() const;  // none also for an id that this game doesn't know

  // What comes from peers, accounts and saves reads as an empty slot unless all of it is sound.
  std::string GetSaveStringForAccount() const;
  static AccessoryInfo FromAccountSaveString(std::string_view text);
  Vector3 ScaleTypeSlot() const;
  static AccessoryInfo FromProperties(int id, Vector3 position, Vector3 eulerAngles, Vector3 scaleTypeSlot);
};

struct RobotAccessory {
  MEMBERS(RobotAccessory);
  FIELD(int, accessoryID) = 0;
  FIELD(std::string, accessoryName);
  FIELD(std::string, prefab);
  FIELD(int, price) = 100;
  FIELD(bool, costsGold) = false;

  static const std::vector<RobotAccessory>& All();
  static const RobotAccessory* GetAccessory(int id);

  // The working copy on this machine.
  static AccessoryInfo GetSavedAccessoryInfo(int bodyID, int slot);
  static void SaveAccessoryInfo(int bodyID, int slot, const AccessoryInfo& info);

  static void RemoveAll();

  // Whether this machine has changes that the account doesn't know yet. They hold against its records.
  static bool editedAccessories();
  static void SetEditedAccessories(bool edited);

  // The account's copy. It comes back as one text for each body; one that can't be read is named and skipped.
  static std::string GetSaveStringFromSaved(int bodyID);
  static std::string GetTotalAccountSaveString();
  static void LoadSaveStringsFromAccount(const std::vector<std::string>& savedAccessories);

  // A member's properties, by slot.
  static std::string Key_ID(int slot);
  static std::string Key_Position(int slot);
  static std::string Key_EulerAngles(int slot);
  static std::string Key_Scale_CustType_Slot(int slot);
};
