/*
 * Looks up wares in the catalogue and works out which part is on sale. A sale is stored nowhere:
 * SaleAt derives it from the time and the price rules, so while rules and catalogue stay the same,
 * a turn keeps its part and price.
 */
#include "backend_server/wares.h"

#include "backend/backend_rules.h"
#include "backend_server/shelf.h"
#include "catalogue/cosmetics.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizables.h"

static const std::vector<const PlayerCustomizable*>& AllParts() {
  static const auto parts = [] {
    std::vector<const PlayerCustomizable*> all;
    for (const CustomizationType kind : Enumerators<CustomizationType>())
      std::ranges::copy(PlayerCustomizables::All(kind), std::back_inserter(all));
    return all;
  }();
  return parts;
}

const PlayerCustomizable* PartCalled(const std::string& identifier) {
  const auto found = std::ranges::find(AllParts(), identifier, &PlayerCustomizable::FullIdentifier);
  return found == AllParts().end() ? nullptr : *found;
}

const Customization* OptionCalled(const std::string& identifier) {
  for (const PlayerCustomizable* part : AllParts())
    for (const Customization* option : PlayerCustomizables::Options(part->customizationType))
      if (option->FullIdentifier(*part) == identifier) return option;
  return nullptr;
}

// These are owned with their camo or not at all, whatever they are said to cost.
static bool ComesWithCamo(const PlayerCustomizable& part) {
  using enum CustomizationType;
  // The cast below relies on parts of these three kinds being CamoReward objects, so the kind is
  // tested first.
  const CustomizationType kind = part.customizationType;
  return (kind == Effects || kind == Trail || kind == Dust) &&
         !static_cast<const CamoReward&>(part).camosThatCanUnlockThis.empty();
}

bool IsForSale(const PlayerCustomizable& part) {
  return part.enabledForUse && part.cost > 0 && !ComesWithCamo(part);
}

std::optional<Sale> SaleAt(std::int64_t time, const Shelf& shelf) {
  constexpr std::int64_t Day = 24 * 3600;
  const SaleRules rules = shelf.Read<PriceRules>("backend/Prices").sale;
  if (rules.everyDays < 1 || rules.roundTo < 1) return std::nullopt;
  const std::int64_t turn = time / Day / rules.everyDays;
  // With everyDays 7 and lastsDays 2, day 15 is in turn 2, which sells until day 16 begins. The
  // cap keeps a sale from outlasting its turn.
  const std::int64_t end = (turn * rules.everyDays + std::min(rules.lastsDays, rules.everyDays)) * Day;
  std::vector<const PlayerCustomizable*> choice;
  for (const PlayerCustomizable* part : AllParts())
    if (IsForSale(*part) && !part->costsGold && part->cost >= rules.fromCost) choice.push_back(part);
  if (time >= end || choice.empty()) return std::nullopt;
  const PlayerCustomizable* part = choice[turn % choice.size()];
  // Priced in whole steps: 1000 at factor 0.5 and roundTo 300 gives 2 steps, so 600. At least one
  // step is charged, so that nothing on sale is free.
  const int steps = static_cast<int>(Round(part->cost * rules.factor / rules.roundTo));
  return Sale{part, std::max(1, steps) * rules.roundTo, end};
}
