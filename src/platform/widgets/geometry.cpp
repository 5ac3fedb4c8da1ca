/*
 * Maps points and boxes through flat transforms, reads margins from JSON and turns compass points
 * into shares of a box.
 */
#include "widgets/geometry.h"

Vector2 FlatTransform::Back(Vector2 point) const {
  constexpr float FarAway = 1e9f;
  const float area = right.x * up.y - right.y * up.x;
  if (area == 0) return {FarAway, FarAway};
  const Vector2 step = point - origin;
  return {(step.x * up.y - step.y * up.x) / area, (step.y * right.x - step.x * right.y) / area};
}

Rectangle FlatTransform::Around(const Rectangle& box) const {
  const Vector2 first = *this * box.low;
  Rectangle around{first, first};
  around.Include(*this * box.high);
  // A turn can make any of the four corners the outermost.
  around.Include(*this * Vector2{box.low.x, box.high.y});
  around.Include(*this * Vector2{box.high.x, box.low.y});
  return around;
}

void ReadJson(const Json& json, Margins& margins, JsonNotes& notes) {
  std::vector<float> sides{json.AsFloat()};
  if (!json.IsNumber()) ReadJson(json, sides, notes);
  const size_t count = sides.size();
  if (count != 1 && count != 2 && count != 4) return notes.Add("wants one, two or four numbers");
  // The remainders repeat a short list: [8, 4] gives left and right 8, top and bottom 4.
  margins = {sides[0], sides[1 % count], sides[2 % count], sides[3 % count]};
}

Vector2 SharesOf(Compass point) {
  const int number = static_cast<int>(point);
  // Relies on the order of Compass, rows of three from the top: R is 5 and gives {1, 0.5}.
  return {number % 3 * 0.5f, 1 - number / 3 * 0.5f};
}
