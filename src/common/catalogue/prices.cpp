#include "catalogue/prices.h"

#include "backend/backend_protocol.h"
#include "base/json.h"
#include "base/log.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "objects/per_game.h"
#include "tuning/global_config.h"

// A cost that is missing or mistyped must not make the thing free. One below 0 takes it off sale.
template <class Entry, class Row>
static void Price(Entry* entry, const Row& row) {
  if (!entry || row.cost == NoPrice) return Log::WarnOnce("a price is skipped: ", WriteJson(row).Dump());
  entry->cost = row.cost;
  entry->costsGold = row.costsGold;
}

template <class Record>
static bool ReplaceWhole(const std::vector<std::string>& halves, size_t place, Record& record) {
  Record fresh;
  const Json json = place < halves.size() ? Json::Parse(halves[place]).value_or(Json()) : Json();
  if (!json.IsObject()) {
    Log::Warning("the backend's ", Record::ClassName, " are skipped: they are no whole record");
    return false;
  }
  JsonNotes ignored;
  ReadJson(json, fresh, ignored);
  record = std::move(fresh);
  return true;
}

bool CustomizablePrices::ApplyReply(std::string_view reply) {
  const std::vector<std::string> halves = Split(reply, Separator::Piece);
  Log::Info("CONFIG: ", WriteJson(GlobalConfig::Current()).Dump());
  const bool hasPrices = ReplaceWhole(halves, 0, PerGame<CustomizablePrices>());
  if (hasPrices) ApplyLastAgain();
  ReplaceWhole(halves, 1, GlobalConfig::Current());
  return hasPrices;
}

void CustomizablePrices::ApplyLastAgain() {
  const CustomizablePrices& last = PerGame<CustomizablePrices>();
  for (const CustomizablePrice& row : last.prices)
    Price(PlayerCustomizables::Find(static_cast<CustomizationType>(row.type), row.id), row);
  for (const CustomizableCustomizationPrice& row : last.customizableCustomizationPrices)
    Price(PlayerCustomizables::GetCustomization(static_cast<CustomizationType>(row.customizationType),
                                                row.customizableCustomizationType,
                                                row.customizableCustomizationID),
          row);
}

CustomizablePrices CustomizablePrices::OfCatalogue() {
  CustomizablePrices all;
  for (const CustomizationType kind : Enumerators<CustomizationType>()) {
    const int type = static_cast<int>(kind);
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
      all.prices.push_back({type, part->customizationID, part->cost, part->costsGold});
    for (const Customization* option : PlayerCustomizables::Options(kind))
      all.customizableCustomizationPrices.push_back(
          {type, option->customizationType, option->customizationID, option->cost, option->costsGold});
  }
  return all;
}
