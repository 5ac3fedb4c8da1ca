/*
 * Sizes and places the inner panels of a stack or a grid, skipping loose ones. Wanted adds up the
 * room they need; Arrange writes their boxes from the panel's own extent and returns true, so that
 * the layout pass leaves those boxes alone.
 */
#include "widgets/arranging.h"

#include "objects/component_entry.h"

COMPONENT(Stack);
COMPONENT(Grid);

template <class Visit>
static void ForEachArranged(Panel& panel, Visit&& visit) {
  panel.ForEachInner([&](Panel& inner) {
    if (!inner.isLoose) visit(inner);
  });
}

Vector2 Stack::Wanted(float width) {
  const float room = IsRow() || std::isinf(width) ? 0 : width - padding.Sum().x;
  // Starts one gap short, as each panel adds one: three panels make two gaps. With none the sum
  // stays at -gap, hence the clamp to 0 below.
  Vector2 sum{-gap, -gap};
  Rectangle largest;
  ForEachArranged(OwnPanel(), [&](Panel& inner) {
    const Vector2 extent = inner.SizeIn({room, 0});
    sum = sum + extent + Vector2{gap, gap};
    largest.Include(extent);
  });
  if (IsRow()) return Vector2{std::max(sum.x, 0.f), largest.high.y} + padding.Sum();
  return Vector2{largest.high.x, std::max(sum.y, 0.f)} + padding.Sum();
}

bool Stack::Arrange() {
  Panel& panel = OwnPanel();
  const Rectangle room = padding.Inside(panel.Extent());
  const auto along = IsRow() ? &Vector2::x : &Vector2::y;
  const auto stretchOf = [&](const Panel& inner) { return (inner.anchorHigh - inner.anchorLow).*along; };
  const auto lengthOf = [&](const Panel& inner) { return stretchOf(inner) > 0 ? 0 : inner.Extent().*along; };
  const auto giveOf = [&](const Panel& inner) { return IsRow() && inner.fitsWidth ? lengthOf(inner) : 0; };

  float spare = room.Size().*along + gap, stretch = 0, give = 0;
  ForEachArranged(panel, [&](Panel& inner) {
    // Has to come before lengthOf, which reads the extent. Along the way, the second pass
    // overwrites this result.
    inner.box = inner.BoxIn(room);
    spare -= lengthOf(inner) + gap;
    stretch += stretchOf(inner);
    give += giveOf(inner);
  });
  // With 90 to spare and stretches of 1 and 0.5, the first panel gets 60 and the second 30.
  const float perStretch = stretch > 0 ? std::max(spare, 0.f) / stretch : 0;
  // Where 30 is lacking and panels of 100 and 50 can give, they lose a fifth: 20 and 10.
  const float perGive = give > 0 ? std::clamp(-spare / give, 0.f, 1.f) : 0;
  float passed = (spare - perStretch * stretch + perGive * give) * lead;

  const bool isRising = way == StackWay::Right || way == StackWay::Up;
  ForEachArranged(panel, [&](Panel& inner) {
    const float length = lengthOf(inner) + perStretch * stretchOf(inner) - perGive * giveOf(inner);
    inner.box.low.*along = isRising ? room.low.*along + passed : room.high.*along - passed - length;
    inner.box.high.*along = inner.box.low.*along + length;
    passed += length + gap;
  });
  return true;
}

int Grid::ColumnsIn(float width) const {
  constexpr float Slack = 0.01f, Most = 1000;
  if (columns > 0) return columns;
  // The last column needs no gap, so one is added to the width: 424 with cells of 100 and gaps of
  // 8 gives 432 / 108 = 4. The slack keeps rounding from losing a column.
  const float fitting = (width - padding.Sum().x + gap.x + Slack) / std::max(cell.x + gap.x, 1.f);
  // Clamped before the cast, as infinity doesn't fit an int. At least 1, since Arrange divides by
  // it.
  return static_cast<int>(std::clamp(fitting, 1.f, Most));
}

Vector2 Grid::Wanted(float width) {
  int count = 0;
  ForEachArranged(OwnPanel(), [&](Panel&) { count++; });
  if (count == 0) return padding.Sum();
  // Rounds up: ten panels, four across, take 13 / 4 = 3 rows.
  const int across = std::min(ColumnsIn(width), count), rows = (count + across - 1) / across;
  return Scale(cell + gap, {static_cast<float>(across), static_cast<float>(rows)}) - gap + padding.Sum();
}

bool Grid::Arrange() {
  const int across = ColumnsIn(OwnPanel().Extent().x);
  const Vector2 first{padding.left, OwnPanel().Extent().y - padding.top - cell.y};
  int place = 0;
  ForEachArranged(OwnPanel(), [&](Panel& inner) {
    const Vector2 low =
        first + Scale(cell + gap, {static_cast<float>(place % across), -static_cast<float>(place / across)});
    inner.box = {low, low + cell};
    place++;
  });
  return true;
}
