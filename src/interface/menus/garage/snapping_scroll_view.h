// Makes the ScrollPanel beside it come to rest with a whole item at its start, or at its very end. The items
// pass under the selection, which keeps its place in the view.
#pragma once
#include <optional>

#include "base/event.h"
#include "objects/component.h"
#include "objects/update_order.h"

class ScrollPanel;

class SnappingScrollView : public Component {
  MEMBERS(SnappingScrollView);
  static constexpr int order = UpdateOrder::Last;  // after the panel has moved

  int currentSelection = 0;
  Event<int> selectionChanged;  // once the list rests after it was scrolled by hand

  void SelectItem(int index);  // and brings it into view

 private:
  Ref<ScrollPanel> scroll;
  std::optional<float> movedFrom;  // until the list rests again, or shows something else
  double restsSince = 0;

  void Created() override;
  void Disabled() override { movedFrom.reset(); }
  void Update() override;
  float StepBetweenItems() const;
  void Rested(float step);
};
