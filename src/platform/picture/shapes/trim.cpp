/*
 * Drops solids and triangles that would hardly show at the given grain. Trimmed gathers each range
 * into a Solid, samples how much of each face lies outside the solids round it, removes those that
 * show too little, measures again, then drops rims and copies out what still shows. Face::shown
 * carries the result from step to step. Solids that hide others have to be closed and wind
 * outwards, as Holds relies on it. Faces point into the caller's shape, which must stay unchanged
 * meanwhile.
 */
#include "picture/shapes/trim.h"

namespace {

// The surface that a solid must show for each of its triangles, in squares of a grain's side.
constexpr float LeastShown = 1.5f;
constexpr float WeightOfGlow = 5;  // a lamp is seen long after its shape is not

vec3 Facing(const ShapeTriangle& triangle) {
  return cross(triangle.corner[1] - triangle.corner[0], triangle.corner[2] - triangle.corner[0]);
}

struct Face {
  const ShapeTriangle* triangle;
  float area, shown = 0;
};

struct Solid {
  std::vector<Face> faces;
  vec3 low{1e9f}, high{-1e9f};
  int piece;
  MaterialTraits material;
  bool isMark;

  // Seen from within, the way up and the way down each lead out once more than in.
  bool Holds(vec3 point) const {
    if (any(lessThan(point, low)) || any(greaterThan(point, high))) return false;
    // Counts the faces that the upright line through the point meets, +1 for one that faces up and
    // -1 for one that faces down. Inside a cube that gives 1 above and -1 below; over the cube
    // both lie below and cancel out.
    int above = 0, below = 0;
    for (const Face& face : faces) {
      const vec3* corner = face.triangle->corner;
      const vec3 a = corner[0] - point, b = corner[1] - point, c = corner[2] - point;
      // Areas as seen from above: the line passes through the triangle only where all three have
      // the same sign.
      const float u = b.z * c.x - b.x * c.z, v = c.z * a.x - c.x * a.z, w = a.z * b.x - a.x * b.z;
      const int upwards = (u > 0 && v > 0 && w > 0) - (u < 0 && v < 0 && w < 0);
      if (upwards) ((u * a.y + v * b.y + w * c.y) * upwards > 0 ? above : below) += upwards;
    }
    return above > 0 && below < 0;
  }

  bool Hides(const Solid& other) const {
    return this != &other && !isMark && !material.isSeeThrough && piece == other.piece &&
           all(lessThanEqual(low, other.high + .01f)) && all(lessThanEqual(other.low, high + .01f));
  }
};

float ShareInTheOpen(const ShapeTriangle& triangle, const std::vector<const Solid*>& around, float grain) {
  constexpr float Lift = .002f, LeastStep = .02f, MostSteps = 10;
  constexpr vec3 OffEdges(1.3e-4f, 0, .7e-4f);  // recipes are full of round numbers
  const vec3 middle = (triangle.corner[0] + triangle.corner[1] + triangle.corner[2]) / 3.f;
  vec3 corner[3];
  float longest = 0;
  for (int k = 0; k < 3; k++) {
    // Samples keep away from the edges and just off the face, where a solid that covers it flush
    // will hold them. A grain of .05 and a reach of .5 move the corner .04 of the way.
    const float reach = distance(triangle.corner[k], middle);
    corner[k] = mix(triangle.corner[k], middle, std::min(.3f, grain * .4f / reach)) +
                normalize(Facing(triangle)) * Lift + OffEdges;
    longest = std::max(longest, distance(triangle.corner[k], triangle.corner[(k + 1) % 3]));
  }
  // 3 steps give 10 samples, 10 steps give 66.
  const int steps = int(clamp(longest / std::max(grain, LeastStep), 3.f, MostSteps));
  int open = 0, all = 0;
  for (int u = 0; u <= steps; u++)
    for (int v = 0; u + v <= steps; v++, all++) {
      const vec3 point =
          (corner[0] * float(u) + corner[1] * float(v) + corner[2] * float(steps - u - v)) / float(steps);
      open += std::ranges::none_of(around, [&](const Solid* solid) { return solid->Holds(point); });
    }
  return float(open) / float(all);
}

void MeasureWhatShows(std::vector<Solid>& solids, float grain) {
  for (Solid& solid : solids) {
    std::vector<const Solid*> around;
    for (const Solid& other : solids)
      if (other.Hides(solid)) around.push_back(&other);
    for (Face& face : solid.faces) face.shown = face.area * ShareInTheOpen(*face.triangle, around, grain);
  }
}

// The sides of a plate that stands out by less than a grain. One that stands free needs them, seen edge on.
void DropRim(Solid& solid, float grain) {
  const ShapeTriangle& largest = *std::ranges::max_element(solid.faces, {}, &Face::area)->triangle;
  const vec3 normal = normalize(Facing(largest));
  const auto isRim = [&](const Face& face) {
    return std::fabs(dot(normalize(Facing(*face.triangle)), normal)) < .3f;
  };
  float thickness = 0, rim = 1e-9f, rimShown = 0, rest = 0, restShown = 0;
  for (const Face& face : solid.faces) {
    for (const vec3 corner : face.triangle->corner)
      thickness = std::max(thickness, std::fabs(dot(corner - largest.corner[0], normal)));
    (isRim(face) ? rimShown : restShown) += face.shown;
    (isRim(face) ? rim : rest) += face.area;
  }
  const bool liesOnSomething = restShown < rest * .7f, isBroad = rimShown < restShown * .6f;
  // The last product estimates how far the plate stands out: .1 thick with a quarter of its rim in
  // sight makes .025. The rim also stays unless more than three tenths of the other faces are
  // covered.
  if (!liesOnSomething || !isBroad || thickness * rimShown / rim > grain * 1.2f) return;
  for (Face& face : solid.faces)
    if (isRim(face)) face.shown = 0;
}

bool IsTooSmall(const Solid& solid, float grain) {
  float shown = 0, count = 0;
  for (const Face& face : solid.faces) {
    shown += face.shown;
    count += face.shown > 0;
  }
  // At a grain of .1 each triangle in sight has to bring .015 of surface on average, or a fifth of
  // that if it glows. A solid of which nothing shows gives 0 <= 0 and goes too.
  return shown * (solid.material.glows ? WeightOfGlow : 1) <= count * LeastShown * grain * grain;
}

}  // namespace

ShapeTriangles Trimmed(const ShapeTriangles& shape, std::span<const SolidRange> ranges,
                       std::span<const MaterialTraits> materials, float grain) {
  std::vector<Solid> solids;
  for (const SolidRange& range : ranges) {
    if (range.from == range.to) continue;
    const ShapeTriangle& first = shape[range.from];
    // The first triangle speaks for its whole range, so a range must not mix materials or marks
    // with other triangles.
    Solid solid{.piece = range.piece, .material = materials[first.material], .isMark = first.cell != 0};
    for (size_t i = range.from; i < range.to; i++) {
      solid.faces.push_back({&shape[i], length(Facing(shape[i])) / 2});
      for (const vec3 corner : shape[i].corner) {
        solid.low = min(solid.low, corner);
        solid.high = max(solid.high, corner);
      }
    }
    solids.push_back(std::move(solid));
  }
  MeasureWhatShows(solids, grain);
  // What goes no longer hides anything.
  if (std::erase_if(solids, [&](const Solid& solid) { return IsTooSmall(solid, grain); }))
    MeasureWhatShows(solids, grain);

  ShapeTriangles kept;
  for (Solid& solid : solids) {
    DropRim(solid, grain);
    for (const Face& face : solid.faces)
      if (face.shown > 0) kept.push_back(*face.triangle);
  }
  return kept;
}
