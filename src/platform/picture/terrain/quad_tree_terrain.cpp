/*
 * Splits the ground into ever smaller squares near the camera and decides which square gets a
 * picture next. UpdateTree lists the leaves in use and their ancestors, frees slices below merged
 * leaves, then picks the most urgent square without a picture. TakeQuadToUpdate gives that square
 * a free slice, and the caller must then paint it.
 */
#include "picture/terrain/quad_tree_terrain.h"

#include <algorithm>

QuadTreeTerrain::QuadTreeTerrain(vec2 corner, float size, int slices) : corner(corner), usedIndices(slices) {
  rootQuad.pos = corner + size / 2;
  rootQuad.size = size;
  // The root holds slice 0 for good, so there must be at least one slice.
  rootQuad.textureArrayIndex = 0;
  rootQuad.rendered = true;
  usedIndices[0] = true;
}

void QuadTreeTerrain::UpdateTree() {
  allQuads.clear();
  CheckShouldSubdivide(rootQuad);
  CalculateWhichQuadToUpdate();
}

bool QuadTreeTerrain::ShouldSubdivide(const Quad& quad) const {
  // Ends the splitting after nine halvings at most.
  constexpr float LeastShare = 1 / 512.f;  // of the ground's side
  return quad.size > std::max(rootQuad.size * LeastShare, tileSizes.At(distance(cameraPos, Nearest(quad))));
}

bool QuadTreeTerrain::CheckShouldSubdivide(Quad& quad) {
  constexpr vec2 Sides[] = {{1, 1}, {1, -1}, {-1, -1}, {-1, 1}};
  // Reset before the children are visited, since leaves below set it again.
  quad.childrenUsed = false;
  quad.used = !ShouldSubdivide(quad);
  if (quad.used) {
    allQuads.push_back(&quad);
    QuadUsedSetParents(quad);
    return false;
  }
  // Children are made once and kept after a merge, so pointers to quads stay valid.
  if (!quad.children) {
    quad.children = std::make_unique<std::array<Quad, 4>>();
    for (size_t i = 0; i < std::size(Sides); i++) {
      Quad& child = (*quad.children)[i];
      child.parentQuad = &quad;
      // A square at 0 of size 1 gets children of size .5 at .25 and -.25.
      child.pos = quad.pos + Sides[i] * quad.size / 4.f;
      child.size = quad.size / 2;
    }
  }
  for (Quad& child : *quad.children) CheckShouldSubdivide(child);
  return true;
}

// Each is listed once, however many leaves lie below it.
void QuadTreeTerrain::QuadUsedSetParents(Quad& quad) {
  // Stops at the first marked ancestor, as all above it are marked already.
  for (Quad* above = quad.parentQuad; above && !above->childrenUsed; above = above->parentQuad) {
    above->childrenUsed = true;
    allQuads.push_back(above);
  }
}

bool QuadTreeTerrain::SetChildrenNull(Quad& quad) {
  bool hasDropped = false;
  if (quad.children)
    for (Quad& child : *quad.children)
      if (std::exchange(child.rendered, false)) {
        // Descends only through rendered children, because no quad is rendered before its parent.
        usedIndices[child.textureArrayIndex] = false;
        SetChildrenNull(child);
        hasDropped = true;
      }
  return hasDropped;
}

void QuadTreeTerrain::CalculateWhichQuadToUpdate() {
  quadToUpdateThisFrame = nullptr;
  // Done before the pick, so that the freed slices can be given out again.
  for (Quad* quad : allQuads)
    if (quad->used && quad->rendered && SetChildrenNull(*quad)) quadsToFillFromPrevious.push_back(quad);
  for (Quad* quad : allQuads) {
    // The root has no parent, but it is always rendered, so the test ends before parentQuad is
    // followed.
    if (quad->rendered || !quad->parentQuad->rendered) continue;
    quad->updateFactor = CalculateUpdateFactor(*quad);
    if (!quadToUpdateThisFrame || quad->updateFactor > quadToUpdateThisFrame->updateFactor)
      quadToUpdateThisFrame = quad;
  }
}

// Large, near and ahead comes first; behind the eye, last.
float QuadTreeTerrain::CalculateUpdateFactor(const Quad& quad) const {
  constexpr float LeastDistance = .01f, LeastAhead = .01f, Behind = 10'000;
  const vec2 way = Nearest(quad) + .1f * cameraForward - cameraPos;
  const float away = std::max(length(way), LeastDistance), share = sizeNormalized(quad);
  const float factor = share * share * share / (away * away);
  const float ahead = away < 1 ? 1 : dot(cameraForward, way) / away;
  // For shares up to 1 the factor is at most 1 / .01², or 10'000, so unseen squares end at or
  // below zero and seen ones above it.
  return (isSeen ? isSeen(quad) : ahead >= 0) ? factor * std::max(ahead, LeastAhead) : factor - Behind;
}

const QuadTreeTerrain::Quad* QuadTreeTerrain::TakeQuadToUpdate() {
  const auto free = std::ranges::find(usedIndices, false);
  // Without a free slice the square stays chosen. Once taken it is cleared, so a second call gives
  // null until the next UpdateTree.
  if (!quadToUpdateThisFrame || free == usedIndices.end()) return nullptr;
  *free = true;
  quadToUpdateThisFrame->textureArrayIndex = int(free - usedIndices.begin());
  quadToUpdateThisFrame->rendered = true;
  return std::exchange(quadToUpdateThisFrame, nullptr);
}
