/*
 * Builds, frame by frame, the vertices, indices and batches that stand for all shown panels. A
 * widget is given the painter while its panel is in hand and can add convex patches; Add clips
 * them to the visible area, joins them to the last batch or opens a new one, and splits them into
 * triangles. Batches keep the order of painting, so later patches lie over earlier ones. ToScreen,
 * Density and IsCrisp belong to the panel in hand, since Paint sets them anew for each.
 */
#include "widgets/draw/interface_painter.h"

#include "base/easing.h"
#include "widgets/canvas.h"

Patch::Patch(const FlatTransform& toScreen, const Rectangle& box, const Rectangle& source, Color color) {
  for (const Vector2 share : {Vector2{0, 0}, {1, 0}, {1, 1}, {0, 1}})
    corners[count++] = {toScreen * box.At(share), source.At(share), color};
}

Patch::Patch(std::initializer_list<PaintCorner> all) {
  for (const PaintCorner& corner : all) corners[count++] = corner;
}

// Walks round the polygon edge by edge. A corner whose depth to the left of the line is zero or
// more stays, and an edge that changes sides gets a new corner where it crosses, with source and
// colour blended to match.
void Patch::KeepLeftOf(Vector2 point, Vector2 way) {
  const auto depthOf = [&](const PaintCorner& corner) { return Dot(corner.place - point, {-way.y, way.x}); };
  if (std::all_of(corners, corners + count, [&](const PaintCorner& corner) { return depthOf(corner) >= 0; }))
    return;
  Patch kept({});
  for (int i = 0; i < count && kept.count + 2 <= MostCorners; i++) {
    const PaintCorner &a = corners[i], &b = corners[(i + 1) % count];
    // With depths of 3 and -1 the share is 0.75, three quarters of the way to b. Equal depths
    // would divide by zero, but then both ends lie on one side and the share goes unused.
    const float from = depthOf(a), to = depthOf(b), share = from / (from - to);
    if (from >= 0) kept.corners[kept.count++] = a;
    if ((from >= 0) != (to >= 0))
      kept.corners[kept.count++] = {a.place + (b.place - a.place) * share,
                                    a.source + (b.source - a.source) * share, Blend(a.color, b.color, share)};
  }
  count = kept.count;
  std::copy_n(kept.corners, count, corners);
}

Rectangle Patch::Bounds() const {
  Rectangle bounds{corners[0].place, corners[0].place};
  for (int i = 1; i < count; i++) bounds.Include(corners[i].place);
  return bounds;
}

void InterfacePainter::PaintAllShown() {
  // Once more if the atlas ran full, with only what is needed now.
  for (int attempt = 0; attempt == 0 || (attempt == 1 && atlas.IsFull()); attempt++) {
    // If the second attempt of a frame ran full too, the flag is still set and the next frame
    // starts with an empty atlas.
    if (atlas.IsFull()) atlas.Clear();
    vertices.clear();
    indices.clear();
    batches.clear();
    for (const Canvas::Shown& shown : Canvas::AllShown())
      if (shown.panel) Paint(*shown.panel);
  }
}

void InterfacePainter::Paint(Panel& shown) {
  constexpr float Overhang = 200;  // units that a text may reach beyond its panel
  if (shown.manner.tint.a <= 0 || shown.widgets.empty()) return;
  const float pixels = shown.pixelsPerUnit;
  if (shown.OnScreen().Grown(Overhang * pixels).Within(shown.visible.box).IsEmpty()) return;
  panel = &shown;
  isCrisp = ToScreen().right == Vector2{pixels, 0} && ToScreen().up == Vector2{0, pixels};
  density = pixels;
  if (!isCrisp) {
    // In steps, or a panel that grows would fill the atlas with a size for every frame.
    const float scale = Clamp(std::max(Length(ToScreen().right), Length(ToScreen().up)) / pixels, 0.1f, 8);
    // Rounds up to half powers of two: a scale of 1.5 gives ceil(1.17 - 0.1) / 2 = 1, so twice the
    // density. The 0.1 lets a scale barely above a step, up to about 1.035 for the step of 1, keep
    // that step.
    density *= std::exp2(std::ceil(2 * std::log2(scale) - 0.1f) / 2);
  }
  shown.ForEachWidget([this](Widget& widget) { widget.Paint(*this); });
}

Rectangle InterfacePainter::Snapped(const Rectangle& box) const {
  if (!isCrisp || box.IsEmpty()) return box;
  const Vector2 origin = ToScreen().origin;
  Rectangle snapped;
  for (const auto axis : {&Vector2::x, &Vector2::y}) {
    constexpr float Thin = 6, Nudge = 0.501f;  // lines keep one thickness wherever they lie
    const float low = origin.*axis + box.low.*axis * density, length = box.Size().*axis * density;
    const float thickness = std::max(Round(length), 1.f);
    const float from = std::floor(low + Nudge + (length < Thin ? (length - thickness) / 2 : 0));
    const float to = length < Thin ? from + thickness : std::floor(low + length + Nudge);
    snapped.low.*axis = (from - origin.*axis) / density;
    snapped.high.*axis = (to - origin.*axis) / density;
  }
  return snapped;
}

void InterfacePainter::Clip(Patch& patch, const Rectangle& bounds) const {
  constexpr float RoundError = 0.35f;  // pixels by which corners stand out of the circle
  // A cut adds at most one corner to a convex polygon, so the four of a box, four cuts by the
  // area's box and 64 by its circle come to 72, which is MostCorners.
  constexpr int MostSides = 64;
  const ClipArea& area = panel->visible;
  if (bounds.Within(area.box) != bounds) {
    patch.KeepLeftOf(area.box.low, {1, 0});
    patch.KeepLeftOf(area.box.low, {0, -1});
    patch.KeepLeftOf(area.box.high, {-1, 0});
    patch.KeepLeftOf(area.box.high, {0, 1});
  }
  // A radius of zero means that there is no circle. Otherwise a patch needs no cuts if even the
  // circle round its bounds lies inside.
  if (area.radius == 0 || Length(bounds.Middle() - area.middle) + Length(bounds.Size()) / 2 < area.radius)
    return;
  // The sides touch the circle from outside, and their corners stand out by about radius * angle²
  // / 2, with half a side's angle in radians. For a radius of 100 that angle is 4.8 degrees, which
  // gives 37 sides.
  const float halfSide = std::sqrt(2 * RoundError / area.radius) * DegreesPerRadian;
  const int sides = std::clamp(static_cast<int>(180 / halfSide), 8, MostSides);
  for (int side = 0; side < sides; side++) {
    const float angle = side * 360 / DegreesPerRadian / sides;
    const Vector2 out{std::cos(angle), std::sin(angle)};
    patch.KeepLeftOf(area.middle + out * area.radius, {-out.y, out.x});
  }
}

static std::uint8_t AsByte(float share) {
  return static_cast<std::uint8_t>(Clamp01(share) * 255 + 0.5f);
}

// From the rim inwards, since the long thin triangles of a fan cost many pixels twice.
void InterfacePainter::AddTriangles(std::uint32_t firstVertex, int corners) {
  // Each round cuts off every other corner that is left. Five corners give (0, 1, 2) and (2, 3,
  // 4), then (0, 2, 4).
  for (int step = 1; step < corners; step *= 2)
    for (int i = 0; i + step < corners; i += 2 * step)
      if (const int last = i + 2 * step < corners ? i + 2 * step : 0; last != i)
        for (const int corner : {i, i + step, last}) indices.push_back(firstVertex + corner);
  // An odd number of corners makes an odd number of triangles, so one without area fills up the
  // pair.
  if (corners % 2) indices.insert(indices.end(), 3, firstVertex);
  batches.back().count = static_cast<std::uint32_t>(indices.size()) - batches.back().first;
}

void InterfacePainter::Add(Patch& patch, PaintSource source) {
  // Below this many pixels, reading the atlas for nothing is cheaper than another draw call.
  constexpr float WorthOwnCall = 40 * 40;
  if (patch.count < 3) return;
  const Rectangle bounds = patch.Bounds(), seen = bounds.Within(panel->visible.box);
  if (seen.IsEmpty()) return;
  Clip(patch, bounds);
  if (patch.count < 3) return;

  const bool followsPlain = !batches.empty() && batches.back().source == source;
  const bool fades = patch.corners[0].color.a != patch.corners[2].color.a;  // seldom comes alone
  // Small plain patches turn into atlas patches that read its solid spot, which works because
  // plain ones carry ShapeAtlas::Solid as their source.
  if (source.kind == PaintSource::Plain && !followsPlain && !fades &&
      seen.Size().x * seen.Size().y < WorthOwnCall)
    source = {PaintSource::SharpAtlas};
  // The filler triangle needs no room of its own here: a batch's count and MostIndices are both
  // multiples of six, so an odd patch that fits leaves at least three indices free.
  if (batches.empty() || batches.back().source != source ||
      batches.back().count + 3 * (patch.count - 2) > Batch::MostIndices)
    batches.push_back({source, static_cast<std::uint32_t>(indices.size()), 0});
  const auto first = static_cast<std::uint32_t>(vertices.size());
  for (int i = 0; i < patch.count; i++) {
    const PaintCorner& corner = patch.corners[i];
    const Color color = Multiplied(corner.color, panel->manner.tint);
    vertices.push_back(
        {corner.place, corner.source, {AsByte(color.r), AsByte(color.g), AsByte(color.b), AsByte(color.a)}});
  }
  AddTriangles(first, patch.count);
}

// Slanted edges fade out over one pixel, or they would show as stairs.
void InterfacePainter::AddFeathered(const Rectangle& box, Color color) {
  const Vector2 half{0.5f / Length(ToScreen().right), 0.5f / Length(ToScreen().up)};
  // A box thinner than a pixel shrinks to its middle line at most, so the inner patch never turns
  // inside out.
  const Vector2 inset{std::min(half.x, box.Size().x / 2), std::min(half.y, box.Size().y / 2)};
  Patch inner(ToScreen(), {box.low + inset, box.high - inset}, ShapeAtlas::Solid, color);
  const Patch outer(ToScreen(), {box.low - half, box.high + half}, ShapeAtlas::Solid,
                    Multiplied(color, {1, 1, 1, 0}));
  for (int i = 0; i < 4; i++) {
    // Corners 0 and 2 are an inner and an outer one, whose alphas differ; by this Add knows a
    // patch that fades.
    Patch side{inner.corners[i], outer.corners[i], outer.corners[(i + 1) % 4], inner.corners[(i + 1) % 4]};
    Add(side, {PaintSource::Plain});
  }
  Add(inner, {PaintSource::Plain});
}

void InterfacePainter::AddPlain(const Rectangle& box, Color color) {
  if (ToScreen().right.y != 0 && ToScreen().up.x != 0) return AddFeathered(box, color);
  Patch patch(ToScreen(), Snapped(box), ShapeAtlas::Solid, color);
  Add(patch, {PaintSource::Plain});
}
