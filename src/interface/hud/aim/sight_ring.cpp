/*
 * Paints a ring out of flat four-cornered patches that carry a colour at each corner. Paint adds
 * the shade first, then the line, then the marks. Band splits a full circle into sectors, and
 * giving its two edges different colours is what makes the fades.
 */
#include "hud/aim/sight_ring.h"

#include "objects/component_entry.h"
#include "widgets/draw/interface_painter.h"

COMPONENT(SightRing);

namespace {
struct Circle {
  float radius;
  Color color;
};

struct RingPainter {
  InterfacePainter& painter;
  Vector2 middle;

  void Sector(Circle inner, Circle outer, float from, float to) const {
    const auto corner = [&](Circle circle, float degrees) {
      const Vector2 way{std::cos(degrees / DegreesPerRadian), std::sin(degrees / DegreesPerRadian)};
      return PaintCorner{painter.ToScreen() * (middle + way * circle.radius), ShapeAtlas::Solid.low,
                         circle.color};
    };
    Patch patch{corner(inner, from), corner(outer, from), corner(outer, to), corner(inner, to)};
    painter.Add(patch, {PaintSource::Plain});
  }

  void Band(Circle inner, Circle outer) const {
    constexpr int Sectors = 72;
    for (int i = 0; i < Sectors; i++) Sector(inner, outer, 360.f * i / Sectors, 360.f * (i + 1) / Sectors);
  }
};

Color Clear(Color color) {
  return {color.r, color.g, color.b, 0};
}
}  // namespace

void SightRing::Paint(InterfacePainter& painter) {
  constexpr float Thickness = 3, BeyondAnyScreen = 8000, ShadeWidth = 400;
  constexpr int Marks = 60, LongEvery = 5;
  const RingPainter ring{painter, OwnPanel().Extent() * 0.5f};
  // The radius comes from the panel's width alone, so the panel should be square. A pixel is
  // measured here in the panel's units.
  const float radius = ring.middle.x, pixel = 1 / painter.Density();
  if (isShaded) {
    const Circle dark{radius + ShadeWidth, farShade.Seen()};
    ring.Band({radius, nearShade.Seen()}, dark);
    ring.Band(dark, {BeyondAnyScreen, dark.color});
  }
  // Each edge fades over a pixel, or it would show as stairs.
  const Color line = ShownColor();
  // With a pixel of 1 the solid core is 2 wide, and a fading pixel on each side brings the line to
  // look 3 wide.
  const float half = std::max(Thickness - pixel, 0.f) / 2;
  ring.Band({radius - half - pixel, Clear(line)}, {radius - half, line});
  ring.Band({radius - half, line}, {radius + half, line});
  ring.Band({radius + half, line}, {radius + half + pixel, Clear(line)});

  // Turns a half width into an angle at this radius, never thinner than 0.6 of a pixel.
  const float halfAngle = std::max(pixel * 0.6f, 1.f) / radius * DegreesPerRadian;
  for (int i = 0; i < Marks; i++) {
    const float angle = roll + 360.f * i / Marks, length = i % LongEvery == 0 ? 24 : 13;
    ring.Sector({radius - length, markColor.Seen()}, {radius - 6, markColor.Seen()}, angle - halfAngle,
                angle + halfAngle);
  }
}
