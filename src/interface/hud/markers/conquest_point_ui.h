// The diamond of a conquest point: over the view, on the minimap, below the clock and on the spawn map.
#pragma once
#include "hud/hud_look.h"
#include "hud/markers/over_view.h"

class BarGauge;
class ConquestPoint;
class Label;
class WorldScreenItem;

class ConquestPointUI : public Component {
  MEMBERS(ConquestPointUI);
  FIELD(Ref<Image>, mainImage);
  FIELD(Ref<Image>, takeoverImage);
  FIELD(Ref<Label>, letterText);
  FIELD(Ref<BarGauge>, barFill);  // where there is room for one
  // Only over the view.
  FIELD(Ref<WorldScreenItem>, item);
  FIELD(Ref<Image>, arrow);
  FIELD(Ref<Label>, distanceText);
  FIELD(Ref<SceneObject>, enemyInBounds);

  void Show(const ConquestPoint& point, bool showsProgress, const HudView* view = nullptr);

 private:
  Shown<int> metresShown;
  void ShowOverView(const ConquestPoint& point, bool isLookedAt, const HudView& view);
};
