// All that one camera sees of effects, ribbons or marks, gathered for one draw call.
#pragma once
#include <vector>

#include "objects/layers.h"
#include "picture/render/matrices.h"
#include "picture/viewpoint.h"

inline mat3 AsMatrix(Rotation turn) {
  return {AsVec(turn * Right), AsVec(turn * Up), AsVec(turn * Forward)};
}

struct EffectCorner {
  vec3 place;
  vec2 uv;
  vec4 color;
  vec4 kind;  // sprite, lit by the sun?, heat (light: how much it covers), holes (light: white core)
  // Height above the floor, share of the clear circle round the crosshair, and how many metres before a wall
  // it begins to thin out.
  vec3 clearing{1, 0, 0};
  vec3 middle = place;  // where the sun is looked for, and what a sprite is turned about
};

// A place along a ribbon.
struct BandPoint {
  vec3 place;
  float width, v;
  vec4 color;
  vec3 across{0};  // else it is turned towards the eye
};

class EffectQuads {
 public:
  using Corners = std::array<EffectCorner, 4>;
  static constexpr float Faintest = .004f;  // less would change no pixel

  void Begin(const Viewpoint& viewpoint, LayerMask seenLayers);  // keeps its memory
  bool Shows(int layer) const { return layers >> layer & 1; }
  bool Sees(vec3 middle, float radius) const { return frustum.Meets(Own(middle), radius); }

  // A round one loses its empty corners: a sixth fewer pixels.
  void Add(const Corners& corners, float distance, bool isRound = false);
  // Flat, from middle - x - y to middle + x + y. Where the ground is within reach below, it follows that.
  void AddLying(const EffectCorner& middle, vec3 x, vec3 y, float reach);
  // Its points are gathered in `band` before.
  void AddBand(vec4 kind);
  void SortBackToFront();
  void MakeTriangles(std::vector<EffectCorner>& vertices, std::vector<uint32_t>& indices) const;

  struct Quad {
    Corners corners;
    bool isRound;
  };
  const std::vector<Quad>& All() const { return quads; }

  vec3 eye, right, up;
  float wideness = 1;  // of the view, against 60 degrees: a sight must not enlarge what `far` sets
  std::vector<BandPoint> band;

 private:
  Frustum frustum{Viewpoint{}};
  LayerMask layers = AllLayers;
  std::vector<Quad> quads;
  std::vector<std::pair<float, int>> order;  // minus the distance, and which quad
};
