/*
 * Draws a share as a filled bar with optional notches. LateUpdate lets the lagging share sink
 * towards the true one, and Paint shows whichever is larger, so a gain appears at once while a
 * loss trails behind.
 */
#include "widgets/bar_gauge.h"

#include "base/clock.h"
#include "base/easing.h"
#include "objects/component_entry.h"
#include "widgets/draw/interface_painter.h"

COMPONENT(BarGauge);

static float Sane(float share) {
  // NaN fails the comparison as well and becomes 0.
  return share > 0 ? std::min(share, 1.f) : 0;
}

float BarGauge::ShownShare() const {
  return std::max(Sane(share), lagging);
}

void BarGauge::LateUpdate() {
  constexpr float Briskness = 4;  // leaves a fiftieth of the way when the time is up
  lagging = lossSeconds > 0
                ? Damp(ShownShare(), Sane(share), Briskness / lossSeconds, Clock::UnscaledFrameTime())
                : 0;
}

void BarGauge::Paint(InterfacePainter& painter) {
  constexpr float NotchWidth = 2, Thinnest = 0.25f;
  const Vector2 size = OwnPanel().Extent();
  const auto paint = [&](float from, float to, Color seen) {
    if (to - from < Thinnest) return;
    painter.AddPlain({{startsRight ? size.x - to : from, 0}, {startsRight ? size.x - from : to, size.y}},
                     seen);
  };
  if (const Rim* behind = ShownRim())
    painter.AddPlain(Rectangle{{}, size}.Grown(behind->width), behind->color.Seen());
  const float filled = size.x * ShownShare(), spacing = size.x * notchEvery;
  paint(filled, size.x, emptyColor.Seen());
  paint(0, filled, ShownColor());
  // Without notches the spacing is 0, and the loop below would never end. A quarter of a bar 200
  // wide puts notches at 50, 100 and 150, but none at the end.
  if (!(spacing > 2 * NotchWidth)) return;
  for (float x = spacing; x < size.x - NotchWidth; x += spacing)
    paint(x - NotchWidth / 2, x + NotchWidth / 2, notchColor.Seen());
}
