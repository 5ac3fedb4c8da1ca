// The tag over one robot: an arrow and its name, or in focus its class, health, killstreak and abilities.
#pragma once
#include "base/clock.h"
#include "hud/hud_look.h"
#include "hud/markers/view_room.h"
#include "widgets/bar_gauge.h"
#include "widgets/image.h"
#include "widgets/label.h"

struct Body;

class NameTag : public Component {
  MEMBERS(NameTag);
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<Image>, arrow);
  FIELD(Ref<Panel>, title);
  FIELD(Ref<Label>, nameText);
  FIELD(Ref<Label>, rankText);
  FIELD(Ref<Image>, plate);  // behind them, in the glow of the side
  FIELD(Ref<SceneObject>, figures);
  FIELD(Ref<Label>, bodyNameText);
  FIELD(Ref<Label>, hpAmountText);
  FIELD(Ref<Label>, shieldAmountText);
  FIELD(Ref<Image>, shieldIcon);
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
  Sidestep sidestep;

  void Follow(const HudView& view);
  // Where its room is taken it shows only its arrow, or nothing. One that keeps its name steps aside instead.
  void Settle(bool keepsName);
  void ShowDamageReceived(float shareOfAll);

 private:
  std::string nameShown;
  Shown<int> pointsShown;
  Shown<const Body*> bodyShown;
  float timeLastSeen = LongAgo, hoverTime = 0, timeLastShowedFull = LongAgo;
  float timeTitleShown = LongAgo, timeTitleCovered = LongAgo, timeArrowCovered = LongAgo;
  float canvasAlpha = 0, fullness = 0;
  float nextNametagUpdateTime = 0;
  Vector3 overridePosition;  // where it is held, in a mode that blurs where robots are
  float damageReceivedPercentage = 0, timeLastReceivedDamage = 0;

  Vector3 Anchor() const;
  void Scatter();
  void HandleVisibility(const HudView& view);
  void HandleFocus(const Player& local);
  void PlaceStreak();
  void ShrinkToArrow();
  Rectangle Room() const;
  void Draw(bool isCrowded);
  void DrawTitle(Tint side, bool isFull);
  void DrawGlow();
  void DrawHealth(Tint side);
  void DrawFigures(Tint side);
  void DrawStreak(Tint side, bool isCrowded);
  void DrawAbilities();
};
