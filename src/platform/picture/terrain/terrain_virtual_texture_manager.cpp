#include "picture/terrain/terrain_virtual_texture_manager.h"

using Data = TerrainQuadTreeTextureData;

static bool HasTile(const TerrainVirtualTextureManager::Node& node) {
  return node.data.TileIndex != Data::TileIndexInvalid;
}

TerrainVirtualTextureManager::TerrainVirtualTextureManager(vec2 corner, float size, float fieldOfView,
                                                           const Format& format, Actions actions)
    : corner(corner), size(size), format(format), actions(std::move(actions)), tileArrayUsage(format.slots) {
  constexpr float Detail = 800, ScreenHeight = 512;
  quadTreeDepthCachedValue = size * glm::degrees(Detail) / fieldOfView / ScreenHeight * format.detailFactor;
}

int TerrainVirtualTextureManager::WantedDepth(vec2 camera, const Node& node) const {
  return WantedQuadTreeDepth(camera, corner + node.offset * size, node.size * size, quadTreeDepthCachedValue,
                             format.deepest);
}

// The whole ground has none: its quarters are the coarsest.
void TerrainVirtualTextureManager::Want(Node& node) {
  if (node.parent && !HasTile(node) && (!wanted || node.depth < wanted->depth)) wanted = &node;
}

void TerrainVirtualTextureManager::GiveUpTile(Node& node) {
  if (HasTile(node)) tileArrayUsage[std::exchange(node.data.TileIndex, Data::TileIndexInvalid)] = false;
}

void TerrainVirtualTextureManager::UpdateTree(Node& node, vec2 camera) {
  if (node.depth == 1) Want(node);  // something shows everywhere, whatever else is missing
  if (!node.children) {
    if (WantedDepth(camera, node) <= node.depth) return Want(node);
    node.Subdivide();
  }
  for (Node& child : *node.children) UpdateTree(child, camera);
  if (node.depth > 0) MergeOrCover(node, camera);
}

static bool IsCovered(const TerrainVirtualTextureManager::Node& node) {
  return HasTile(node) || (node.children && std::ranges::all_of(*node.children, IsCovered));
}

void TerrainVirtualTextureManager::MergeOrCover(Node& node, vec2 camera) {
  const bool isTooFine =
      WantedDepth(camera, node) < node.depth &&
      std::ranges::none_of(*node.children, [](const Node& child) { return !!child.children; });
  if (isTooFine && !HasTile(node)) return Want(node);
  if (isTooFine) {
    for (Node& child : *node.children) GiveUpTile(child);
    if (wanted && wanted->parent == &node) wanted = nullptr;
    node.Unsubdivide();
    actions.writeRegion(node, node.data.TileIndex);
  } else if (node.depth > 1 && std::ranges::all_of(*node.children, IsCovered)) {
    GiveUpTile(node);  // nothing of it shows
  }
}

void TerrainVirtualTextureManager::ShowFinerTiles(const Node& node) const {
  if (!node.children) return;
  for (const Node& child : *node.children) {
    if (HasTile(child)) actions.writeRegion(child, child.data.TileIndex);
    ShowFinerTiles(child);
  }
}

bool TerrainVirtualTextureManager::Bake(Node& node) {
  const auto free = std::ranges::find(tileArrayUsage, false);
  if (free == tileArrayUsage.end()) return false;
  *free = true;
  node.data.TileIndex = int(free - tileArrayUsage.begin());
  actions.renderTile(node);
  actions.writeRegion(node, node.data.TileIndex);
  ShowFinerTiles(node);
  return true;
}

void TerrainVirtualTextureManager::Update(vec2 camera) {
  wanted = nullptr;
  UpdateTree(terrainQuadTree.Root(), camera);
  if (wanted) Bake(*wanted);
}

void TerrainVirtualTextureManager::UpdateUntilSettled(vec2 camera) {
  do {
    wanted = nullptr;
    UpdateTree(terrainQuadTree.Root(), camera);
  } while (wanted && Bake(*wanted));
}
