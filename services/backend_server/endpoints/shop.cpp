// Prices and purchases. What the game says that a thing costs only tells what the player has agreed to.
// The garage takes a reply with "not" for a refusal, and one with "gold" for a lack of gold.
#include "backend/menu_replies.h"
#include "backend_server/startup_record.h"
#include "backend_server/wares.h"
#include "base/text.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "catalogue/prices.h"
#include "catalogue/robot_accessory.h"

// Tells the game what things cost, and sells them for gold or credits. Each purchase looks its
// thing up in the catalogue, puts name and current price into a Ware, and hands that to Sell with
// the buyer's list of such things. Sell makes the checks common to all purchases and is the one
// place that changes balance and list. Only parts can be on sale, through PriceOf.
constexpr const char* NotForSale = "That is not for sale";

namespace {
struct Ware {
  std::string name;
  int cost;
  bool costsGold;
};
}  // namespace

static std::string GetPrices(Request& request) {
  // Built at the first request and kept until the server ends, while the multipliers are read anew
  // each time.
  static const std::string prices = WriteJson(CustomizablePrices::OfCatalogue()).Dump();
  const Json multipliers = request.shelf.Record("tuning/GlobalConfig").value_or(Json::Object());
  return Text(prices, Separator::Piece, DumpWithout("!", multipliers));
}

static std::string Receipt(const Ware& ware) {
  const std::string name = Lower(ware.name);
  // Found inside words too: a thing called "Knot" holds "not", so its name is left out of the
  // receipt.
  const bool wouldMislead = name.find("not") != name.npos || name.find("gold") != name.npos;
  return wouldMislead ? "Yours now!" : "Yours now: " + ware.name;
}

static bool IsAgreedTo(const Ware& ware, const Form& form) {
  if (!form.Has("cost")) return true;
  // A price that has fallen is fine, one that has risen is not: who agreed to 100 gets it for 80,
  // but not for 120. The currency must be the same.
  return form.Flag("costsGold") == ware.costsGold && form.Number("cost", 0, INT32_MAX) >= ware.cost;
}

template <class Identifier>
static std::string Sell(Request& request, const Ware& ware, std::vector<Identifier>& owned,
                        Identifier identifier) {
  AccountInfo& buyer = request.account->info;
  // Also keeps a negative cost from adding to the balance below.
  if (ware.cost <= 0) return NotForSale;
  if (std::ranges::count(owned, identifier)) return "Not needed: you have it already";
  if (!IsAgreedTo(ware, request.form)) return PriceHasChanged;
  // A reference, so the subtraction changes the account itself. The test that follows keeps the
  // balance from falling below zero.
  int& balance = ware.costsGold ? buyer.gold : buyer.credits;
  if (balance < ware.cost) return ware.costsGold ? "Not enough gold" : "Not enough credits";
  balance -= ware.cost;
  owned.push_back(std::move(identifier));
  return Receipt(ware);
}

// The price that the menu has promised: the backend's own sale, or the operator's.
static Price PriceOf(const PlayerCustomizable& part, const Request& request) {
  const StartupRecord record = StartupRecordFor(request);
  const auto kind = static_cast<CustomizationType>(record.featuredType);
  const std::optional<Price> price = SalePriceIn(record.salePrice);
  // Compares addresses, so the part must be the catalogue's own object, as PartCalled's pointer is
  // here, and not a copy. Without a readable price or after the sale's end, the catalogue's price
  // holds.
  const bool isOnSale = PlayerCustomizables::Find(kind, record.featuredIndex) == &part && price &&
                        request.now < UtcTimeIn(record.saleEnd);
  return isOnSale ? *price : Price{part.cost, part.costsGold};
}

static std::string BuyItem(Request& request) {
  AccountInfo& buyer = request.account->info;
  const std::string item = request.form.Text("item");
  // The flag decides which catalogue is searched and which list of the buyer grows.
  if (request.form.Flag("customizableCustomization")) {
    const Customization* option = OptionCalled(item);
    if (!option || !option->enabledForUse) return NotForSale;
    return Sell(request, {option->name, option->cost, option->costsGold},
                buyer.unlockedCustomizableCustomizations, item);
  }
  const PlayerCustomizable* part = PartCalled(item);
  if (!part || !IsForSale(*part)) return NotForSale;
  const Price price = PriceOf(*part, request);
  return Sell(request, {part->name, price.cost, price.costsGold}, buyer.unlockedCustomizables, item);
}

static std::string BuyAccessory(Request& request) {
  AccountInfo& buyer = request.account->info;
  const RobotAccessory* wanted =
      RobotAccessory::GetAccessory(request.form.Whole("accessoryID", -1, INT32_MAX));
  if (!wanted) return NotForSale;
  // Accessories are owned by number, parts and options by name, hence Sell's template.
  return Sell(request, {wanted->accessoryName, wanted->price, wanted->costsGold}, buyer.unlockedAccessories,
              wanted->accessoryID);
}

static const bool shopIsEntered = Endpoint::Enter({
    {"get-pricesV3.php", GetPrices},
    {"buy_item.php", BuyItem, LoggedIn},
    {"buy_accessory.php", BuyAccessory, LoggedIn},
});
