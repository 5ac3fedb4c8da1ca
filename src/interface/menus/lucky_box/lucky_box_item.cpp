#include "menus/lucky_box/lucky_box_item.h"

#include "backend/account/account_manager.h"
#include "base/clock.h"
#include "catalogue/player_customizable.h"
#include "language/language_manager.h"
#include "menus/garage/garage_card.h"
#include "objects/component_entry.h"
#include "widgets/image.h"
#include "widgets/label.h"

COMPONENT(LuckyBoxItem);

void LuckyBoxItem::Show(const LuckyPrize& prize) {
  prize.part ? SetAsPlayerCustomizable(*prize.part)
             : SetAsConsumableAward(prize.amount, prize.category == RewardCategory::Gold);
}

void LuckyBoxItem::SetAsPlayerCustomizable(const PlayerCustomizable& part) {
  const bool isCamo = part.customizationType == CustomizationType::Camo;
  image->fit = ImageFit::Cover;
  Object().Find<GarageCard>()->ShowPicture(part, 0);
  nameText->text = Translate(part.name) + (isCamo ? "<br>" + Translate("(CAMO)") : "");
  // A camo that was earned with kills is not on the account's list, and pays nothing.
  const bool isOwned =
      std::ranges::count(AccountManager::Info().unlockedCustomizables, part.FullIdentifier());
  typeText->Say(isOwned ? "Yours already: pays credits" : "");
}

void LuckyBoxItem::SetAsConsumableAward(int amount, bool isGold) {
  image->picture = isGold ? goldSprite : creditsSprite;
  image->color = isGold ? "gold" : "text";
  nameText->text = Translate(isGold ? "[x] GOLD" : "[x] CREDITS", Text(amount));
  typeText->text.clear();
}

void LuckyBoxItem::ItemWon() {
  itemWon = true;
  wonFrame->SetActive(true);
}

void LuckyBoxItem::Update() {
  constexpr float LargestScale = 1.5f;
  if (!itemWon) return;
  Vector2& scale = Panel::Of(Object()).scale;
  scale.x = scale.y = std::min(scale.x + Clock::FrameTime(), LargestScale);
}
