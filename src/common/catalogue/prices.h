// The backend's prices, which hold over those that are shipped or tuned.
#pragma once
#include <climits>
#include <string>
#include <vector>

#include "base/members.h"

constexpr int NoPrice = INT_MIN;  // 0 is free, and below that nobody can buy it

struct CustomizablePrice {
  MEMBERS(CustomizablePrice);
  FIELD(int, type) = -1;
  FIELD(int, id) = -1;
  FIELD(int, cost) = NoPrice;
  FIELD(bool, costsGold) = false;
};

struct CustomizableCustomizationPrice {
  MEMBERS(CustomizableCustomizationPrice);
  FIELD(int, customizationType) = -1;              // the kind of part
  FIELD(int, customizableCustomizationType) = -1;  // the kind of option
  FIELD(int, customizableCustomizationID) = -1;
  FIELD(int, cost) = NoPrice;
  FIELD(bool, costsGold) = false;
};

struct CustomizablePrices {
  MEMBERS(CustomizablePrices);
  FIELD(std::vector<CustomizablePrice>, prices);
  FIELD(std::vector<CustomizableCustomizationPrice>, customizableCustomizationPrices);

  static CustomizablePrices OfCatalogue();
  // Prices, "!_SEP_!", then the GlobalConfig. A half or a row that can't be used is named and skipped.
  static bool ApplyReply(std::string_view reply);  // says whether there were prices
  static void ApplyLastAgain();
};
