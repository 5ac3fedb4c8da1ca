// Roads, tracks and markings along a line of points: a ribbon to paint onto the ground, and on request the
// ground made level with it.
#pragma once
#include "picture/maps/baked_ground.h"
#include "picture/maps/terrain.h"

// Each point becomes the mean of those up to so many places away.
std::vector<vec3> SmoothPoints(const std::vector<vec3>& points, int windowSize);

class SplineSystem {
 public:
  SplineSystem(std::vector<vec3> points, const RecipeLine& statement);

  vec3 GetPositionAtDistanceAlongPath(float distance) const;
  // Ribbons of at most 20 quads, so that each lies on few tiles.
  std::vector<GroundDecal::Ribbon> GenerateMesh() const;
  void SetTerrainHeights(Terrain& terrain) const;

 private:
  std::vector<vec3> points;
  float width, widthRandomness;
  int smoothing, seed;
  float terrainHeightEdge, terrainHeightLerpDistance;
  float PathLength = 0;
  std::vector<vec3> smoothPoints;

  std::array<GroundDecal::Vertex, 2> PairAt(int sample, float along, float ahead) const;
};

std::vector<GroundDecal> MakeDecals(const Terrain& terrain, const std::vector<RecipeLine>& recipe);
