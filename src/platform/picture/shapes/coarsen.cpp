/*
 * Thins skins, outlines and lathe profiles with one greedy loop, Thin, to which each Coarsen
 * function gives its own measure of distance. SidesFor and WideningFor work out the sides of
 * circles directly.
 */
#include "picture/shapes/coarsen.h"

#include <functional>
#include <numeric>

// How far a point lies from the short cut between two others.
using Straying = std::function<float(size_t point, size_t from, size_t to)>;

// Takes out one point after the other, always the one that is missed least. Both ends stay.
template <class Point>
static void Thin(std::vector<Point>& points, float grain, size_t fewest, const Straying& straying) {
  std::vector<size_t> left(points.size());
  std::iota(left.begin(), left.end(), 0);
  while (left.size() > fewest) {
    size_t weakest = 0;
    float least = grain;
    for (size_t i = 1; i + 1 < left.size(); i++) {
      float most = 0;
      // Also measures points already taken out, so that small losses can't add up to more than a
      // grain.
      for (size_t k = left[i - 1] + 1; k < left[i + 1]; k++)
        most = std::max(most, straying(k, left[i - 1], left[i + 1]));
      // Starting from the grain, only a point that strays by less can go; with a grain of 0 none
      // does.
      if (most >= least) continue;
      least = most;
      weakest = i;
    }
    // 0 can mean "none found", because the first point is no candidate.
    if (!weakest) break;
    left.erase(left.begin() + weakest);
  }
  std::vector<Point> kept;
  for (const size_t i : left) kept.push_back(points[i]);
  points = std::move(kept);
}

static float DistanceToSegment(vec3 point, vec3 from, vec3 to) {
  const vec3 along = to - from;
  const float share = clamp(dot(point - from, along) / std::max(1e-9f, dot(along, along)), 0.f, 1.f);
  return distance(point, from + along * share);
}

// A thin band would lose its thickness, or cross itself. The last point of `loop` is its first.
static float GrainWithin(const std::vector<vec2>& loop, float grain) {
  float twiceArea = 0, girth = 0;
  for (size_t i = 0; i + 1 < loop.size(); i++) {
    twiceArea += loop[i].x * loop[i + 1].y - loop[i + 1].x * loop[i].y;
    girth += distance(loop[i], loop[i + 1]);
  }
  // A band of 1 by .01 has a thickness of about .0099, which caps the grain at about .0069.
  const float thickness = std::fabs(twiceArea) / girth;
  return std::min(grain, thickness * .7f);
}

void CoarsenRings(Rings& rings, float grain) {
  Thin(rings, grain, 2, [&](size_t ring, size_t from, size_t to) {
    float most = 0;
    for (size_t i = 0; i < rings[ring].size(); i++)
      most = std::max(most, DistanceToSegment(rings[ring][i], rings[from][i], rings[to][i]));
    return most;
  });
}

void CoarsenOutline(std::vector<vec2>& closed, float grain) {
  // The repeated corner lets the closing side take part. Four points with it are a triangle, the
  // least that remains. The outline mustn't be empty.
  closed.push_back(closed.front());
  Thin(closed, GrainWithin(closed, grain), 4, [&](size_t point, size_t from, size_t to) {
    return DistanceToSegment(closed[point], closed[from], closed[to]);
  });
  closed.pop_back();
}

void CoarsenProfile(std::vector<OutlinePoint>& profile, float grain) {
  // Bevels are finer than any grain, and are meant to be.
  if (std::ranges::any_of(profile, &OutlinePoint::edge)) return;
  std::vector<vec2> loop;
  for (const OutlinePoint& point : profile) loop.push_back({point.radius, point.height});
  const bool isRing = loop.front() == loop.back();
  if (!isRing) loop.push_back(loop.front());
  // `loop` keeps the profile's numbering; its extra closing point is only for the area.
  Thin(profile, GrainWithin(loop, grain), 4, [&](size_t point, size_t from, size_t to) {
    return DistanceToSegment(loop[point], loop[from], loop[to]);
  });
}

int SidesFor(float radius, float grain) {
  const int fewest = radius < grain ? 3 : 4;
  // A radius of .5 with a grain of .02 gives 11.1, so 12 sides. The grain must be above 0.
  return std::max(fewest, int(std::ceil(FullTurn / 2 * std::sqrt(radius / (2 * grain)))));
}

float WideningFor(int few, int many) {
  // From 24 sides to 6 the girth falls from 3.133 to 3, so the radius grows by 1.044.
  const auto girth = [](int sides) { return sides * std::sin(FullTurn / 2 / sides); };
  return girth(many) / girth(few);
}
