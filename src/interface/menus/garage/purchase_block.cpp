// What a part or sub-option that the player doesn't have
// costs, why it can't be had yet, and the button to buy it.
#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/account/outbox.h"
#include "backend/menu_requests.h"
#include "backend/offers.h"
#include "base/clock.h"
#include "catalogue/body.h"
#include "catalogue/customization.h"
#include "catalogue/ownership.h"
#include "language/language_manager.h"
#include "matchmaking/play_report.h"
#include "menus/garage/customize_screen.h"
#include "menus/garage/garage_texts.h"
#include "menus/garage/loadout_rules.h"
#include "menus/widgets/screen_helpers.h"
#include "menus/widgets/ui_sounds.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "widgets/controls/button.h"
#include "widgets/image.h"
#include "widgets/label.h"

// Refresh works out a price tag for the selected part or, with sellsOption set, the selected
// sub-option, and hides the block when there is none. Buy works the tag out again, sends the
// request and hands a copy of the purchase to Answered, which records it with the garage or keeps
// the refusal for Refresh to show. They share isBuying, which holds back a second request until
// the reply is in, and refusal, which lasts until something else is selected.
class PurchaseBlock : public GarageSection {
  MEMBERS(PurchaseBlock);
  FIELD(bool, sellsOption) = false;
  FIELD(Ref<SceneObject>, locked);
  FIELD(Ref<Image>, currencyIcon);
  FIELD(Ref<Label>, costText);
  FIELD(Ref<Label>, normalPrice);  // these three of a part on sale
  FIELD(Ref<Label>, savingsAmount);
  FIELD(Ref<Label>, saleEndTimer);
  FIELD(Ref<Label>, reasonText);
  FIELD(Ref<Button>, buyButton);

  void Refresh() override {
    const std::optional<Tag> tag = sellsOption ? TagOfOption() : TagOfPart();
    locked->SetActive(tag.has_value());
    if (!tag) return;
    // The sign of the cost matters: 0 shows neither number nor icon, a negative one shows "---",
    // and neither can be bought.
    const auto [cost, costsGold] = tag->price;
    currencyIcon->picture = costsGold ? "gold" : "credits";
    currencyIcon->color = costText->color = costsGold ? "gold" : "text";
    const bool isFree = cost == 0;  // and only a level or a deed is missing
    costText->text = isFree ? "" : cost > 0 ? InThousands(cost) : "---";
    currencyIcon->Object().SetActive(!isFree);
    // The exchange stores the new selection and yields the old one. A refusal belongs to one item,
    // so it goes when another is selected and stays when the same one is merely drawn again.
    if (std::exchange(wanted, Wanted()) != Wanted()) refusal.clear();
    // One reason shows at a time. An obstacle comes first, since no money would help, then what
    // the shop last answered, then a lack of funds.
    GiveReason(!tag->obstacle.empty() ? tag->obstacle
               : !refusal.empty()     ? refusal
               : CanPay(tag->price)   ? ""
                                      : LackOf(tag->price));
    // Too little money doesn't switch the button off. It only looks off through pretended below,
    // so a press still reaches Buy.
    buyButton->isOff = isBuying || cost <= 0 || !tag->obstacle.empty();
    // It still says where gold comes from.
    buyButton->pretended = CanPay(tag->price) ? std::nullopt : std::optional(ControlState{.isOff = true});
    ShowSavings();
  }

  void Buy() {
    // A second press before the reply would send the same purchase twice.
    if (isBuying) return;
    const PlayerCustomizable& part = Garage().ActivePart();
    const Customization* option = sellsOption ? Garage().selectedCustomization : nullptr;
    ReportPlay("tried_purchasing_customizable", {{"customizable", part.FullIdentifier()}});
    if (!Offers::Current().GotPrices) {
      MenuRequests::GetPrices(*this);  // for the next press
      return Refuse(Translate("Cannot purchase offline"));
    }
    if (!AccountManager::LoggedIn()) return Refuse(Translate("You must log in to buy items"));
    // The tag is worked out anew, so a part that was unlocked since the last Refresh isn't asked
    // for again.
    const std::optional<Tag> tag = sellsOption ? TagOfOption() : TagOfPart();
    if (!tag) return;
    // Refusing with an empty text still plays the sound, but clears an older refusal, so that
    // Refresh falls through to LackOf.
    if (!CanPay(tag->price)) {
      Refuse("");  // the reason stands there for as long as it holds
      if (tag->price.costsGold) SayNotEnoughGold();
      return;
    }
    // Set by hand because no Refresh runs between here and the reply.
    isBuying = buyButton->isOff = true;
    const Player& robot = Garage().Robot();
    // Captured by value in the callback: the player may select another part or robot before the
    // reply comes, and Answered must record what was asked for.
    const CustomizeScreen::Purchase purchase{&part,
                                             option,
                                             Garage().activeCustomizedPart->slotNumber,
                                             robot.team,
                                             robot.body->TypeOfBody,
                                             Outbox::Player()};
    AccountRequests::BuyCustomizable(
        part, option, *this, [this, purchase](const std::string& reply) { Answered(purchase, reply); });
  }
  OPERATION(Buy)

 private:
  struct Tag {
    Price price;
    std::string obstacle;
  };

  bool isBuying = false;
  // Serves as an identity only: it is compared with the present selection and never followed.
  const void* wanted = nullptr;
  std::string refusal;  // of what is wanted; it outlasts the account's record that follows a purchase
  // The countdown never goes below 0, so -1 makes the first Update write the label.
  std::int64_t secondsShown = -1;

  // No tag means that the part is unlocked. A part that comes with a camo gets an empty price
  // instead of its own cost, which leaves the reason as the thing to read.
  std::optional<Tag> TagOfPart() const {
    const PlayerCustomizable& part = Garage().ActivePart();
    if (Ownership::Unlocked(part)) return {};
    if (CamoThatBrings(part)) return Tag{{}, WhyNotForSale(part)};
    return Tag{{part.cost, part.costsGold}, WhyNotForSale(part)};
  }

  std::optional<Tag> TagOfOption() const {
    const Customization* option = Garage().selectedCustomization;
    const ClassType robotClass = Garage().Robot().body->classType;
    if (!option || IsAvailable(*option, Garage().ActivePart(), robotClass)) return {};
    Tag tag{{option->cost, option->costsGold}, ""};
    // The level is compared with one less than the number in the text. With minBodyClassLevel 5, a
    // ClassLevel of 3 is an obstacle that reads LEVEL 5, while 4 is enough.
    if (ClassLevel(robotClass) < option->minBodyClassLevel - 1)
      tag.obstacle = TranslateWith("REQUIRES [x] LEVEL [y]", {{"[x]", Translate(Upper(NameOf(robotClass)))},
                                                              {"[y]", Text(option->minBodyClassLevel)}});
    return tag;
  }

  // Sub-options are never on sale here, and the part must be the very object in the offer. The
  // pointer leads into the current offers, so callers fetch it afresh instead of keeping it.
  const FeaturedSale* Sale() const {
    const std::optional<FeaturedSale>& sale = Offers::Current().sale;
    return !sellsOption && sale && sale->part == &Garage().ActivePart() ? &*sale : nullptr;
  }

  void ShowSavings() {
    const FeaturedSale* sale = Sale();
    normalPrice->Object().SetActive(sale);
    savingsAmount->Object().SetActive(sale);
    saleEndTimer->Object().SetActive(sale);
    if (!sale) return;
    // The part's own cost is already the lowered one. From 2000 down to 1500 the savings are 500,
    // or 25%; the division drops fractions, and an original price of 0 gives 0% instead of a
    // division by zero.
    const int full = sale->originalPrice.cost, savings = full - sale->part->cost;
    normalPrice->text = Translate("instead of [x]", InThousands(full));
    savingsAmount->text = Text("-", InThousands(savings), " (", full > 0 ? savings * 100 / full : 0, "%)");
  }

  void Update() override {
    const FeaturedSale* sale = Sale();
    if (!sale) return;
    // A sale that has run out stays at 0 instead of counting into the negative. The label is
    // written only when the second changes, not each frame.
    const auto left = std::max<std::int64_t>(sale->end - std::int64_t(Clock::Utc()), 0);
    if (std::exchange(secondsShown, left) != left) saleEndTimer->text = SaleCountdown(left);
  }

  void GiveReason(const std::string& reason) {
    reasonText->text = reason;
    reasonText->Object().SetActive(!reason.empty());
  }

  // Null when a sub-option is sold and none is selected.
  const void* Wanted() const {
    return sellsOption ? static_cast<const void*>(Garage().selectedCustomization) : &Garage().ActivePart();
  }

  static std::string LackOf(const Price& price) {
    return Translate(price.costsGold ? "Not enough gold!" : "Not enough credits!");
  }

  void SayNotEnoughGold() {
    const Customization* option = sellsOption ? Garage().selectedCustomization : nullptr;
    const PlayerCustomizable& part = Garage().ActivePart();
    Garage().SayNotEnoughGold(option ? option->name : part.name, option ? option->cost : part.cost);
  }

  // The text must be stored before Refresh, which reads it to choose the reason.
  void Refuse(const std::string& why) {
    UISounds::Play("disallowed");
    refusal = why;
    Refresh();
  }

  // After a success the button stays off: the account's new record follows, and takes the whole block away.
  void Answered(const CustomizeScreen::Purchase& purchase, const std::string& answer) {
    // Cleared before Refuse, whose Refresh would otherwise leave the button off after a failed
    // purchase.
    isBuying = false;
    const ShopReply reply(answer);
    if (reply.isSold) {
      UISounds::Play("purchase");
      Garage().Tell(ReadableReply(answer), 4);
      Garage().purchases.push_back(purchase);
      return ReportPlay("bought_customizable", {{"customizable", purchase.part->FullIdentifier()}});
    }
    Refuse(ReadableReply(answer));
    if (reply.lacksGold) SayNotEnoughGold();
  }
};
COMPONENT(PurchaseBlock);
