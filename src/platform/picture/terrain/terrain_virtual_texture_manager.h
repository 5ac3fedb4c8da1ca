// Which squares of ground have a picture of their own: a quadtree that follows the eye, and a cache of so
// many slots. One picture is new in each update, the coarsest first; where a square has none yet, or no more,
// that of a larger one shows.
#pragma once
#include <functional>
#include <vector>

#include "picture/terrain/terrain_quad_tree.h"

struct TerrainQuadTreeTextureData {
  static constexpr int TileIndexInvalid = -1;
  int TileIndex = TileIndexInvalid;
};

class TerrainVirtualTextureManager {
 public:
  using Node = TerrainQuadNode<TerrainQuadTreeTextureData>;

  struct Format {
    int slots;
    int deepest;         // level of the smallest squares
    float detailFactor;  // half of it: squares twice as large, everywhere
  };
  // What must follow each decision, in that order.
  struct Actions {
    std::function<void(const Node&)> renderTile;                    // into the slot that it names
    std::function<void(const Node& region, int slot)> writeRegion;  // shows that slot all over the square
  };

  TerrainVirtualTextureManager(vec2 corner, float size, float fieldOfView, const Format& format,
                               Actions actions);

  std::optional<int> evenDepth;  // instead of following the eye

  void Update(vec2 camera) { UpdateOnce(camera); }  // at most one new tile
  void UpdateUntilSettled(vec2 camera);
  void UpdateSeen(vec2 camera, std::function<bool(const Node&)> isInView);  // until nothing there is missing
  int UsedTiles() const { return int(std::ranges::count(tileArrayUsage, true)); }
  // A tile is hidden while all of its quarters have their own.
  void ForEachTile(const std::function<void(const Node&, bool isHidden)>& work) const {
    ForEachTileBelow(terrainQuadTree.Root(), work);
  }

 private:
  const vec2 corner;
  const float size;
  const Format format;
  const Actions actions;
  float quadTreeDepthCachedValue;
  TerrainQuadTree<TerrainQuadTreeTextureData> terrainQuadTree;
  std::vector<bool> tileArrayUsage;
  std::function<bool(const Node&)> isSeen;  // if set, nothing else gets a tile
  // The shallowest that want a tile, in this update. The second is to replace finer ones.
  struct Wanted {
    Node* node = nullptr;
    float away = 0;
  } wanted, wantedToMerge;

  static void ForEachTileBelow(const Node& node, const std::function<void(const Node&, bool)>& work);
  int WantedDepth(vec2 camera, const Node& node, float slack = 1) const;
  void UpdateTree(Node& node, vec2 camera);
  void Want(Node& node, vec2 camera);
  void GiveUpTile(Node& node);
  void GiveUpTilesBelow(Node& node);
  void Merge(Node& node);
  bool UpdateOnce(vec2 camera);
  bool Bake(Node& node);
  void ShowFinerTiles(const Node& node) const;
};
