/*
 * Gathers the robot's slots once, sorted, and fills them from firstParts, from a given set of
 * parts through Fit, or from the save through ResetToSaved. Ids pass through KnownOrFirst, which
 * falls back on entry 0, and saved ones also through AllowedInPlaceOf, which looks for a
 * substitute that the team may use. Fit and ResetToSaved call Player::FinishAssembly once all
 * slots are filled; SetCustomization for a single slot does not.
 */
#include "assembly/player_customization.h"

#include <algorithm>

#include "base/log.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "objects/component_entry.h"
#include "robot/player.h"

COMPONENT(PlayerCustomization);

namespace {
auto FittingOrder(const CustomizedPart* slot) {
  const CustomizationType kind = slot->customizationType;
  // False sorts before true: the body yields (false, true), a turret (true, false), and the rest
  // (true, true), ordered by kind and slot number. The body leads because the names of the other
  // objects depend on it.
  return std::tuple(kind != CustomizationType::Body, kind != CustomizationType::Turret, kind,
                    slot->slotNumber);
}

bool IsAllowed(const PlayerCustomizable& part, int team) {
  const bool hasSide = team == HumanTeam || team == AlienTeam;
  // Entry 0 passes even when it is disabled, but still has to suit the side. A team that is
  // neither human nor alien skips that test.
  return (part.enabledForUse || part.customizationID == 0) && (!hasSide || part.SuitsTeam(team));
}

// The part itself where it may be used, or where nothing else may either.
const PlayerCustomizable& AllowedInPlaceOf(const PlayerCustomizable& part, int team, const Player& player) {
  if (IsAllowed(part, team)) return part;
  Log::Info(NameOf(part.customizationType), " ", part.customizationID, " NOT ENABLED FOR USE! ",
            player.profileName);
  for (const PlayerCustomizable* other : PlayerCustomizables::All(part.customizationType))
    if (other->enabledForUse && other->SuitsTeam(team)) return *other;
  return part;
}

const PlayerCustomizable& KnownOrFirst(CustomizationType kind, int id) {
  if (const PlayerCustomizable* part = PlayerCustomizables::Find(kind, id)) return *part;
  Log::Warning("value of ", id, " for key ", NameOf(kind), "(", int(kind),
               ") was outside of index! Resetting to zero");
  return *PlayerCustomizables::Find(kind, 0);
}
}  // namespace

void PlayerCustomization::Created() {
  player = Object().Find<Player>();
  // Judged only once: a slot switched off later stays in the list and goes on receiving parts,
  // while one that is off now is never fitted from here.
  for (CustomizedPart* slot : Object().AllBelow<CustomizedPart>())
    if (slot->enabledForUse) slots.push_back(slot);
  std::ranges::sort(slots, {}, FittingOrder);
}

// Not before, since the slots are created after the root.
void PlayerCustomization::Enabled() {
  // With a body already in place, being enabled again does not throw the robot back to its first
  // parts.
  if (!Slot(CustomizationType::Body)->spawnedObject) Fit(firstParts);
}

CustomizedPart* PlayerCustomization::Slot(CustomizationType kind, int slotNumber) const {
  for (CustomizedPart* slot : slots)
    if (slot->customizationType == kind && slot->slotNumber == slotNumber) return slot;
  return nullptr;
}

void PlayerCustomization::SetCustomization(const PlayerCustomizable& part, int slotNumber) {
  if (CustomizedPart* slot = Slot(part.customizationType, slotNumber)) slot->SetCustomization(part);
}

void PlayerCustomization::Fit(const RobotParts& parts) {
  for (CustomizedPart* slot : slots) {
    const CustomizationType kind = slot->customizationType;
    slot->SetCustomization(KnownOrFirst(kind, parts.IdFor(kind, slot->slotNumber)));
  }
  player->FinishAssembly();
}

void PlayerCustomization::ResetToSaved(int team, int savedBody) {
  const int savedForTeam = int(SavedLoadout::GetSavedBodyTypeForTeam(team));
  // A body id that the catalogue lacks, -1 among them, gives way to the one saved for the team.
  const int wanted = PlayerCustomizables::Find(CustomizationType::Body, savedBody) ? savedBody : savedForTeam;
  const PlayerCustomizable& hull =
      AllowedInPlaceOf(KnownOrFirst(CustomizationType::Body, wanted), team, *player);
  // Parts are saved per team and body, so from here on the hull that is really fitted counts, not
  // the one that was wanted.
  const auto body = BodyType(hull.customizationID);
  // The save is corrected only if the wanted body is the team's saved one. Any other body is
  // replaced on the robot alone.
  if (wanted == savedForTeam && hull.customizationID != wanted) SavedLoadout::SaveBodyTypeForTeam(team, body);

  // Depends on the order of the slots: the turret has settled which guns are enabled before
  // SavedPart asks for theirs.
  for (CustomizedPart* slot : slots)
    slot->SetCustomization(slot->customizationType == CustomizationType::Body ? hull
                                                                              : SavedPart(*slot, team, body));
  player->refreshAccessories = true;
  player->FinishAssembly();
}

const PlayerCustomizable& PlayerCustomization::SavedPart(const CustomizedPart& slot, int team,
                                                         BodyType body) const {
  const CustomizationType kind = slot.customizationType;
  const int saved = SavedLoadout::GetSavedCustomizable(kind, slot.slotNumber, team, body);
  // A turret that came while the garage was closed may have brought a mount without a gun. The garage chooses
  // one when it opens; until then this will do.
  const bool isBareMount = kind == CustomizationType::Weapon && slot.enabledForUse && saved == 0;
  // A saved 0 is replaced by the default only for an enabled weapon slot; elsewhere 0 stands as a
  // choice.
  const int wanted = isBareMount ? SavedLoadout::GetDefaultCustomizable(kind, slot.slotNumber, body) : saved;
  const PlayerCustomizable& part = AllowedInPlaceOf(KnownOrFirst(kind, wanted), team, *player);
  // Compared with what was wanted, not with what was saved: a default put on a bare mount stays
  // out of the save, and only a substitute for an unknown or forbidden part is written.
  if (part.customizationID != wanted) SavedLoadout::SaveCustomizable(part, slot.slotNumber, team, body);
  return part;
}

int PlayerCustomization::GetCountOfPartsOfTypeOnVehicle(const PlayerCustomizable& part) const {
  // Compares addresses, not ids, because entries of different kinds can share an id such as 0. The
  // part must therefore be the catalogue's own entry, not a copy.
  return int(
      std::ranges::count(slots, &part, [](const CustomizedPart* slot) { return slot->playerCustomizable; }));
}
