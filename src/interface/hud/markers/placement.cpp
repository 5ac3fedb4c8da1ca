/*
 * Finds places for marks: at the edge of the screen, within the ring of the minimap, or in what
 * room is left on the canvas. FreeRoom keeps a list of taken rectangles, and its Search pushes a
 * box past them step by step, keeping the cheapest free shift.
 */
#include "hud/markers/placement.h"

#include "base/easing.h"

static Vector2 WithinRing(Vector2 place, float radius) {
  constexpr float RingShare = 0.906f;
  const float ring = radius * RingShare;
  // With a radius of 100 the ring lies at 90.6, and a place 200 away is drawn in to it along the
  // same line.
  return Length(place) > ring ? place * (ring / Length(place)) : place;
}

EdgePlace GetScreenPos(Vector3 projected, Vector2 screen, float margin) {
  // On a very wide screen a margin that goes by the width alone would leave no height.
  constexpr float UsualAspect = 16 / 9.f;
  const Vector2 half = screen * 0.5f;
  Vector2 way = Vector2{projected.x, projected.y} - half;
  // Behind the camera the projection is mirrored, so the way is turned round.
  if (projected.z < 0) way = way * -1;
  std::optional<float> arrow;
  if (!(projected.z > 0 && std::abs(way.x) <= half.x && std::abs(way.y) <= half.y)) {
    if (!std::isnormal(Length(way))) way = {0, -1};  // right behind, or abreast of the lens
    arrow = std::atan2(way.y, way.x) * DegreesPerRadian;
    // Brings the larger ratio to 1, which puts the place on the edge: for halves of 960 and 540,
    // (480, 1080) becomes (240, 540).
    way = way * (1 / std::max(std::abs(way.x) / half.x, std::abs(way.y) / half.y));
  }
  const float inset = margin * std::min(screen.x, screen.y * UsualAspect);
  const Vector2 reach{std::max(half.x - inset, 0.f), std::max(half.y - inset, 0.f)};
  return {half + Vector2{Clamp(way.x, -reach.x, reach.x), Clamp(way.y, -reach.y, reach.y)}, arrow};
}

Vector2 GetClampedAnchoredPosition(Vector3 position, Vector3 playerPosition, float minimapRotation,
                                   float minimapScale, float radius) {
  const Vector3 turned = About(Up, -minimapRotation) * (position - playerPosition) * minimapScale;
  return WithinRing({turned.x, turned.z}, radius);
}

void SpreadOnMinimap(std::span<Vector2> dots, float gap, float radius) {
  constexpr int Rounds = 24;
  constexpr Vector2 Aslant{0.8f, 0.6f};  // parts two dots in the very same place
  for (int round = 0; round < Rounds; round++)
    for (size_t i = 0; i < dots.size(); i++)
      for (size_t k = 0; k < i; k++) {
        const float apart = Length(dots[i] - dots[k]);
        if (apart >= gap) continue;
        // Each dot takes half of what is missing: with a gap of 10 and 4 apart, both move by 3.
        const Vector2 push = (apart > 0 ? (dots[i] - dots[k]) * (1 / apart) : Aslant) * ((gap - apart) / 2);
        dots[i] = WithinRing(dots[i] + push, radius);
        dots[k] = WithinRing(dots[k] - push, radius);
      }
}

void FreeRoom::Clear(const Rectangle& wholeScreen) {
  screen = wholeScreen;
  taken.clear();
}

const Rectangle* FreeRoom::InTheWayOf(const Rectangle& box) const {
  const auto found =
      std::ranges::find_if(taken, [&](const Rectangle& other) { return !other.Within(box).IsEmpty(); });
  return found == taken.end() ? nullptr : &*found;
}

Vector2 FreeRoom::ShiftOntoScreen(const Rectangle& box) const {
  const Vector2 least = screen.low - box.low, most = screen.high - box.high;
  // The upper limit is applied last, so a box larger than the screen lines up with its high edges.
  return {std::min(std::max(0.f, least.x), most.x), std::min(std::max(0.f, least.y), most.y)};
}

struct FreeRoom::Search {
  const FreeRoom& room;
  Rectangle box;
  Vector2 before;
  float sidewaysCost;
  Vector2 best{};
  float least = INFINITY;

  float CostOf(Vector2 shift) const {
    constexpr float DownCost = 4;  // below the horizon are the robots
    return sidewaysCost * std::abs(shift.x) + (shift.y < 0 ? -DownCost * shift.y : shift.y);
  }

  // Past each thing in the way on every side, but never back.
  void From(Vector2 shift, int pushesLeft) {
    constexpr float Gap = 2, Habit = 0.4f;
    const Rectangle moved = Shifted(box, shift);
    // Pushes never go back, so the cost can only grow from here, and a branch already as dear as
    // the best is dropped.
    if (CostOf(shift) >= least || Length(room.ShiftOntoScreen(moved)) > Gap) return;
    const Rectangle* other = room.InTheWayOf(moved);
    if (!other) {
      // Each unit away from the previous shift costs extra, so the box doesn't hop between places
      // that are about equally good.
      const float cost = CostOf(shift) + Habit * Length(shift - before);
      if (cost < least) std::tie(least, best) = std::pair(cost, shift);
      return;
    }
    if (pushesLeft == 0) return;
    // The first holds the pushes right and up, the second those left and down.
    const Vector2 up = other->high - moved.low + Vector2{Gap, Gap},
                  down = other->low - moved.high - Vector2{Gap, Gap};
    for (const Vector2 push : {Vector2{0, up.y}, {down.x, 0}, {up.x, 0}, {0, down.y}})
      if (push.x * shift.x + push.y * shift.y >= 0) From(shift + push, pushesLeft - 1);
  }
};

Vector2 FreeRoom::ShiftToFreePlace(const Rectangle& box, Vector2 before, float sidewaysCost) const {
  constexpr int MostPushes = 7;
  const Vector2 onto = ShiftOntoScreen(box);
  // The search starts from the box already moved onto the screen, so the previous shift is made
  // relative to that too. If it finds nothing, best stays zero and only that move remains.
  Search search{*this, Shifted(box, onto), before - onto, sidewaysCost};
  search.From({}, MostPushes);
  return onto + search.best;
}
