#include "widgets/controls/scroll_panel.h"

#include "base/clock.h"
#include "base/easing.h"
#include "objects/component_entry.h"

COMPONENT(ScrollPanel);

void ScrollPanel::ScrollTo(float share) {
  wantedShare = share;
  speed = 0;
}

void ScrollPanel::Reveal(const Panel& within) {
  const Panel& own = OwnPanel();
  const Vector2 start{0, own.Extent().y};
  const float one = Onwards(own.ToLocal(within.OnScreen().low) - start);
  const float other = Onwards(own.ToLocal(within.OnScreen().high) - start);
  offset += std::min(std::min(one, other), std::max(std::max(one, other) - Along(own.Extent()), 0.f));
  speed = 0;
}

void ScrollPanel::PlaceMark() {
  constexpr float Shortest = 40;
  mark->Object().SetActive(range > 0);
  if (range <= 0) return;
  const float view = Along(OwnPanel().Extent());
  markLength = std::min(std::max(view * view / (view + range), Shortest), view);
  const auto axis = isSideways ? &Vector2::x : &Vector2::y;
  mark->size.*axis = markLength;
  mark->position.*axis = (view - markLength) * Share() * (isSideways ? 1 : -1);
}

bool ScrollPanel::Arrange() {
  if (!inside) return false;
  const Vector2 view = OwnPanel().Extent();
  if (keepsToEnd && offset >= range - 1 && !wantedShare) wantedShare = 1;
  range = std::max(Along(inside->SizeIn(view) - view), 0.f);
  if (wantedShare) offset = range * *std::exchange(wantedShare, std::nullopt);
  if (offset < 0 || offset > range) speed = 0;
  offset = Clamp(offset, 0, range);
  offsetBefore = Clamp(offsetBefore, 0, range);  // or a list that is drawn past its end springs back
  (isSideways ? inside->position.x : inside->position.y) = isSideways ? -offset : offset;
  if (mark) PlaceMark();
  return false;
}

void ScrollPanel::DragBegan(const PointerMove& move) {
  constexpr float Reach = 8;  // pixels, since the mark is thin
  isDragged = true;
  isMarkDragged = mark && mark->OnScreen().Grown(Reach).Holds(move.start);
  offsetBefore = offset;
}

void ScrollPanel::Dragged(const PointerMove& move) {
  const float step = Onwards(OwnPanel().ToLocal(move.place) - OwnPanel().ToLocal(move.place - move.moved));
  movedByHand.Raise();
  offset += isMarkDragged ? step * range / std::max(Along(OwnPanel().Extent()) - markLength, 1.f) : -step;
}

bool ScrollPanel::Scrolled(float notches) {
  if (range <= 0) return false;
  movedByHand.Raise();
  offset -= notches * wheelStep;
  speed = 0;
  return true;
}

void ScrollPanel::Update() {
  constexpr float SpeedRate = 25, Standstill = 5;
  const float seconds = Clock::UnscaledFrameTime();
  if (isDragged && seconds > 0) {
    const float moved = offset - std::exchange(offsetBefore, offset);
    speed = isMarkDragged ? 0 : Damp(speed, moved / seconds, SpeedRate, seconds);
  } else if (speed != 0) {
    offset += speed * seconds;
    speed = std::abs(speed) < Standstill ? 0 : speed * std::pow(speedLeftAfterSecond, seconds);
  }
}
