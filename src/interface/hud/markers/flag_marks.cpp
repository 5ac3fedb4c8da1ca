// The flag, and where the own side brings it: over the
// view, on the minimap, and as an arrow for who carries it.
#include "hud/hud_look.h"
#include "hud/markers/widget_pool.h"
#include "hud/markers/world_screen_item.h"
#include "match/modes/flag/ctf_flag.h"
#include "match/modes/flag/ctf_zones.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "widgets/image.h"
#include "widgets/label.h"

// One mark, used for the flag as well as for the goal. Show sets whatever depends on the target,
// since a pooled mark may stand for the flag in one frame and for the goal in the next.
class FlagMark : public Component {
  MEMBERS(FlagMark);
  FIELD(Ref<WorldScreenItem>, item);
  FIELD(Ref<Image>, icon);
  FIELD(Ref<Image>, arrow);         // only over the view
  FIELD(Ref<Label>, distanceText);  // the same

  void Show(const char* picture, Vector3 place, Color colour, const HudView& view) {
    constexpr float Height = 5;
    // The mark floats above its target, but the distance below is measured to the target itself.
    item->targetPos = place + Up * Height;
    icon->picture = picture;
    icon->color = colour;
    if (arrow) arrow->color = colour;
    if (distanceText) distanceText->text = Metres(Distance(view.FollowedPlace(), place));
  }
};
COMPONENT(FlagMark);

// Shows up to two marks, the flag and the goal, and hides the others. The flag's mark is left out
// while the followed robot carries it, and the goal then moves up to the first mark.
class FlagMarks : public OverView {
  MEMBERS(FlagMarks);
  FIELD(Asset<Template>, layout);

 protected:
  void Created() override {
    OverView::Created();
    marks.Use(layout, Object());
  }

  void Place(const HudView& view) override {
    size_t count = 0;
    if (const CTFFlag* flag = CTFFlag::Instance) {
      const Player* holder = flag->Holder();
      // A flag without a holder passes this test too, and gets the default colour instead of a
      // robot's.
      if (holder != &view.Followed())
        marks.Show(count++).Show("flag", flag->Object().Position(), holder ? ColorOf(*holder) : Color(),
                                 view);
      // Sides are 0 and 1. For side 0 this finds the zone of side 1, but paints it in the colour
      // of side 0, which is to bring the flag there.
      if (const CTFZone* zone = CTFZones::Instance->GetZoneOf(1 - view.local.team))
        marks.Show(count++).Show("trophy", zone->Object().Position(), TeamColor(view.local.team), view);
    }
    marks.HideFrom(count);
  }

 private:
  WidgetPool<FlagMark> marks;
};
COMPONENT(FlagMarks);

// Points the local player to the goal. It asks about the local robot, not the followed one, so it
// stays hidden while a teammate who carries the flag is being watched.
class GoalArrow : public OverView {
  MEMBERS(GoalArrow);
  FIELD(Ref<Panel>, goalArrow);

 protected:
  void Place(const HudView& view) override {
    const CTFFlag* flag = CTFFlag::Instance;
    const bool carriesIt = flag && flag->Holder() == &view.local;
    const CTFZone* zone = carriesIt ? CTFZones::Instance->GetZoneOf(1 - view.local.team) : nullptr;
    goalArrow->Object().SetActive(zone != nullptr);
    // Negated, since a panel's rotation runs against the bearing.
    if (zone) goalArrow->rotation = -view.BearingOf(zone->Object().Position());
  }
};
COMPONENT(GoalArrow);
