// A prize every few hours for whoever watches a film. What is won is settled when the box is filled; the reel
// only makes it exciting.
#pragma once
#include "base/clock.h"
#include "menus/lucky_box/lucky_prize.h"
#include "objects/component.h"
#include "objects/reference.h"
#include "objects/template.h"

class Label;
class LuckyBoxItem;
class Panel;
class Sound;

class LuckyBox : public Component {
  MEMBERS(LuckyBox);
  FIELD(float, luckyBoxItemWidth) = 250;
  FIELD(int, itemsPerBox) = 10;
  FIELD(Asset<Template>, item);
  FIELD(Ref<Panel>, contents);  // moves, and holds the strip three times
  FIELD(Ref<Panel>, itemContent);
  FIELD(std::vector<Ref<Panel>>, contentDuplicates);  // before and after it
  FIELD(Ref<SceneObject>, itemWonParent);
  FIELD(Ref<SceneObject>, loadingAdScreen);
  FIELD(Ref<SceneObject>, luckyBoxAvailable);
  FIELD(Ref<SceneObject>, luckyBoxUnavailable);
  FIELD(Ref<SceneObject>, nextControl);
  FIELD(Ref<Label>, luckyBoxAvailableInTimerText);
  FIELD(Asset<Sound>, onItemSwitchSound);
  FIELD(Asset<Sound>, onItemWin);

  static bool LuckyBoxAvailable();
  static std::int64_t SecondsLeft();  // none are where it is 0 or less

  void Open();
  OPERATION(Open)
  void ReadyToOpenNextItem();
  OPERATION(ReadyToOpenNextItem)

 private:
  LuckyPrize wonItem;
  int indexOfWin = 0, indexOfCurrentSelection = 0;
  bool openingBox = false, readyToOpen = false;
  double timeLastUpdated = LongAgo, timeSpinStarted = 0;
  LuckySpin spin;
  std::optional<std::string> answer;  // of the backend: empty where it has granted the prize

  void Enabled() override;
  void Disabled() override;
  void Update() override;
  void FillBox();
  void ShowAvailability();
  void AdWatched();
  void AdError();
  void MoveTo(float place);
  void EndSpin();
};
