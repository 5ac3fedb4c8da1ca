/*
 * Answers what the current account may use by looking into its lists and counts. A part is opened
 * by an owned camo, by being free with its requirements met, or by standing in the account's list;
 * the last two ways also ask for the rank. Sub-options and accessories have lists of their own.
 * Each answer is worked out anew from AccountManager, so a change to the account shows at the next
 * call.
 */
#include "catalogue/ownership.h"

#include <algorithm>

#include "backend/account/account_manager.h"
#include "base/text.h"
#include "catalogue/cosmetics.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizables.h"
#include "catalogue/robot_accessory.h"
#include "language/language_manager.h"

// The cast holds only for kinds whose records derive from CamoReward, so a kind may join this test
// only if its record does.
static const CamoReward* AsCamoReward(const PlayerCustomizable& part) {
  const CustomizationType kind = part.customizationType;
  const bool isOne = kind == CustomizationType::Effects || kind == CustomizationType::Trail ||
                     kind == CustomizationType::Dust;
  return isOne ? static_cast<const CamoReward*>(&part) : nullptr;
}

bool Ownership::Unlocked(const PlayerCustomizable& part) {
  if (const CamoReward* reward = AsCamoReward(part); reward && !reward->camosThatCanUnlockThis.empty()) {
    // One owned camo is enough and skips the part's own rank check. A camo is itself no
    // CamoReward, so the call goes one step deep.
    for (const CamoType camo : reward->camosThatCanUnlockThis)
      if (Unlocked(PlayerCustomizables::Get(camo))) return true;
    if (part.cost > 0) return false;
  }
  const bool isForAll = part.cost == 0 && UnmetUnlockRequirements(part).empty();
  if (!isForAll &&
      std::ranges::count(AccountManager::Info().unlockedCustomizables, part.FullIdentifier()) == 0)
    return false;
  // A minLevel of 5 asks for rank 4, and 0 or 1 lets rank 0 through.
  return AccountManager::Rank() >= part.minLevel - 1;  // levels are shown from 1, ranks count from 0
}

bool Ownership::Unlocked(const Customization& option, const PlayerCustomizable& part) {
  return option.cost == 0 || std::ranges::count(AccountManager::Info().unlockedCustomizableCustomizations,
                                                option.FullIdentifier(part)) > 0;
}

bool Ownership::Unlocked(const RobotAccessory& accessory) {
  return std::ranges::count(AccountManager::Info().unlockedAccessories, accessory.accessoryID) > 0;
}

std::vector<UnlockRequirement> Ownership::UnmetUnlockRequirements(const PlayerCustomizable& part) {
  std::vector<UnlockRequirement> unmet = part.unlockRequirements;
  const auto kills = static_cast<float>(AccountManager::Info().kills);
  // With a goal of 50, the requirement stays at 49 kills and goes at 50. One of another statType
  // would be dropped as if met.
  std::erase_if(unmet, [&](const UnlockRequirement& one) {
    return one.statType != UnlockStatType::Kills || kills >= one.minToUnlock;
  });
  return unmet;
}

std::string Ownership::UnlockRequirementsString(const PlayerCustomizable& part) {
  std::string lines;
  for (const UnlockRequirement& one : UnmetUnlockRequirements(part))
    lines += TranslateWith(one.formattedUnlockString, {{"[x]", Shortest(one.minToUnlock)},
                                                       {"[c]", Text(AccountManager::Info().kills)}}) +
             "\n";
  return lines;
}
