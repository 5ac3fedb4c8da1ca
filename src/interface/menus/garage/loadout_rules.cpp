#include "menus/garage/loadout_rules.h"

#include <algorithm>

#include "backend/account/account_manager.h"
#include "backend/menu_replies.h"
#include "catalogue/body.h"
#include "catalogue/cosmetics.h"
#include "catalogue/customization.h"
#include "catalogue/movement.h"
#include "catalogue/ownership.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/weapon.h"
#include "robot/player.h"

namespace {
bool IsOffered(const PlayerCustomizable& part, const Fitting& slot) {
  return part.enabledForUse && (slot.extraID < 0 || part.extraID == slot.extraID) &&
         part.SuitsTeam(slot.team) && std::ranges::count(part.disabledForBodies, slot.body) == 0;
}

bool StaysOnGround(const PlayerCustomizable& part) {
  if (part.customizationType != CustomizationType::Movement) return false;
  const auto& movement = static_cast<const Movement&>(part);
  return !movement.wings && !movement.helicopter;
}

PartList Offered(const Fitting& slot) {
  PartList parts;
  for (const PlayerCustomizable* part : PlayerCustomizables::All(slot.kind))
    if (IsOffered(*part, slot) && !(slot.mustFly && StaysOnGround(*part))) parts.push_back(part);
  return parts;
}

PartList Usable(const Fitting& slot, bool mayBeEmpty) {
  PartList parts = Offered(slot);
  std::erase_if(parts, [&](const PlayerCustomizable* part) {
    return !slot.MayKeep(*part) || !slot.HasRoomFor(*part) || (part->isNone() && !mayBeEmpty);
  });
  return parts;
}

auto CamoOrder(const PlayerCustomizable* camo) {
  return std::pair(camo->customizationID != 0, -int(static_cast<const Camo*>(camo)->priority));
}

bool SuitsClassOf(const Customization& option, const PlayerCustomizable& part) {
  return part.customizationType != CustomizationType::Body || option.customizationID == 0 ||
         static_cast<const BodyClassCustomization&>(option).classType ==
             static_cast<const Body&>(part).classType;
}

// Nobody should pay for more of what a gun can't have, or for less of what it hasn't.
bool HasUseFor(const PlayerCustomizable& part, const Customization& option) {
  if (part.customizationType != CustomizationType::Weapon) return true;
  const auto& gun = static_cast<const Weapon&>(part);
  const WeaponStats& stats = static_cast<const WeaponCustomization&>(option).stats;
  if (stats.ammoMultiplier > 1) return !gun.HasFixedMagazine();
  if (stats.recoilMultiplier < 1) return gun.muzzleClimb > 0;
  if (stats.rpmMultiplier > 1) return gun.shotsPerCharge != 1 || gun.reloadTime == 0;  // or that is its rate
  // The pause before the next shot is long enough for these to calm down.
  const bool firesSingly = gun.shotsPerCharge == 1 || gun.chargeUpDelay > 0;
  return stats.spreadIncreaseMultiplier >= 1 || (gun.spreadIncreasePerShot > 0 && !firesSingly);
}
}  // namespace

bool Fitting::HasRoomFor(const PlayerCustomizable& part) const {
  return part.CanEquip(int(std::ranges::count(inOtherSlots, &part)));
}

bool Fitting::MayKeep(const PlayerCustomizable& part) const {
  return Ownership::Unlocked(part) && part.InWeightClass(body);
}

bool Fitting::IsLegal(const PlayerCustomizable& saved) const {
  return IsOffered(saved, *this) && saved.InWeightClass(body) &&
         (Ownership::Unlocked(saved) || !AccountManager::HasRecord());
}

const PlayerCustomizable* Fitting::Replacement() const {
  const bool isEquipment = kind == CustomizationType::Weapon || kind == CustomizationType::Addon;
  const PartList parts = Usable(*this, !isEquipment);
  return parts.empty() ? nullptr : parts.front();
}

PartList Fitting::RandomCandidates() const {
  return Usable(*this, kind != CustomizationType::Weapon);
}

PartList Fitting::Listed(CategoryType category) const {
  PartList parts = Offered(*this);
  std::erase_if(parts, [&](const PlayerCustomizable* part) {
    return category != CategoryType::All && part->category != category && part->customizationID != 0;
  });
  if (kind == CustomizationType::Camo)
    std::ranges::stable_sort(parts, {}, CamoOrder);
  else
    std::ranges::stable_partition(parts, [&](const PlayerCustomizable* part) { return MayKeep(*part); });
  return parts;
}

std::vector<CategoryType> Fitting::Categories() const {
  std::vector categories{CategoryType::All};
  for (const PlayerCustomizable* part : Offered(*this))
    if (std::ranges::count(categories, part->category) == 0) categories.push_back(part->category);
  return categories;
}

std::vector<std::string> OptionKindsOf(const PlayerCustomizable& part) {
  if (part.isNone()) return {};
  if (part.customizationType == CustomizationType::Weapon) return {"Sight", "Perk 1", "Perk 2"};
  if (part.customizationType == CustomizationType::Body) return {"Perk 1", "Perk 2"};
  return {};
}

std::vector<const Customization*> OptionsFor(const PlayerCustomizable& part, int optionKind) {
  std::vector<const Customization*> options;
  for (const Customization* option : PlayerCustomizables::Options(part.customizationType)) {
    const bool sharesSide = (part.human && option->human) || (part.alien && option->alien);
    if (option->customizationType == optionKind && option->enabledForUse && sharesSide &&
        SuitsClassOf(*option, part) && HasUseFor(part, *option))
      options.push_back(option);
  }
  return options;
}

const Customization& SavedOption(const PlayerCustomizable& part, int optionKind) {
  return *PlayerCustomizables::GetCustomization(
      part.customizationType, optionKind, SavedLoadout::GetSelectedCustomizationID(part, optionKind, true));
}

std::int64_t ClassXP(ClassType classType) {
  const int inMatch = Player::LocalPlayer ? Player::LocalPlayer->scoreForClasses[int(classType)] : 0;
  return AccountManager::Info().GetXPForClassType(int(classType)) + inMatch;
}

int ClassLevel(ClassType classType) {
  return AccountManager::GetRankForXP(ClassXP(classType), true);
}

// Some guns come with a sight that others have to buy.
static bool IsBuiltIn(const Customization& option, const PlayerCustomizable& part) {
  return part.customizationType == CustomizationType::Weapon &&
         option.customizationType == static_cast<int>(WeaponCustomizationType::Sight) &&
         option.customizationID == static_cast<int>(static_cast<const Weapon&>(part).scopeType);
}

bool IsAvailable(const Customization& option, const PlayerCustomizable& part, ClassType robotClass) {
  if (IsBuiltIn(option, part)) return true;
  // Once bought it stays, whatever hull the gun is on.
  return Ownership::Unlocked(option, part) &&
         (option.cost > 0 || ClassLevel(robotClass) >= option.minBodyClassLevel - 1);
}

bool CanPay(const Price& price) {
  return price.cost <= (price.costsGold ? AccountManager::Gold() : AccountManager::Credits());
}
