// The tag over one robot: an arrow and its name, or in focus its class, health, killstreak and abilities.
#pragma once
#include "hud/hud_look.h"
#include "hud/markers/over_view.h"
#include "widgets/bar_gauge.h"
#include "widgets/image.h"
#include "widgets/label.h"

class NameTag : public Component {
  MEMBERS(NameTag);
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<Image>, arrow);
  FIELD(Ref<Panel>, title);
  FIELD(Ref<Label>, nameText);
  FIELD(Ref<Label>, rankText);
  FIELD(Ref<Label>, hpAmountText);
  FIELD(Ref<PanelGroup>, healthBG);
  FIELD(Ref<BarGauge>, healthFill);
  FIELD(Ref<BarGauge>, shieldFill);
  FIELD(Ref<Image>, healthFillOver100);
  FIELD(Ref<Panel>, damageReceivedFill);
  FIELD(Ref<Image>, killstreakBadge);
  FIELD(Ref<Label>, killstreakText);
  FIELD(std::vector<Ref<Image>>, abilityIcons);

  Ref<Player> player;
  bool visible = false;

  void Follow(const HudView& view);
  // What its name and bar would cover; a crowded tag shows only its arrow.
  Rectangle Room() const;
  void Draw(bool isCrowded);
  void ShowDamageReceived(float shareOfAll);

 private:
  std::string nameShown;
  float timeLastSeen = -100, hoverTime = 0, timeLastShowedFull = -100;
  float canvasAlpha = 0, fullness = 0;
  float damageReceivedPercentage = 0, timeLastReceivedDamage = 0;

  Vector3 Anchor() const;
  void HandleVisibility(const HudView& view);
  void HandleFocus(const Player& local);
  void DrawTitle(Tint side, bool isFull);
  void DrawHealth(Tint side);
  void DrawBadges(Tint side);
};
