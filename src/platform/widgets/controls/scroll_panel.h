// Shows a part of a larger panel, which the wheel, a drag or its mark moves.
#pragma once
#include "widgets/pointer.h"

class ScrollPanel : public PointerListener {
  MEMBERS(ScrollPanel);
  FIELD(Ref<Panel>, inside);  // anchored at the top, or at the left
  FIELD(Ref<Panel>, mark);    // hidden while all fits
  FIELD(bool, isSideways) = false;
  FIELD(bool, keepsToEnd) = false;  // as long as it is there, as a chat does
  FIELD(float, wheelStep) = 100;
  FIELD(float, speedLeftAfterSecond) = 0.05f;
  float offset = 0;  // from the start, in units
  float speed = 0;
  Event<> movedByHand;  // before each step of a drag, or of the wheel

  float Range() const { return range; }  // as of the last layout
  float Share() const { return range > 0 ? offset / range : 0; }
  void ScrollTo(float share);  // of the range that the next layout finds
  OPERATION(ScrollTo)
  void Reveal(const Panel& within);

  bool Arrange() override;
  void Pressed(const PointerMove&) override { speed = 0; }
  Dragging Drags() const override { return range > 0 ? Dragging::AfterThreshold : Dragging::Never; }
  void DragBegan(const PointerMove& move) override;
  void Dragged(const PointerMove& move) override;
  void DragEnded(const PointerMove&) override { isDragged = false; }
  bool Scrolled(float notches) override;

 private:
  float range = 0, markLength = 0, offsetBefore = 0;
  std::optional<float> wantedShare;
  bool isDragged = false, isMarkDragged = false;

  float Along(Vector2 size) const { return isSideways ? size.x : size.y; }
  float Onwards(Vector2 step) const { return isSideways ? step.x : -step.y; }
  void PlaceMark();
  void Update() override;
};
