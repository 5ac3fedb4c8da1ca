#include "catalogue/robot_accessory.h"

#include <algorithm>

#include "base/content.h"
#include "base/log.h"
#include "base/store.h"
#include "catalogue/loadout_keys.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "objects/per_game.h"

namespace {
const std::string File = "catalogue/accessories";
constexpr std::string_view EditedKey = "edited_accessories";
constexpr std::string_view SlotSeparator = "%SEP%", BodySeparator = "%_ELEMENT_%";

struct Accessories {
  std::vector<RobotAccessory> all;
  Accessories() { Content::Read(File, all); }
};

// Hardly more than the garage allows, so that nobody hides
// a fight behind an ornament. Not-a-number fails each test.
AccessoryInfo SoundOrEmpty(const AccessoryInfo& info) {
  constexpr float Farthest = 10, Largest = 3.01f;
  const bool isSound = info.accessoryID >= 0 && Length(info.position) <= Farthest &&
                       IsFinite(info.eulerAngles) && std::abs(info.scale) <= Largest &&
                       !NameOf(info.parentCustomizationType).empty() && info.slotNumber >= 0 &&
                       info.slotNumber < MostSlots;
  return isSound ? info : AccessoryInfo();
}

std::string TextOf(Vector3 vector) {
  return Text(vector.x, ",", vector.y, ",", vector.z);
}

float NumberOrNaN(std::string_view text) {
  return NumberIn<float>(text).value_or(NAN);
}

Vector3 VectorIn(std::string_view text) {
  const std::vector<std::string> numbers = Split(text, ",");
  if (numbers.size() != 3) return {NAN, NAN, NAN};
  return {NumberOrNaN(numbers[0]), NumberOrNaN(numbers[1]), NumberOrNaN(numbers[2])};
}

int IndexIn(float number) {
  return number >= 0 && number < MostSlots ? static_cast<int>(number) : -1;
}

std::string StoreKey(int bodyID, int slot) {
  return Text("accessory_", bodyID, "_", slot);
}
}  // namespace

const RobotAccessory* AccessoryInfo::Accessory() const {
  return RobotAccessory::GetAccessory(accessoryID);
}

std::string AccessoryInfo::GetSaveStringForAccount() const {
  return Text(accessoryID, "_", TextOf(position), "_", TextOf(eulerAngles), "_", scale, "_",
              static_cast<int>(parentCustomizationType), "_", slotNumber);
}

AccessoryInfo AccessoryInfo::FromAccountSaveString(std::string_view text) {
  const std::vector<std::string> fields = FilledParts(text, "_");
  if (fields.size() < 6) return {};
  const auto whole = [&](int place) { return NumberIn<int>(fields[place]).value_or(-1); };
  return SoundOrEmpty({whole(0), VectorIn(fields[1]), VectorIn(fields[2]), NumberOrNaN(fields[3]),
                       static_cast<CustomizationType>(whole(4)), whole(5)});
}

Vector3 AccessoryInfo::ScaleTypeSlot() const {
  return {scale, static_cast<float>(parentCustomizationType), static_cast<float>(slotNumber)};
}

AccessoryInfo AccessoryInfo::FromProperties(int id, Vector3 position, Vector3 eulerAngles,
                                            Vector3 scaleTypeSlot) {
  return SoundOrEmpty({id, position, eulerAngles, scaleTypeSlot.x,
                       static_cast<CustomizationType>(IndexIn(scaleTypeSlot.y)), IndexIn(scaleTypeSlot.z)});
}

const std::vector<RobotAccessory>& RobotAccessory::All() {
  return PerGame<Accessories>().all;
}

const RobotAccessory* RobotAccessory::GetAccessory(int id) {
  const auto found = std::ranges::find(All(), id, &RobotAccessory::accessoryID);
  return found == All().end() ? nullptr : &*found;
}

AccessoryInfo RobotAccessory::GetSavedAccessoryInfo(int bodyID, int slot) {
  const std::string key = StoreKey(bodyID, slot);
  const Store& store = SealedStore();
  return SoundOrEmpty({store.Read(key, 0), store.Read(key + "_pos", Vector3()),
                       store.Read(key + "_eul", Vector3()), store.Read(key + "_scale", 0.f),
                       store.Read(key + "_parttype", CustomizationType()), store.Read(key + "_partslot", 0)});
}

void RobotAccessory::SaveAccessoryInfo(int bodyID, int slot, const AccessoryInfo& info) {
  if (slot < 0 || slot >= MaxAccessoriesPerRobot || info == GetSavedAccessoryInfo(bodyID, slot)) return;
  const std::string key = StoreKey(bodyID, slot);
  Store& store = SealedStore();
  store.Write(key, info.accessoryID);
  store.Write(key + "_pos", info.position);
  store.Write(key + "_eul", info.eulerAngles);
  store.Write(key + "_scale", info.scale);
  store.Write(key + "_parttype", info.parentCustomizationType);
  store.Write(key + "_partslot", info.slotNumber);
}

void RobotAccessory::RemoveAll() {
  for (const PlayerCustomizable* body : PlayerCustomizables::All(CustomizationType::Body))
    for (int slot = 0; slot < MaxAccessoriesPerRobot; slot++)
      SaveAccessoryInfo(body->customizationID, slot, {});
}

bool RobotAccessory::editedAccessories() {
  return SealedStore().Read(EditedKey, false);
}

void RobotAccessory::SetEditedAccessories(bool edited) {
  SealedStore().Write(EditedKey, edited);
}

std::string RobotAccessory::GetSaveStringFromSaved(int bodyID) {
  std::string text = Text(bodyID, SlotSeparator);
  for (int slot = 0; slot < MaxAccessoriesPerRobot; slot++)
    text += Text(GetSavedAccessoryInfo(bodyID, slot).GetSaveStringForAccount(), SlotSeparator);
  return text;
}

std::string RobotAccessory::GetTotalAccountSaveString() {
  std::string text;
  for (const PlayerCustomizable* body : PlayerCustomizables::All(CustomizationType::Body))
    if (body->enabledForUse) text += Text(GetSaveStringFromSaved(body->customizationID), BodySeparator);
  return text;
}

void RobotAccessory::LoadSaveStringsFromAccount(const std::vector<std::string>& savedAccessories) {
  for (const std::string& text : savedAccessories) {
    const std::vector<std::string> pieces = FilledParts(text, SlotSeparator);
    if (pieces.empty()) continue;
    const int bodyID = NumberIn<int>(pieces.front()).value_or(-1);
    if (!PlayerCustomizables::Find(CustomizationType::Body, bodyID)) {
      Log::Warning("the account's accessories for the unknown body ", pieces.front().substr(0, 20),
                   " are skipped");
      continue;
    }
    for (int slot = 0; slot + 1 < std::ssize(pieces); slot++)
      SaveAccessoryInfo(bodyID, slot, AccessoryInfo::FromAccountSaveString(pieces[slot + 1]));
  }
}

std::string RobotAccessory::Key_ID(int slot) {
  return Text("acc_", slot, "_id");
}
std::string RobotAccessory::Key_Position(int slot) {
  return Text("acc_", slot, "_pos");
}
std::string RobotAccessory::Key_EulerAngles(int slot) {
  return Text("acc_", slot, "_eul");
}
std::string RobotAccessory::Key_Scale_CustType_Slot(int slot) {
  return Text("acc_", slot, "_scale_type_slot");
}
