// Parts drawn by chance, for bots and prizes.
#include "base/random.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"

static const PlayerCustomizable& Draw(CustomizationType kind,
                                      std::span<const PlayerCustomizable* const> among, auto suits) {
  const std::span<PlayerCustomizable* const> all = PlayerCustomizables::All(kind);
  std::vector<const PlayerCustomizable*> kept(among.begin(), among.end());
  if (kept.empty()) kept.assign(all.begin(), all.end());
  std::erase_if(kept, [&](const PlayerCustomizable* part) { return !suits(*part); });
  return kept.empty() ? *all.front() : *OneOf(kept);
}

static int SideToDrawFor(int team) {
  return PlayerCustomizables::ForceTeam() >= 0 ? PlayerCustomizables::ForceTeam() : team;
}

// Bots can't handle these.
static bool NeedsAHuman(const PlayerCustomizable& part) {
  if (part.customizationType != CustomizationType::Weapon) return false;
  const auto& weapon = static_cast<const Weapon&>(part);
  return weapon.closeRangeDamage || weapon.beam;
}

const PlayerCustomizable& PlayerCustomizables::GetRandomCustomizableOfType(
    CustomizationType kind, BodyType body, bool allowNothing, int team,
    std::span<const PlayerCustomizable* const> randomList) {
  return Draw(kind, randomList, [&](const PlayerCustomizable& part) {
    return (allowNothing || part.customizationID != 0) && !NeedsAHuman(part) &&
           part.Fits(body, SideToDrawFor(team));
  });
}

const Body& PlayerCustomizables::GetRandomBody(int team) {
  return static_cast<const Body&>(Draw(CustomizationType::Body, {}, [&](const PlayerCustomizable& body) {
    return body.enabledForUse && body.customizationID != 0 && body.SuitsTeam(SideToDrawFor(team));
  }));
}
