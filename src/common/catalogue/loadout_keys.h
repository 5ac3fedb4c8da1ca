// The keys under which a loadout is saved and published.
// Saves and other versions of the game rely on their form.
#pragma once
#include <string>

#include "catalogue/part_types.h"

struct Customization;
struct PlayerCustomizable;

constexpr int MostSlots = 20;  // of one kind on a robot

class LoadoutKeys {
 public:
  // In the plain store.
  static std::string GetIdentifierKeyWithSlot(CustomizationType kind, int slot, int team, BodyType body);
  static std::string IdentifierSavedBody(int team);

  // Among a member's properties.
  static std::string GetIdentifierKey(CustomizationType kind);
  static std::string GetIdentifierKeyWithSlotForProperties(CustomizationType kind, int slot);
  static std::string GetHealthIdentifierKeyWithSlot(CustomizationType kind, int slot);
  static std::string MultiplayerIdentifier(CustomizationType kind, int slot,
                                           int optionKind);  // too short to allocate

  // For whatever a peer has published: none, and slot 0, unless key and id are those of a real entry.
  static const PlayerCustomizable* GetCustomizableFromIdentifier(std::string_view key, int id, int& slot);
  static const Customization* FromMultiplayerIdentifier(std::string_view key, int optionID, int& slot);
};
