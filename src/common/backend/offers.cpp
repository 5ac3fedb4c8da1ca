/*
 * Keeps the last start-up record and its sale in step with the catalogue. During a sale the part
 * itself carries the sale price, while the sale remembers the price to put back. A new record ends
 * the old sale before it begins its own, and new prices are followed by KeepSale, which lays the
 * sale price over them again.
 */
#include "backend/offers.h"

#include "base/clock.h"
#include "base/log.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "catalogue/prices.h"
#include "objects/per_game.h"

static std::int64_t Now() {
  return static_cast<std::int64_t>(Clock::Utc());
}

static Price ExchangePrice(PlayerCustomizable& part, Price price) {
  return {std::exchange(part.cost, price.cost), std::exchange(part.costsGold, price.costsGold)};
}

Offers& Offers::Current() {
  return PerGame<Offers>();
}

void Offers::TakeStartupRecord(StartupRecord received) {
  record = std::move(received);
  gotStartupRecord = true;
  // Must come before ExchangePrice below. If a part costing 100 is on sale for 60 and is featured
  // again, 60 would otherwise be remembered as its original price.
  EndSale();
  PlayerCustomizable* part =
      PlayerCustomizables::Find(static_cast<CustomizationType>(record.featuredType), record.featuredIndex);
  const std::optional<Price> price = SalePriceIn(record.salePrice);
  const std::optional<std::int64_t> end = UtcTimeIn(record.saleEnd);
  if (!part || !price || !end)
    Log::WarnOnce("dropped a sale whose part, price or end can't be read");
  else if (Now() < *end)
    BeginSale({part, ExchangePrice(*part, *price), *price, *end});
  pricesChanged.Raise();
}

void Offers::TakePrices(std::string_view reply) {
  GotPrices |= CustomizablePrices::ApplyReply(reply);
  KeepSale(Now());
  pricesChanged.Raise();
}

void Offers::KeepSale(std::int64_t now) {
  if (!sale) return;
  const Price found = ExchangePrice(*sale->part, sale->newPrice);
  // A different price means that the catalogue has been rewritten since. With 100 on sale for 60
  // and a new price of 120, the part goes back to 60 and 120 is what returns when the sale ends.
  if (found != sale->newPrice) sale->originalPrice = found;
  if (now < sale->end) return;
  EndSale();
  pricesChanged.Raise();
}

void Offers::BeginSale(const FeaturedSale& begun) {
  const auto& [cost, costsGold] = begun.originalPrice;
  Log::Info("PC: ", begun.part->name, " ORIGINAL PRICE: ", cost, costsGold ? " GOLD" : " CREDITS",
            " END DATE: ", record.saleEnd);
  sale = begun;
}

void Offers::EndSale() {
  if (sale) ExchangePrice(*sale->part, sale->originalPrice);
  sale.reset();
}
