// What there is to buy: the game's own catalogue, found by the identifiers under which accounts own things.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

class Shelf;
struct Customization;
struct PlayerCustomizable;

struct Sale {
  const PlayerCustomizable* part;
  int cost;  // credits
  std::int64_t end;
};

const PlayerCustomizable* PartCalled(const std::string& identifier);
const Customization* OptionCalled(const std::string& identifier);
bool IsForSale(const PlayerCustomizable& part);
std::optional<Sale> SaleAt(std::int64_t time, const Shelf& shelf);
