// What the catalogue's smaller records work out from their own fields.
#include <algorithm>

#include "base/clock.h"
#include "base/store.h"
#include "base/text.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "catalogue/customization.h"
#include "catalogue/movement.h"
#include "catalogue/player_part_stats.h"
#include "catalogue/saved_loadout.h"
#include "language/language_manager.h"

// The field's name decides how it combines: one that ends in "Add" is summed, so 5 and 3 give 8,
// and another is multiplied, so 1.2 and 0.5 give 0.6. A new field must be named to suit, and must
// be a float, since the reference binds to nothing else.
template <class Stats>
static void Combine(Stats& stats, const Stats& other) {
  MemberAccess::Walk<Stats>([&](auto member) {
    float& value = stats.*member.pointer;
    const float change = other.*member.pointer;
    value = std::string_view(member.name).ends_with("Add") ? value + change : value * change;
  });
}

void StatsChange::Multiply(const StatsChange& other) {
  Combine(*this, other);
}
void WeaponStats::Multiply(const WeaponStats& other) {
  Combine(*this, other);
}
void BodyStats::Multiply(const BodyStats& other) {
  Combine(*this, other);
}

// Holds the part's id as well as the option's, so a purchase counts for that part alone: option 2
// of kind 1 on weapon 3 gives "Weapon_3_1_2".
std::string Customization::FullIdentifier(const PlayerCustomizable& part) const {
  return Text(NameOf(part.customizationType), "_", part.customizationID, "_", customizationType, "_",
              customizationID);
}

float Addon::GetMovementMult(const Movement& movement) const {
  return movement.ByKind(multiplierWheels, multiplierLegs, multiplierWings, multiplierHeli);
}

const ClassAbility& BodyClass::GetAbilityAtLevel(int level) const {
  // With three levels, -1 gives the first and 5 the last. The list must have at least one entry,
  // or the upper bound falls below the lower.
  return abilityLevels[std::clamp(level, 0, static_cast<int>(abilityLevels.size()) - 1)];
}

PartInfo PlayerPartStats::GetPartInfo(PartType type) const {
  const auto found = std::ranges::find(partInfos, type, &PartInfo::partType);
  // A type without an entry borrows the first one, and an empty list gives a blank record.
  return found != partInfos.end() ? *found : partInfos.empty() ? PartInfo() : partInfos.front();
}

// The time is kept in the body's own record, so the wait belongs to that kind of body and goes on
// when another is chosen.
void Body::Died(float factor) const {
  timeLastDiedUsingThisBody = Clock::Now();
  delayFactor = factor;
}

float Body::DelayUntilNextRespawn() const {
  // A delay of 10 with factor 0.5 and 2 gone by leaves 3. Once the wait is over the result is
  // negative, not 0.
  return hangarRespawnDelay * delayFactor - Clock::Since(timeLastDiedUsingThisBody);
}

static std::string BotNameKey(const Body& body) {
  return Text("BotName_", body.customizationID);
}

std::string Body::LocalSavedBotName(std::string_view ownerName) const {
  return SavedLoadout::ReadOwn(SealedStore(), BotNameKey(*this),
                               Translate("[x]'s bot", ownerName.empty() ? "Guest" : std::string(ownerName)));
}

void Body::SaveBotName(const std::string& botName) const {
  SealedStore().Write(SavedLoadout::KeyHere(BotNameKey(*this)), botName);
}
