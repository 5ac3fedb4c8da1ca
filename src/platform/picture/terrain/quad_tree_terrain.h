// Which tiles of ground have a picture, and how large each is: small near the
// eye, large far off. A quadtree. Only one tile a frame is new, and none before
// the one that it is a quarter of, so the ground sharpens from coarse to fine.
#pragma once
#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "base/curve.h"
#include "picture/recipes/maths.h"

// How large tiles may be.
struct TileSizes {
  Curve vsDistance;           // by metres from the eye
  std::optional<float> even;  // instead: the same everywhere
  float coarseness = 1;       // of the picture: its pixels are so many times larger than usual

  // Whatever the curve says, tiles don't get much smaller than they are far away, or there would be no end.
  float At(float away) const {
    constexpr float LeastOfDistance = .5f;
    return even ? *even : std::max(vsDistance.At(away * coarseness), away * LeastOfDistance);
  }
};

class QuadTreeTerrain {
 public:
  struct Quad {
    Quad* parentQuad = nullptr;
    std::unique_ptr<std::array<Quad, 4>> children;  // once made, they are kept
    vec2 pos{0};                                    // its middle
    float size = 0;
    int textureArrayIndex = -1;
    bool used = true;           // a leaf of the present cut
    bool childrenUsed = false;  // above the leaves
    bool rendered = false;
    float updateFactor = 0;
  };

  // The ground's lower corner and its side. One of the slices is the whole ground's.
  QuadTreeTerrain(vec2 corner, float size, int slices);

  // Where one looks from, and where to along the ground.
  vec2 cameraPos{0}, cameraForward{0};
  TileSizes tileSizes;
  std::function<bool(const Quad&)> isSeen;  // what counts as ahead; without it, all that isn't behind the eye

  // One pass: fits the cut to the eye, and chooses what is new. It touches nothing but this object.
  void UpdateTree();
  // Those whose finer tiles were dropped, so that they show themselves again; they are handed over.
  std::vector<const Quad*> TakeQuadsToFillFromPrevious() {
    return std::exchange(quadsToFillFromPrevious, {});
  }
  // Gives the chosen tile a slice, from where it counts as
  // drawn. None while nothing is new, or all slices are taken.
  const Quad* TakeQuadToUpdate();
  bool IsNextAhead() const { return quadToUpdateThisFrame && quadToUpdateThisFrame->updateFactor > 0; }

  const std::vector<Quad*>& AllQuads() const { return allQuads; }
  const Quad& Root() const { return rootQuad; }
  vec2 posNormalizedCorner(const Quad& quad) const {
    return (quad.pos - quad.size / 2 - corner) / rootQuad.size;
  }
  float sizeNormalized(const Quad& quad) const { return quad.size / rootQuad.size; }

 private:
  const vec2 corner;
  Quad rootQuad;
  std::vector<bool> usedIndices;
  std::vector<Quad*> allQuads;  // the leaves of the cut, and what lies above them
  std::vector<const Quad*> quadsToFillFromPrevious;
  Quad* quadToUpdateThisFrame = nullptr;

  bool ShouldSubdivide(const Quad& quad) const;
  bool CheckShouldSubdivide(Quad& quad);
  void QuadUsedSetParents(Quad& quad);
  bool SetChildrenNull(Quad& quad);
  void CalculateWhichQuadToUpdate();
  float CalculateUpdateFactor(const Quad& quad) const;
  vec2 Nearest(const Quad& quad) const {
    return clamp(cameraPos, quad.pos - quad.size / 2, quad.pos + quad.size / 2);
  }
};
