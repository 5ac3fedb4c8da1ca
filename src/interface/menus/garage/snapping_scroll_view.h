// Makes the ScrollPanel beside it come to rest on one of its items, and chooses that one. Each item has its
// own place in the scrolled range, so the first and the last need no empty room beyond them.
#pragma once
#include "base/event.h"
#include "objects/component.h"
#include "objects/update_order.h"

class ScrollPanel;

class SnappingScrollView : public Component {
  MEMBERS(SnappingScrollView);
  static constexpr int order = UpdateOrder::Last;  // after the panel has moved

  Event<int> onSelectionChanged;  // by scrolling only

  void SelectItem(int index, bool instant);

 private:
  Ref<ScrollPanel> scroll;
  int currentSelection = 0;
  std::optional<float> leftAt;  // any other offset is the player's doing
  bool wasScrolled = false;

  void Created() override;
  void Update() override;
  void Snap(float step);
  int LastIndex() const;
};
