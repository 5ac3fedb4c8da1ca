// A card of the lucky box's reel.
#pragma once
#include "menus/lucky_box/lucky_prize.h"
#include "objects/component.h"
#include "objects/reference.h"

class Image;
class Label;

class LuckyBoxItem : public Component {
  MEMBERS(LuckyBoxItem);
  FIELD(Ref<Image>, image);
  FIELD(Ref<Label>, nameText);
  FIELD(Ref<Label>, typeText);
  FIELD(Ref<SceneObject>, wonFrame);
  FIELD(std::string, creditsSprite);
  FIELD(std::string, goldSprite);

  void Show(const LuckyPrize& prize);
  void ItemWon();

 private:
  bool itemWon = false;

  void SetAsPlayerCustomizable(const PlayerCustomizable& part);
  void SetAsConsumableAward(int amount, bool isGold);
  void Update() override;
};
