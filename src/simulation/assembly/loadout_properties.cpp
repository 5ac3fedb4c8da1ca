// How a loadout travels between machines.
#include "assembly/player_customization.h"
#include "catalogue/customization.h"
#include "catalogue/loadout_keys.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "network/rooms/properties.h"
#include "robot/player.h"

constexpr int MostOptionKinds = 3;

// The choices come from the save, not from the slot. An option is written only if the catalogue
// knows its id for this kind of part, so a part may add anything from none to three properties.
static void AddSavedOptions(const CustomizedPart& slot, Properties& properties) {
  for (int optionKind = 0; optionKind < MostOptionKinds; optionKind++) {
    const int id = SavedLoadout::GetSelectedCustomizationID(*slot.playerCustomizable, optionKind, true);
    if (PlayerCustomizables::GetCustomization(slot.customizationType, optionKind, id))
      properties[LoadoutKeys::MultiplayerIdentifier(slot.customizationType, slot.slotNumber, optionKind)] =
          id;
  }
}

Properties PlayerCustomization::LoadoutProperties() const {
  Properties properties;
  for (const CustomizedPart* slot : slots) {
    properties[LoadoutKeys::GetIdentifierKeyWithSlotForProperties(
        slot->customizationType, slot->slotNumber)] = slot->playerCustomizable->customizationID;
    AddSavedOptions(*slot, properties);
  }
  for (int i = 0; i < MaxAccessoriesPerRobot; i++) {
    const AccessoryInfo& info = accessoryInfos[i];
    // An empty place is written as 0 rather than left out, so that it replaces an id the key held
    // before. Its position, angles and scale are not needed then.
    properties[RobotAccessory::Key_ID(i)] = info.Accessory() ? info.accessoryID : 0;
    if (!info.Accessory()) continue;
    properties[RobotAccessory::Key_Position(i)] = info.position;
    properties[RobotAccessory::Key_EulerAngles(i)] = info.eulerAngles;
    properties[RobotAccessory::Key_Scale_CustType_Slot(i)] = info.ScaleTypeSlot();
  }
  return properties;
}

// Tries the key as that of a part first, then as that of a sub-option. A value that is no int, or
// a key of neither sort, changes nothing.
const PlayerCustomizable* PlayerCustomization::FitFromProperty(std::string_view key, const Value& value) {
  const std::optional<int> id = value.As<int>();
  if (!id) return nullptr;
  int slotNumber = 0;
  if (const PlayerCustomizable* part = LoadoutKeys::GetCustomizableFromIdentifier(key, *id, slotNumber)) {
    // SetCustomization would pass over a missing slot without a word, and the part would then be
    // reported as fitted.
    if (!Slot(part->customizationType, slotNumber)) return nullptr;
    SetCustomization(*part, slotNumber);
    return part;
  }
  // The slot is found by building its key anew and comparing the whole: kind, slot number and
  // option kind must all agree. An option for a slot that this robot lacks is dropped.
  if (const Customization* option = LoadoutKeys::FromMultiplayerIdentifier(key, *id, slotNumber))
    for (const CustomizedPart* slot : slots)
      if (key == LoadoutKeys::MultiplayerIdentifier(slot->customizationType, slot->slotNumber,
                                                    option->customizationType)) {
        player->selectedCustomizations[{slot->customizationType, slotNumber, option->customizationType}] =
            *id;
        // The choice is stored before these two calls, so that both can already see it.
        player->RefreshCustomizationStatsChange();
        player->BodyUpdated();
      }
  // Also the answer when an option was taken, since no part was fitted.
  return nullptr;
}

// Rewrites every place instead of merging. Missing keys read as 0 or a zero vector, which matches
// what LoadoutProperties leaves out for an empty place.
void PlayerCustomization::ReadAccessories(const Properties& all) {
  for (int i = 0; i < MaxAccessoriesPerRobot; i++)
    accessoryInfos[i] = AccessoryInfo::FromProperties(
        all.Read(RobotAccessory::Key_ID(i), 0), all.Read(RobotAccessory::Key_Position(i), Vector3{}),
        all.Read(RobotAccessory::Key_EulerAngles(i), Vector3{}),
        all.Read(RobotAccessory::Key_Scale_CustType_Slot(i), Vector3{}));
  player->refreshAccessories = true;
}
