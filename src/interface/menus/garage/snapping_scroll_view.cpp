#include "menus/garage/snapping_scroll_view.h"

#include "base/clock.h"
#include "base/easing.h"
#include "device/input.h"
#include "objects/component_entry.h"
#include "widgets/controls/scroll_panel.h"

COMPONENT(SnappingScrollView);

void SnappingScrollView::Created() {
  scroll = Object().Find<ScrollPanel>();
}

int SnappingScrollView::LastIndex() const {
  return std::max(int(scroll->inside->Object().Children().size()) - 1, 1);
}

void SnappingScrollView::SelectItem(int index, bool instant) {
  currentSelection = index;
  wasScrolled = false;
  if (!instant) return;
  scroll->speed = 0;
  scroll->ScrollTo(float(index) / LastIndex());
  leftAt.reset();
}

void SnappingScrollView::Update() {
  constexpr float SnapsBelowSpeed = 400, Unnoticed = 0.01f;
  const float step = scroll->Range() / LastIndex();
  if (step <= 0) return;
  scroll->wheelStep = step;

  if (leftAt && std::abs(scroll->offset - *leftAt) > Unnoticed) wasScrolled = true;
  const bool isHeld = Input::IsDown(Key::Mouse0) || !Input::Touches().empty();
  if (!isHeld && std::abs(scroll->speed) < SnapsBelowSpeed) Snap(step);
  leftAt = scroll->offset;
}

// Items that only fly by are not chosen, or a look at the end of the list would change what is saved.
void SnappingScrollView::Snap(float step) {
  constexpr float SnapRate = 8, LastBit = 0.1f;
  if (std::exchange(wasScrolled, false)) {
    const int nearest = std::clamp(int(Round(scroll->offset / step)), 0, LastIndex());
    if (std::exchange(currentSelection, nearest) != nearest) onSelectionChanged.Raise(nearest);
  }
  const float goal = currentSelection * step;
  scroll->speed = 0;
  scroll->offset = Toward(Damp(scroll->offset, goal, SnapRate, Clock::UnscaledFrameTime()), goal, LastBit);
}
