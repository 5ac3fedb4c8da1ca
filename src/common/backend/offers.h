// What the backend offers in this run: the last start-up record, and the sale that it names.
#pragma once
#include "backend/menu_replies.h"
#include "base/event.h"

struct PlayerCustomizable;

struct FeaturedSale {
  PlayerCustomizable* part;
  Price originalPrice, newPrice;
  std::int64_t end;  // since 1970
};

class Offers {
 public:
  static Offers& Current();

  StartupRecord record;  // defaults until one has come
  bool gotStartupRecord = false, GotPrices = false;
  std::optional<FeaturedSale> sale;  // while it lasts, the part's cost in the catalogue is the new price
  static inline Event<> pricesChanged;

  // In either order.
  void TakeStartupRecord(StartupRecord received);
  void TakePrices(std::string_view reply);

  // Ends the sale when it is over, and puts its price back over any that has come since.
  void KeepSale(std::int64_t now);

 private:
  void BeginSale(const FeaturedSale& begun);
  void EndSale();
};
