/*
 * Batters a shape in a fixed order: building the wreck drops some solids and tilts others, each
 * hole then tears at what is left, and one bend is laid over the whole at the end. Chance comes
 * from hashes of a solid's number and from noise at its corners, both keyed by the recipe's seed,
 * so the same input gives the same wreck. Boxes are measured before the damage and not updated, so
 * that later steps still compare with the intact shape. The triangles are moved out of the
 * caller's list, and the survivors are moved back into it.
 */
#include "picture/shapes/wreck.h"

#include "picture/recipes/noise.h"

namespace {

struct Extent {
  // Starts inside out, so that the first corner sets both ends.
  vec3 low{1e9f}, high{-1e9f};
  void Add(const ShapeTriangles& solid) {
    for (auto& triangle : solid)
      for (auto& corner : triangle.corner) {
        low = min(low, corner);
        high = max(high, corner);
      }
  }
  vec3 Middle() const { return (low + high) * .5f; }
  vec3 Half() const { return (high - low) * .5f; }
  float Length() const { return distance(low, high); }
};

struct WreckPiece {
  ShapeTriangles triangles;
  Extent box;  // before it was battered
  // Its index in the list as it was given, so that the loss of one solid does not change the lots
  // of the others.
  int number;
};

struct Hole {
  vec3 middle;
  float radius, depth;
};

class Wreck {
 public:
  Wreck(std::vector<ShapeTriangles>& living, const WreckOptions& wishes)
      : options(wishes), recipe(wishes.recipe), seed(recipe.Whole("seed")) {
    for (auto& triangles : living) whole.Add(triangles);
    // Half the longer side on the ground. It has to be known before the loop, which compares each
    // solid with it and moves the triangles away.
    reach = std::max(whole.Half().x, whole.Half().z);
    for (size_t i = 0; i < living.size(); i++) {
      WreckPiece solid{std::move(living[i]), {}, int(i)};
      solid.box.Add(solid.triangles);
      if (IsLost(solid)) continue;
      KnockAskew(solid);
      solids.push_back(std::move(solid));
    }
  }

  void Tear(const Hole& hole) {
    if (options.fine) {
      // A small solid near the middle of a hole goes as a whole. For a radius of 1 that means
      // shorter than 1.1 and with its middle nearer than .62.
      std::erase_if(solids, [&](const WreckPiece& solid) {
        return solid.box.Length() < hole.radius * 1.1f &&
               distance(solid.box.Middle(), hole.middle) < hole.radius * .62f;
      });
      for (auto& solid : solids)
        if (solid.box.Length() >= hole.radius * 1.6f)
          for (int round = 0; round < 2; round++) Split(solid.triangles, hole);
    }
    // Comes after the splitting, since it can only move corners that exist.
    for (auto& solid : solids) CaveIn(solid.triangles, hole);
  }

  void Bend();
  std::vector<WreckPiece> solids;

 private:
  bool IsLost(const WreckPiece& solid) const;
  void KnockAskew(WreckPiece& solid) const;
  void Split(ShapeTriangles& triangles, const Hole& hole) const;
  void CaveIn(ShapeTriangles& triangles, const Hole& hole) const;
  // The second number keeps the draws for one solid apart: 1 decides about its loss, 2 to 4 turn
  // it, 5 sinks it.
  float Lot(const WreckPiece& solid, int which) const { return Hashed(solid.number, seed, which); }

  // Both references must outlive the wreck. The recipe stays declared ahead of the seed, which is
  // read from it.
  const WreckOptions& options;
  const RecipeLine& recipe;
  const int seed;
  Extent whole;
  float reach;
};

bool Wreck::IsLost(const WreckPiece& solid) const {
  const float lose = recipe.Number("lose"), small = recipe.Number("small") * reach;
  const float lot = Lot(solid, 1), length = solid.box.Length();
  // The first triangle speaks for the whole solid. One with a cell can go even if the recipe loses
  // nothing.
  if (solid.triangles.empty() || (solid.triangles[0].cell && lot < .5f)) return true;
  // Small solids go more easily: with lose at .2, one below the small size goes for a lot under
  // .45, one below 2.2 times that size only for a lot under .2.
  return lose > 0 && ((length < small && lot < lose + .25f) || (length < small * 2.2f && lot < lose));
}

void Wreck::KnockAskew(WreckPiece& solid) const {
  const float loose = recipe.Number("loose"), length = solid.box.Length();
  if (loose <= 0 || length >= reach * 1.1f || solid.triangles[0].cell) return;
  const float most = loose * (length < reach * .5f ? 1.6f : 1.f);
  const vec3 angles = (vec3(Lot(solid, 2), Lot(solid, 3), Lot(solid, 4)) - .5f) * 2.f * most;
  // The solid turns about the middle of its underside, so that it tilts where it stands instead of
  // spinning in the air.
  const vec3 middle = solid.box.Middle(), foot(middle.x, solid.box.low.y, middle.z);
  mat4 pose = glm::translate(mat4(1), foot - vec3(0, .012f * reach * Lot(solid, 5), 0));
  pose = glm::translate(Turned(pose, angles), -foot);
  for (auto& triangle : solid.triangles)
    for (auto& corner : triangle.corner) corner = vec3(pose * vec4(corner, 1));
}

// Halves all edges that run through the hole. It looks at edges alone, so that neighbours agree.
void Wreck::Split(ShapeTriangles& triangles, const Hole& hole) const {
  // Finds the point of the edge that is nearest to the middle of the hole. Short edges are left
  // alone, which limits the splitting. For radius 1, an edge of length 4 that passes the middle at
  // .5 is cut.
  auto isCut = [&](vec3 from, vec3 to) {
    if (distance(from, to) < hole.radius * .9f) return false;
    const vec3 along = to - from;
    const float share = clamp(dot(hole.middle - from, along) / dot(along, along), 0.f, 1.f);
    return distance(from + along * share, hole.middle) < hole.radius;
  };
  ShapeTriangles split;
  for (auto& original : triangles) {
    // Three corners and after each the middle of its edge.
    vec3 places[6];
    vec2 uvs[6];
    bool cut[3];
    int cuts = 0;
    for (int i = 0; i < 3; i++) {
      const int next = (i + 1) % 3;
      places[i * 2] = original.corner[i];
      places[i * 2 + 1] = (original.corner[i] + original.corner[next]) * .5f;
      uvs[i * 2] = original.uv[i];
      uvs[i * 2 + 1] = (original.uv[i] + original.uv[next]) * .5f;
      cuts += cut[i] = !original.cell && isCut(original.corner[i], original.corner[next]);
    }
    // Indices wrap at 6, so that one pattern serves all three turns of the triangle: with start 2,
    // start + 4 is corner 0 again. The order of corners keeps each part facing the way of the
    // original.
    auto add = [&](int a, int b, int c) {
      ShapeTriangle part = original;
      int i = 0;
      for (int from : {a % 6, b % 6, c % 6}) {
        part.corner[i] = places[from];
        part.uv[i++] = uvs[from];
      }
      split.push_back(part);
    };
    if (cuts == 0) add(0, 2, 4);
    if (cuts == 3) {
      add(0, 1, 5);
      add(1, 2, 3);
      add(5, 3, 4);
      add(1, 3, 5);
    }
    for (int i = 0; i < 3; i++) {
      const int start = i * 2;
      if (cuts == 1 && cut[i]) {
        add(start, start + 1, start + 4);
        add(start + 1, start + 2, start + 4);
      }
      if (cuts == 2 && !cut[i]) {  // the other two edges meet at the corner opposite to it
        add(start + 4, start + 5, start + 3);
        add(start + 5, start, start + 3);
        add(start, start + 2, start + 3);
      }
    }
  }
  triangles = std::move(split);
}

void Wreck::CaveIn(ShapeTriangles& triangles, const Hole& hole) const {
  // All corners of one hole are pushed the same way, towards a point inside the shape that lies
  // partly level with the hole.
  const vec3 middle = whole.Middle(), heart(middle.x * .5f, middle.y, mix(middle.z, hole.middle.z, .6f));
  // The tiny offset avoids a division by zero where the hole sits right at the heart.
  const vec3 inwards = normalize(heart - hole.middle + vec3(1e-4f));
  for (auto& triangle : triangles) {
    int inside = 0;
    for (auto& corner : triangle.corner) {
      // Noise stretches or shrinks the distance, which makes the rim ragged; a noise of .5 leaves
      // it as it is. It depends on the place alone, so corners that coincide move together and no
      // gap opens.
      const float away =
          distance(corner, hole.middle) / hole.radius * (.82f + .36f * SpaceNoise(corner * 9.f, seed));
      if (away < .66f) inside++;
      if (away >= 1) continue;
      // Full push out to about .56 of the radius, then less and less until nothing is left at the
      // rim.
      const float push = std::min(1.f, 1.45f * (1 - away * away));
      corner += inwards * hole.depth * push * (.75f + .5f * SpaceNoise(corner * 7.f + 3.f, seed + 1));
    }
    if (inside < 2) continue;
    const vec3 place = (triangle.corner[0] + triangle.corner[1] + triangle.corner[2]) / 3.f;
    const bool glows = inside == 3 && SpaceNoise(place * (3.2f / hole.radius), seed + 8) > .62f;
    triangle.material = uint8_t(glows ? options.embers : options.charred);
    // Without a cell, a later hole may split this triangle, too.
    triangle.cell = 0;
  }
}

void Wreck::Bend() {
  const vec3 middle = whole.Middle(), half = whole.Half();
  const float sag = recipe.Number("sag") * half.z, twist = radians(recipe.Number("twist"));
  const float dents = recipe.Number("crumple") * reach;
  const vec2 lean = recipe.Pair("lean");
  for (auto& solid : solids)
    for (auto& triangle : solid.triangles)
      for (auto& corner : triangle.corner) {
        const vec3 place = corner * (3.4f / reach);
        const vec3 noise(SpaceNoise(place, seed + 2), SpaceNoise(place + 9.f, seed + 3),
                         SpaceNoise(place + 17.f, seed + 4));
        // From -1 at one end of the intact shape to 1 at the other. The twist thus turns the ends
        // against each other, and the middle stays.
        const float along = (corner.z - middle.z) / half.z;
        const vec2 turned = Rotated(vec2(corner) - vec2(middle), -twist * along);
        corner = vec3(vec2(middle) + turned, corner.z) + (noise - .5f) * 2.f * dents;
        // The ends sink and the middle holds: with a sag of .2, an end drops by .2 and a place
        // halfway to it by .05.
        corner.y -= sag * along * along;
        // Lean is the shift for every two units of height, so the lowest level stays in place.
        const float up = (corner.y - whole.low.y) / 2;
        corner += vec3(lean.x, 0, lean.y) * up;
      }
}

}  // namespace

void Batter(std::vector<ShapeTriangles>& solids, const WreckOptions& options) {
  const RecipeLine& recipe = options.recipe;
  const auto numbers = recipe.List("hole");
  if (numbers.size() % 5) recipe.Fail("hole needs x,y,z,r,depth;...");
  Wreck wreck(solids, options);
  // Each hole works on corners that the earlier ones have already moved, so the order in the
  // recipe matters.
  for (size_t i = 0; i < numbers.size(); i += 5)
    wreck.Tear({vec3(numbers[i], numbers[i + 1], numbers[i + 2]), numbers[i + 3], numbers[i + 4]});
  wreck.Bend();
  solids.clear();
  for (auto& solid : wreck.solids) {
    for (auto& triangle : solid.triangles) triangle.edge = false;  // no paint left that could wear off there
    // Has to come last, since every step before it moves corners.
    AddNormals(solid.triangles, recipe.Number("smooth", 38));
    solids.push_back(std::move(solid.triangles));
  }
}
