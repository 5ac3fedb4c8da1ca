/*
 * Builds the text keys for saved and published loadouts, and turns published keys back into
 * catalogue entries. The readers split a key at its underscores, check the numbers against their
 * limits and then look up the entry. Both set slot to 0 first, so that each early return leaves it
 * there.
 */
#include "catalogue/loadout_keys.h"

#include "base/text.h"
#include "catalogue/player_customizables.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

// From 0 to below the limit, or -1.
static int IndexIn(std::string_view text, int limit) {
  const int number = NumberIn<int>(text).value_or(-1);
  return number >= 0 && number < limit ? number : -1;
}

// Kind 12, slot 10, team 1 and body 5 give customization_12_1_5_10. When the teams share their
// saves, the team is written as 0 for both, which gives customization_12_0_5_10.
std::string LoadoutKeys::GetIdentifierKeyWithSlot(CustomizationType kind, int slot, int team, BodyType body) {
  const int savedTeam = GameSettings::General().separateLoadoutSavesByTeam ? team : 0;
  return Text(GetIdentifierKey(kind), "_", savedTeam, "_", static_cast<int>(body), "_", TwoDigits(slot));
}

std::string LoadoutKeys::IdentifierSavedBody(int team) {
  return Text("savedbody_", team);
}

std::string LoadoutKeys::GetIdentifierKey(CustomizationType kind) {
  return "customization_" + TwoDigits(static_cast<int>(kind));
}

std::string LoadoutKeys::GetIdentifierKeyWithSlotForProperties(CustomizationType kind, int slot) {
  return Text(GetIdentifierKey(kind), "_", TwoDigits(slot));
}

std::string LoadoutKeys::GetHealthIdentifierKeyWithSlot(CustomizationType kind, int slot) {
  return GetIdentifierKeyWithSlotForProperties(kind, slot) + "_hp";
}

// Written without padding: kind 3, slot 4 and option kind 1 give 3_4_1.
std::string LoadoutKeys::MultiplayerIdentifier(CustomizationType kind, int slot, int optionKind) {
  return Text(static_cast<int>(kind), "_", slot, "_", optionKind);
}

const PlayerCustomizable* LoadoutKeys::GetCustomizableFromIdentifier(std::string_view key, int id,
                                                                     int& slot) {
  slot = 0;
  const std::vector<std::string> fields = Split(key, "_");
  // This also turns away health keys, whose _hp ending makes a fourth field.
  if (fields.size() != 3) return nullptr;
  const auto kind = static_cast<CustomizationType>(IndexIn(fields[1], CustomizationTypeCount));
  const int wantedSlot = IndexIn(fields[2], MostSlots);
  const PlayerCustomizable* part = PlayerCustomizables::Find(kind, id);
  // Building the key again checks the first field, which nothing else here looks at, and refuses
  // other spellings of the same numbers. Capitals are accepted.
  if (!part || wantedSlot < 0 || Lower(key) != GetIdentifierKeyWithSlotForProperties(kind, wantedSlot))
    return nullptr;
  slot = wantedSlot;
  return part;
}

const Customization* LoadoutKeys::FromMultiplayerIdentifier(std::string_view key, int optionID, int& slot) {
  slot = 0;
  const std::vector<std::string> fields = Split(key, "_");
  if (fields.size() != 3) return nullptr;
  const auto kind = static_cast<CustomizationType>(IndexIn(fields[0], CustomizationTypeCount));
  const int wantedSlot = IndexIn(fields[1], MostSlots);
  // The option's kind has no limit of its own here. Text that is no number becomes -1 and is left
  // to the lookup to refuse.
  const Customization* option =
      PlayerCustomizables::GetCustomization(kind, NumberIn<int>(fields[2]).value_or(-1), optionID);
  if (!option || wantedSlot < 0) return nullptr;
  slot = wantedSlot;
  return option;
}
