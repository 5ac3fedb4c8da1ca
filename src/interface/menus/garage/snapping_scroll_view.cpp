/*
 * Once the list is let go and slow, Update glides it to a whole item or to its end, and after a
 * short rest Rested turns the distance moved by hand into a new selection. movedFrom ties this
 * together: the first movement by hand sets it, and SelectItem clears it, so a selection made by
 * code raises no event.
 */
#include "menus/garage/snapping_scroll_view.h"

#include "base/clock.h"
#include "base/easing.h"
#include "device/input.h"
#include "objects/component_entry.h"
#include "widgets/controls/scroll_panel.h"

COMPONENT(SnappingScrollView);

void SnappingScrollView::Created() {
  scroll = Object().Find<ScrollPanel>();
  scroll->movedByHand.Subscribe(*this, [this] {
    if (!movedFrom) movedFrom = scroll->offset;
    restsSince = Clock::Unscaled();
  });
}

void SnappingScrollView::SelectItem(int index) {
  currentSelection = index;
  movedFrom.reset();
  // At least 1, so a single item doesn't divide by zero. Of five items, index 2 scrolls to 2 / 4,
  // the middle.
  const int last = std::max(int(scroll->inside->Object().Children().size()) - 1, 1);
  scroll->speed = 0;
  scroll->ScrollTo(float(index) / last);
}

// The larger axis counts, so rows and columns both work. Gaps are included, as it measures from
// start to start.
float SnappingScrollView::StepBetweenItems() const {
  const auto& items = scroll->inside->Object().Children();
  if (items.size() < 2) return 0;
  const Vector2 way = Panel::Of(*items[1]).box.low - Panel::Of(*items[0]).box.low;
  return std::max(std::abs(way.x), std::abs(way.y));
}

void SnappingScrollView::Update() {
  constexpr float SnapsBelowSpeed = 400, SnapRate = 8, LastBit = 0.1f;
  const float step = StepBetweenItems(), range = scroll->Range();
  if (step <= 0 || range <= 0) return;
  scroll->wheelStep = step;
  const bool isHeld = Input::IsDown(Key::Mouse0) || !Input::Touches().empty();
  if (isHeld || std::abs(scroll->speed) >= SnapsBelowSpeed) {
    restsSince = Clock::Unscaled();
    return;
  }

  // With step 100 and range 430, an offset of 420 is 20 from item 400 but 10 from the end, so it
  // goes to 430.
  const float whole = Round(scroll->offset / step) * step;
  const float goal =
      range - scroll->offset < std::abs(whole - scroll->offset) ? range : std::min(whole, range);
  scroll->speed = 0;
  // The exchange yields the offset before this frame's move, so resting begins once a frame
  // started on the goal.
  if (std::exchange(scroll->offset, Toward(Damp(scroll->offset, goal, SnapRate, Clock::UnscaledFrameTime()),
                                           goal, LastBit)) != goal)
    restsSince = Clock::Unscaled();
  else if (movedFrom)
    Rested(step);
}

// A wheel turns in notches, and each part takes a moment to put on.
void SnappingScrollView::Rested(float step) {
  constexpr double Pause = 0.15;
  if (Clock::Unscaled() - restsSince < Pause) return;
  // Only the difference counts: from 200 to 500 at step 100 the selection moves by 3.
  const int moved = int(Round((scroll->offset - *std::exchange(movedFrom, std::nullopt)) / step));
  const int last = int(scroll->inside->Object().Children().size()) - 1;
  if (moved == 0) return;
  currentSelection = std::clamp(currentSelection + moved, 0, last);
  selectionChanged.Raise(currentSelection);
}
