// Which squares of ground are drawn how finely: the leaves of a quadtree that follows the eye. Each is drawn
// as the same grid of cells, so no leaf may lie beside one that is more than a level coarser.
#pragma once
#include <functional>

#include "picture/terrain/terrain_quad_tree.h"

struct TerrainQuadTreeMeshData {};

class TerrainCreator {
 public:
  using Node = TerrainQuadNode<TerrainQuadTreeMeshData>;
  static constexpr int MaxChunkSize = 16;         // cells along a square
  static constexpr float CoarsestQuality = 1000;  // beyond it, squares would wait for neighbours for ever
  enum Side : unsigned { Left = 1, Right = 2, Down = 4, Up = 8 };  // towards -x, +x, -z, +z

  // The ground's lower corner and side, its heights along a side, and the camera's angle. Of the quality,
  // more is coarser. Tessellation lets squares be smaller.
  TerrainCreator(vec2 corner, float size, int heights, float fieldOfView, float TerrainQuality,
                 bool usingTessellation = false);

  bool Iterate = true;           // else the squares stay as they are
  std::optional<int> evenDepth;  // instead of following the eye
  void Update(vec2 camera);
  void UpdateUntilSettled(vec2 camera);

  void ForEachLeaf(const std::function<void(const Node&)>& work) const {
    ForEachLeafBelow(quadTree.Root(), work);
  }
  // The sides on which the neighbour is coarser.
  unsigned neighborRelevantMeshIdx(const Node& node) const;

 private:
  const vec2 corner;
  const float size;
  int maxRenderedDepth;
  float quadTreeDepthCachedValue;
  int updates = 0;
  TerrainQuadTree<TerrainQuadTreeMeshData> quadTree;

  static void ForEachLeafBelow(const Node& node, const std::function<void(const Node&)>& work);
  int calculateQuadTreeDepth(vec2 camera, Node& node) const;
  const Node* getBestNeighborNode(const Node& node, vec2 direction) const;
  bool CanMerge(const Node& node) const;
  bool CanSplit(const Node& leaf) const;
  bool MergeBelow(Node& node, vec2 camera);
  void CollectSplits(Node& node, vec2 camera, std::vector<Node*>& splits);
};
