// The diamonds of the conquest points. There are three sets: over the view, on the minimap, below the clock.
#include "base/clock.h"
#include "hud/hud_look.h"
#include "hud/markers/widget_pool.h"
#include "hud/markers/world_screen_item.h"
#include "match/match_manager.h"
#include "match/modes/conquest/conquest_point.h"
#include "objects/component_entry.h"
#include "player/player.h"
#include "tuning/game_settings.h"
#include "tuning/game_ui_settings.h"
#include "tuning/gamemodes.h"
#include "widgets/bar_gauge.h"
#include "widgets/image.h"
#include "widgets/label.h"

class ConquestPointUI : public Component {
  MEMBERS(ConquestPointUI);
  FIELD(Ref<Image>, mainImage);
  FIELD(Ref<Image>, takeoverImage);
  FIELD(Ref<Label>, letterText);
  // Only over the view.
  FIELD(Ref<WorldScreenItem>, item);
  FIELD(Ref<Image>, arrow);
  FIELD(Ref<Label>, distanceText);
  FIELD(Ref<BarGauge>, barFill);
  FIELD(Ref<SceneObject>, enemyInBounds);

  void Show(const ConquestPoint& point, const HudView& view, bool isLookedAt) {
    constexpr float BlinkRate = 7, Faintest = 0.1f;
    static const Tint nobodys("text");
    const bool isChangingHands = point.Progress() > 0 && point.Progress() < 1;
    Tint owner = point.OwnerTeam == NoTeam ? nobodys : Tint(TeamColor(point.OwnerTeam));
    letterText->text = point.Name();
    letterText->color = owner;
    if (arrow) arrow->color = owner;
    if (isChangingHands)
      owner.alpha = Faintest + (1 - Faintest) * std::abs(std::sin(Clock::Now() * BlinkRate));
    mainImage->color = owner;
    takeoverImage->share = isChangingHands ? point.Progress() : 0;
    takeoverImage->color = Multiplied(point.UIColor(), {1, 1, 1, 0.45f});
    if (item) ShowDetails(point, view, isLookedAt, isChangingHands);
  }

 private:
  void ShowDetails(const ConquestPoint& point, const HudView& view, bool isLookedAt, bool isChangingHands) {
    item->targetPos = point.TagPosition();
    item->fullAlpha = GameSettings::UI().conquestPointAlpha;
    const bool isOursToLose = point.OwnerTeam == NoTeam || point.OwnerTeam == view.local.team;
    enemyInBounds->SetActive(isOursToLose && point.EnemiesInRadius() > 0);
    distanceText->Object().SetActive(!item->IsAtEdge());
    distanceText->text =
        Text(int(Round(Distance(view.Followed().Object().Position(), point.Object().Position()))), " m");
    barFill->Object().SetActive(isLookedAt && isChangingHands);
    barFill->share = point.Progress();
    barFill->color = point.UIColor();
  }
};
COMPONENT(ConquestPointUI);

class ConquestMarks : public OverView {
  MEMBERS(ConquestMarks);
  FIELD(Asset<Template>, layout);
  FIELD(bool, onMinimap) = false;

 protected:
  void Created() override {
    OverView::Created();
    marks.Use(layout, Object());
  }

  void Place(const HudView& view) override {
    size_t count = 0;
    if (MatchManager::Instance && Gamemodes::CurrentGamemode().canCapturePoints) {
      const ConquestPoint* lookedAt = ClosestLookingConquestPoint(view);
      for (const ConquestPoint* point : MatchManager::Instance->conquestPoints)
        marks.Show(count++).Show(*point, view, point == lookedAt);
      if (onMinimap) PlaceOnMinimap(view);
    }
    marks.HideFrom(count);
  }

 private:
  WidgetPool<ConquestPointUI> marks;
  std::vector<Vector2> places;

  // From a base, all of them lie on the rim in much the same direction.
  void PlaceOnMinimap(const HudView& view) {
    constexpr float Gap = 32;
    const Panel& minimap = Panel::Of(Object());
    places.clear();
    for (const ConquestPoint* point : MatchManager::Instance->conquestPoints)
      places.push_back(OnMinimap(point->TagPosition(), view, minimap));
    SpreadOnMinimap(places, Gap, minimap.Extent().x / 2);
    for (size_t i = 0; i < places.size(); i++) Panel::Of(marks[i].Object()).position = places[i];
  }

  static const ConquestPoint* ClosestLookingConquestPoint(const HudView& view) {
    const ConquestPoint* closest = nullptr;
    float leastAngle = 10;
    for (const ConquestPoint* point : MatchManager::Instance->conquestPoints)
      if (const float angle = view.AngleTo(point->TagPosition()); angle < leastAngle) {
        leastAngle = angle;
        closest = point;
      }
    return closest;
  }
};
COMPONENT(ConquestMarks);
