// What a part or sub-option that the player doesn't have costs, why it can't be had yet, and the button to
// buy it.
#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/offers.h"
#include "base/clock.h"
#include "catalogue/body.h"
#include "catalogue/customization.h"
#include "catalogue/ownership.h"
#include "language/language_manager.h"
#include "menus/garage/customize_screen.h"
#include "menus/garage/garage_texts.h"
#include "menus/widgets/screen_helpers.h"
#include "menus/widgets/ui_sounds.h"
#include "objects/component_entry.h"
#include "player/player.h"
#include "widgets/controls/button.h"
#include "widgets/image.h"
#include "widgets/label.h"

class PurchaseBlock : public GarageSection {
  MEMBERS(PurchaseBlock);
  FIELD(bool, sellsOption) = false;
  FIELD(Ref<SceneObject>, locked);
  FIELD(Ref<Image>, currencyIcon);
  FIELD(Ref<Label>, costText);
  FIELD(Ref<Label>, savingsText);
  FIELD(Ref<Label>, saleEndTimer);
  FIELD(Ref<Label>, reasonText);
  FIELD(Ref<Button>, buyButton);

  void Refresh() override {
    const std::optional<Tag> tag = sellsOption ? TagOfOption() : TagOfPart();
    locked->SetActive(tag.has_value());
    if (!tag) return;
    const auto [cost, costsGold] = tag->price;
    currencyIcon->picture = costsGold ? "gold" : "credits";
    currencyIcon->color = costText->color = costsGold ? "gold" : "text";
    costText->text = cost > 0 ? InThousands(cost) : "---";
    const bool canPay = cost <= (costsGold ? AccountManager::Gold() : AccountManager::Credits());
    const std::string lack = canPay ? "" : Translate(costsGold ? "Not enough gold!" : "Not enough credits!");
    GiveReason(tag->obstacle.empty() ? lack : tag->obstacle);
    buyButton->isOff = isBuying || cost <= 0 || !reasonText->text.empty();
    ShowSavings();
  }

  void Buy() {
    if (std::exchange(isBuying, true)) return;
    buyButton->isOff = true;
    AccountRequests::BuyCustomizable(Garage().ActivePart(),
                                     sellsOption ? Garage().selectedCustomization : nullptr, *this,
                                     [this](const std::string& reply) { Answered(reply); });
  }
  OPERATION(Buy)

 private:
  struct Tag {
    Price price;
    std::string obstacle;
  };

  bool isBuying = false;
  std::int64_t secondsShown = -1;

  std::optional<Tag> TagOfPart() const {
    const PlayerCustomizable& part = Garage().ActivePart();
    if (Ownership::Unlocked(part)) return {};
    return Tag{{part.cost, part.costsGold}, WhyNotForSale(part)};
  }

  std::optional<Tag> TagOfOption() const {
    const Customization* option = Garage().selectedCustomization;
    const ClassType robotClass = Garage().Robot().body->classType;
    if (!option || IsAvailable(*option, Garage().ActivePart(), robotClass)) return {};
    Tag tag{{option->cost, option->costsGold}, ""};
    if (ClassLevel(robotClass) < option->minBodyClassLevel - 1)
      tag.obstacle = Replaced(Translate("REQUIRES [x] LEVEL [y]", Translate(Upper(NameOf(robotClass)))),
                              "[y]", Text(option->minBodyClassLevel));
    return tag;
  }

  const FeaturedSale* Sale() const {
    const std::optional<FeaturedSale>& sale = Offers::Current().sale;
    return !sellsOption && sale && sale->part == &Garage().ActivePart() ? &*sale : nullptr;
  }

  void ShowSavings() {
    const FeaturedSale* sale = Sale();
    savingsText->Object().SetActive(sale);
    saleEndTimer->Object().SetActive(sale);
    if (!sale) return;
    const int full = sale->originalPrice.cost,
              percent = full > 0 ? (full - sale->part->cost) * 100 / full : 0;
    savingsText->text = Text(Translate("instead of [x]", InThousands(full)), " (-", percent, "%)");
  }

  void Update() override {
    const FeaturedSale* sale = Sale();
    if (!sale) return;
    const auto left = std::max<std::int64_t>(sale->end - std::int64_t(Clock::Utc()), 0);
    if (std::exchange(secondsShown, left) != left) saleEndTimer->text = SaleCountdown(left);
  }

  void GiveReason(const std::string& reason) {
    reasonText->text = reason;
    reasonText->Object().SetActive(!reason.empty());
  }

  // After a success the button stays off: the account's new record follows, and takes the whole block away.
  void Answered(const std::string& reply) {
    isBuying = false;
    const bool isBought = reply.find("not") == std::string::npos;
    UISounds::Play(isBought ? "purchase" : "disallowed");
    if (isBought) return;
    Refresh();
    if (reasonText->text.empty()) GiveReason(Translate("The purchase did not go through"));
  }
};
COMPONENT(PurchaseBlock);
