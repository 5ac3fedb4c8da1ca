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

int TerrainVirtualTextureManager::WantedDepth(vec2 camera, const Node& node, float slack) const {
  if (evenDepth) return *evenDepth;
  return WantedQuadTreeDepth(camera, corner + node.offset * size, node.size * size,
                             quadTreeDepthCachedValue * slack, format.deepest);
}

static bool IsCovered(const TerrainVirtualTextureManager::Node& node) {
  return HasTile(node) || (node.children && std::ranges::all_of(*node.children, IsCovered));
}

void TerrainVirtualTextureManager::ForEachTileBelow(const Node& node,
                                                    const std::function<void(const Node&, bool)>& work) {
  if (HasTile(node)) work(node, node.children && std::ranges::all_of(*node.children, HasTile));
  if (!node.children) return;
  for (const Node& child : *node.children) ForEachTileBelow(child, work);
}

// The whole ground has none: its quarters are the coarsest. Of equals, the nearest comes first.
void TerrainVirtualTextureManager::Want(Node& node, vec2 camera) {
  if (!node.parent || HasTile(node)) return;
  Wanted& best = node.children && node.depth > 1 ? wantedToMerge : wanted;
  if (&best == &wanted && isSeen && !isSeen(node)) return;
  const float away = distance(camera, corner + node.Middle() * size);
  if (!best.node || std::pair(node.depth, away) < std::pair(best.node->depth, best.away))
    best = {&node, away};
}

void TerrainVirtualTextureManager::GiveUpTile(Node& node) {
  if (HasTile(node)) tileArrayUsage[std::exchange(node.data.TileIndex, Data::TileIndexInvalid)] = false;
}

void TerrainVirtualTextureManager::GiveUpTilesBelow(Node& node) {
  if (!node.children) return;
  for (Node& child : *node.children) {
    GiveUpTile(child);
    GiveUpTilesBelow(child);
  }
}

void TerrainVirtualTextureManager::UpdateTree(Node& node, vec2 camera) {
  // A little farther off than where it was split, or standing there would split it again and again.
  constexpr float Slack = 1.12f;
  if (node.depth == 1) Want(node, camera);  // something shows everywhere, whatever else is missing
  if (node.children && node.depth > 0 && WantedDepth(camera, node, Slack) <= node.depth) {
    if (!HasTile(node)) return Want(node, camera);
    Merge(node);
    return actions.writeRegion(node, node.data.TileIndex);
  }
  if (!node.children) {
    if (WantedDepth(camera, node) <= node.depth) return Want(node, camera);
    node.Subdivide();
  }
  for (Node& child : *node.children) UpdateTree(child, camera);
  if (node.depth > 1 && std::ranges::all_of(*node.children, IsCovered))
    GiveUpTile(node);  // nothing of it shows
}

void TerrainVirtualTextureManager::Merge(Node& node) {
  GiveUpTilesBelow(node);
  node.Unsubdivide();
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
  if (free == tileArrayUsage.end()) {
    Log::WarnOnce("can't create tile because no space in texture array");
    return false;
  }
  *free = true;
  node.data.TileIndex = int(free - tileArrayUsage.begin());
  actions.renderTile(node);
  actions.writeRegion(node, node.data.TileIndex);
  ShowFinerTiles(node);
  return true;
}

// What merges frees slots, but otherwise can wait.
bool TerrainVirtualTextureManager::UpdateOnce(vec2 camera) {
  wanted = wantedToMerge = {};
  UpdateTree(terrainQuadTree.Root(), camera);
  const bool isNearlyFull = UsedTiles() > format.slots * 3 / 4;
  if (wanted.node && !(wantedToMerge.node && isNearlyFull) && Bake(*wanted.node)) return true;
  if (!wantedToMerge.node || (isSeen && !wanted.node)) return false;
  Merge(*wantedToMerge.node);
  Bake(*wantedToMerge.node);
  return true;
}

void TerrainVirtualTextureManager::UpdateUntilSettled(vec2 camera) {
  while (UpdateOnce(camera)) {
  }
}

void TerrainVirtualTextureManager::UpdateSeen(vec2 camera, std::function<bool(const Node&)> isInView) {
  isSeen = std::move(isInView);
  UpdateUntilSettled(camera);
  isSeen = nullptr;
}
