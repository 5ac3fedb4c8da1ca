/*
 * Reads, evaluates and writes curves of numbers and gradients of colors. Both are lists of places
 * with values, sorted once when constructed, so that ValueAt can search them in order; the small
 * overloads of PlaceOf and ValueOf let one template serve both. A CurveRange blends between two
 * curves.
 */
#include "base/curve.h"

#include <algorithm>

#include "base/easing.h"

static float PlaceOf(Vector2 point) {
  return point.x;
}
static float PlaceOf(const Gradient::Stop& stop) {
  return stop.place;
}
static float ValueOf(Vector2 point) {
  return point.y;
}
static Color ValueOf(const Gradient::Stop& stop) {
  return stop.color;
}

template <class Point>
static std::vector<Point> InOrder(std::vector<Point> points) {
  // Stable, since two points at one place make a jump, and their authored order says which side is
  // which.
  std::stable_sort(points.begin(), points.end(),
                   [](const Point& a, const Point& b) { return PlaceOf(a) < PlaceOf(b); });
  return points;
}

// Points are not empty.
template <class Point>
static auto ValueAt(const std::vector<Point>& points, float place) {
  // Looks for the first point beyond the place. With (0, 0), (1, 2), (1, 5), (2, 5), place 1 finds
  // the last point and starts from (1, 5), so the later of two equal places wins. The places on
  // both sides then differ, and their distance is not zero.
  const auto next = std::find_if(points.begin(), points.end(),
                                 [place](const Point& point) { return PlaceOf(point) > place; });
  // Outside the points the nearest end's value holds; nothing is extrapolated.
  if (next == points.begin()) return ValueOf(points.front());
  if (next == points.end()) return ValueOf(points.back());
  const Point& before = next[-1];
  return Blend(ValueOf(before), ValueOf(*next), ShareOf(place, PlaceOf(before), PlaceOf(*next)));
}

Curve::Curve(std::vector<Vector2> points) : points(InOrder(std::move(points))) {}
float Curve::At(float x) const {
  return points.empty() ? 0 : ValueAt(points, x);
}

Gradient::Gradient(std::vector<Stop> stops) : stops(InOrder(std::move(stops))) {}
Color Gradient::At(float place) const {
  return stops.empty() ? Color{} : ValueAt(stops, place);
}

float CurveRange::At(float x, float share) const {
  return Blend(low.At(x), high.At(x), share);
}

// Calls add(place, value) for each pair; says whether all were pairs that begin with a number.
template <class Add>
static bool EachPair(const Json& json, JsonNotes& notes, Add add) {
  // All pairs are checked before the first is added. An empty list passes, and gives a curve that
  // is 0 everywhere.
  const bool arePairs = json.IsList() && std::all_of(json.begin(), json.end(), [](const Json& pair) {
                          return pair.IsList() && pair.Size() == 2 && pair[0].IsNumber();
                        });
  if (!arePairs) {
    notes.Add("wants a list of pairs");
    return false;
  }
  for (const Json& pair : json) add(pair[0].AsFloat(), pair[1]);
  return true;
}

void ReadJson(const Json& json, Curve& curve, JsonNotes& notes) {
  std::vector<Vector2> points;
  const bool isWhole = EachPair(json, notes, [&](float x, const Json& value) {
    // The point goes in first, so that its value can be read right into it.
    points.push_back({x, 0});
    ReadJson(value, points.back().y, notes);
  });
  // When the list is malformed, the curve keeps what it held before.
  if (isWhole) curve = Curve(std::move(points));
}

void ReadJson(const Json& json, Gradient& gradient, JsonNotes& notes) {
  std::vector<Gradient::Stop> stops;
  const bool isWhole = EachPair(json, notes, [&](float place, const Json& color) {
    stops.push_back({place, {}});
    ReadJson(color, stops.back().color, notes);
  });
  if (isWhole) gradient = Gradient(std::move(stops));
}

static Curve ReadEnd(const Json& json, JsonNotes& notes) {
  // A single point has the same value at any x, so a plain number becomes a constant curve.
  if (json.IsNumber()) return Curve({{0, json.AsFloat()}});
  Curve curve;
  ReadJson(json, curve, notes);
  return curve;
}

void ReadJson(const Json& json, CurveRange& range, JsonNotes& notes) {
  // Two forms can look alike: [[0, 1], [1, 2]] is one curve, as its first item begins with a
  // number, while [3, 5] and [[[0, 1]], [[0, 2]]] have two ends.
  const bool isOneCurve = json.IsList() && json[0].IsList() && json[0][0].IsNumber();
  const bool hasTwoEnds = json.IsList() && json.Size() == 2 && !isOneCurve;
  if (!json.IsNumber() && !isOneCurve && !hasTwoEnds) return notes.Add("wants one or two numbers or curves");
  // One number or curve is read for both ends, which makes them equal.
  range.low = ReadEnd(hasTwoEnds ? json[0] : json, notes);
  range.high = ReadEnd(hasTwoEnds ? json[1] : json, notes);
}

Json WriteJson(const Curve& curve) {
  Json list = Json::List();
  for (const Vector2 point : curve.Points()) list.Add(WriteJson(point));
  return list;
}

Json WriteJson(const Gradient& gradient) {
  Json list = Json::List();
  for (const Gradient::Stop& stop : gradient.Stops())
    list.Add(Json::List({stop.place, WriteJson(stop.color)}));
  return list;
}

Json WriteJson(const CurveRange& range) {
  // Writes both ends even where they are equal, so a range read from one number comes out longer.
  return Json::List({WriteJson(range.low), WriteJson(range.high)});
}
