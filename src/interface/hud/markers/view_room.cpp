/*
 * Collects what the HUD's fixed parts cover, turns it from pixels into view units, and lets marks
 * look for free places round it. Each KeepClear enters itself in a list when it is created, and
 * ViewRoom::Place empties the room and fills it anew from that list. Sidestep then searches the
 * same room and takes what it chooses, so ViewRoom has to be placed before the marks that ask it.
 */
#include "hud/markers/view_room.h"

#include "base/clock.h"
#include "base/easing.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "widgets/label.h"
#include "widgets/text/text_block.h"

COMPONENT(KeepClear);
COMPONENT(ViewRoom);

namespace {
struct KeptClear {
  std::vector<Ref<KeepClear>> parts;
};
}  // namespace

// Scales the text's extent by the panel's pixels per unit: a panel 200 units wide that covers 300
// pixels gives 1.5. The space left over is shared out by the alignment, which finds the low
// corner.
Rectangle PixelsOfText(Label& label) {
  const Panel& panel = label.OwnPanel();
  const Rectangle whole = panel.OnScreen();
  if (label.text.empty() || whole.IsEmpty()) return {};
  const Vector2 size = label.Block().extent * (whole.Size().x / panel.Extent().x);
  const Vector2 low = whole.low + Scale(whole.Size() - size, SharesOf(label.align));
  return {low, low + size};
}

// Parts that are gone are dropped here, since KeepClear doesn't take itself out. The span looks
// into the list itself, so it mustn't be held while parts are created or All is called again.
std::span<const Ref<KeepClear>> KeepClear::All() {
  std::vector<Ref<KeepClear>>& parts = PerGame<KeptClear>().parts;
  std::erase_if(parts, [](const Ref<KeepClear>& part) { return !part; });
  return parts;
}

void KeepClear::Created() {
  PerGame<KeptClear>().parts.push_back(*this);
}

std::optional<Rectangle> KeepClear::Pixels() const {
  constexpr float Faintest = 0.05f;
  const Panel& panel = Panel::Of(Object());
  if (!panel.IsShown() || panel.Manner().tint.a < Faintest) return std::nullopt;
  Label* label = Object().Find<Label>();
  const Rectangle pixels = label ? PixelsOfText(*label) : panel.OnScreen();
  return pixels.IsEmpty() ? std::nullopt : std::optional(pixels);
}

void ViewRoom::Created() {
  OverView::Created();
  Instance = this;
}

void ViewRoom::Place(const HudView& view) {
  constexpr float Margin = 8;
  // Zero is the middle of the view: one 1920 units wide runs from -960 to 960, and from -952 to
  // 952 within the margin.
  room.Clear(Rectangle{view.Size() * -0.5f, view.Size() * 0.5f}.Grown(-Margin));
  for (const KeepClear* part : KeepClear::All())
    if (const std::optional<Rectangle> pixels = part->Pixels())
      room.Take({view.OfPixel(pixels->low) - Vector2{part->beside, 0},
                 view.OfPixel(pixels->high) + Vector2{part->beside, 0}});
}

Vector2 Sidestep::ShiftFor(const Rectangle& box, float sidewaysCost) {
  // It leaves a place that will do only for one that has been better for a while.
  constexpr float Patience = 0.4f, SmallStep = 16;
  FreeRoom& room = ViewRoom::Instance->room;
  const Vector2 best = room.ShiftToFreePlace(box, wanted, sidewaysCost);
  const Rectangle kept = Shifted(box, wanted);
  // The old place is kept only while it is free, wholly on the screen and has been beaten by more
  // than 16 units for less than 0.4 s. Whenever it isn't kept in this way the clock starts anew,
  // also when the best place is the old one or close to it.
  const bool stays = Length(best - wanted) > SmallStep && Clock::Since(timeLastContent) < Patience &&
                     room.IsFree(kept) && room.ShiftOntoScreen(kept) == Vector2{};
  if (!stays) timeLastContent = Clock::Now();
  // Takes the goal and not the point reached on the way, so that marks which come later plan round
  // where this one will end up.
  room.Take(stays ? kept : Shifted(box, best));
  GlideTo(stays ? wanted : best);
  // On the way only the screen's edge is heeded. This corrects shift but not wanted, so the glide
  // still heads for the same goal in the next frame.
  if (IsGliding()) shift = shift + room.ShiftOntoScreen(Shifted(box, shift));
  return shift;
}

Vector2 Sidestep::GlideTo(Vector2 goal) {
  // The least speed lets it keep ahead of something that pushes it along.
  constexpr float Rate = 14, LeastSpeed = 600, MostSpeed = 4000;
  const float seconds = Clock::FrameTime(), way = Length(goal - shift);
  // Both bounds grow with the frame time: at 60 frames a second a step is from 10 to about 67
  // units.
  const float step = Clamp(Damp(0.f, way, Rate, seconds), LeastSpeed * seconds, MostSpeed * seconds);
  const std::int64_t frame = Clock::FrameNumber();
  // More than one frame since the last call means that the mark wasn't placed in between, so it
  // appears at its goal. The start value of -2 makes even a first call in frame 0 count as new, as
  // 0 - -2 is 2.
  const bool isNew = frame - std::exchange(frameLastPlaced, frame) > 1;
  wanted = goal;
  // A way of zero ends in the first branch, as the step is never below it, so the division by way
  // isn't reached.
  return shift = isNew || step >= way ? goal : shift + (goal - shift) * (step / way);
}
