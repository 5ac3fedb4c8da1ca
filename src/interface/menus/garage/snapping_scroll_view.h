// Makes the ScrollPanel beside it come to rest with a whole item at its start, or at its very end. Scrolling
// only looks: what the robot wears is chosen by a press.
#pragma once
#include "objects/component.h"
#include "objects/update_order.h"

class ScrollPanel;

class SnappingScrollView : public Component {
  MEMBERS(SnappingScrollView);
  static constexpr int order = UpdateOrder::Last;  // after the panel has moved

  void SelectItem(int index);  // brings it into view

 private:
  Ref<ScrollPanel> scroll;

  void Created() override;
  void Update() override;
  float StepBetweenItems() const;
};
