// The diamonds of the conquest points. There are three sets: over the view, on the minimap, below the clock.
#include "hud/markers/conquest_point_ui.h"
#include "hud/markers/widget_pool.h"
#include "hud/markers/world_screen_item.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "objects/component_entry.h"
#include "tuning/gamemodes.h"

// Fills a pool of diamonds from the front on every placing and hides the rest, so a mode without
// capture points ends up with none. On the minimap a second pass then moves the diamonds apart.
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
      // Null when no point is near enough to the line of sight, and then no diamond shows its
      // progress.
      const ConquestPoint* lookedAt = ClosestLookingConquestPoint(view);
      for (const ConquestPoint* point : MatchManager::Instance->conquestPoints)
        marks.Show(count++).Show(*point, point == lookedAt, &view);
      // Has to follow the loop above, since it moves marks that must already have been shown.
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
    // Both loops go through the points in the same order, so place i belongs to mark i.
    for (size_t i = 0; i < places.size(); i++) Panel::Of(marks[i].Object()).position = places[i];
  }

  static const ConquestPoint* ClosestLookingConquestPoint(const HudView& view) {
    const ConquestPoint* closest = nullptr;
    // The starting value is also the limit. With angles of 12, 7 and 4 the first is passed over
    // and the third wins; if none is below 10, the result is null.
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
