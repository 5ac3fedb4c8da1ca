/*
 * Keeps a quadtree whose leaves are the squares to draw. Update first merges nodes that are finer
 * than the eye needs, then splits leaves that are too coarse, and both steps look at the
 * neighbours so that these stay within one level of each other. A branch changes by one level per
 * update, so a large move of the eye takes several. The mesh variant of a leaf follows from the
 * same neighbour search.
 */
#include "picture/terrain/terrain_creator.h"

namespace {
// In the order of Sides in neighborRelevantMeshIdx: +x, +z, -x, -z. The two are matched by index.
constexpr vec2 neighborDirections[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};

// Counts levels with the root. 1025 heights make 64 squares along a side, halved six times, hence
// 7, or 10 with tessellation. The deepest node is one less: depth 6, where a cell spans just the
// gap between two heights.
int DeepestFor(int heights, bool usingTessellation) {
  constexpr int TessellatedLevels = 3;
  int depth = 1;
  for (int squares = (heights - 1) / TerrainCreator::MaxChunkSize; squares > 1; squares /= 2) depth++;
  return depth + (usingTessellation ? TessellatedLevels : 0);
}
}  // namespace

TerrainCreator::TerrainCreator(vec2 corner, float size, int heights, float fieldOfView, float TerrainQuality,
                               bool usingTessellation)
    : corner(corner), size(size), maxRenderedDepth(DeepestFor(heights, usingTessellation)) {
  constexpr float Detail = 1000, UsualQuality = 450;
  // Not a number fails both comparisons too, and so gets the usual quality.
  const bool isSound = TerrainQuality > 0 && TerrainQuality <= CoarsestQuality;
  quadTreeDepthCachedValue =
      size * glm::degrees(Detail) / fieldOfView / (isSound ? TerrainQuality : UsualQuality);
  // The root is always split, and MergeBelow leaves it so; there are never fewer than four leaves.
  quadTree.Root().Subdivide();
  Log::Info("max rendered depth : ", maxRenderedDepth);
}

void TerrainCreator::ForEachLeafBelow(const Node& node, const std::function<void(const Node&)>& work) {
  if (!node.children) return work(node);
  for (const Node& child : *node.children) ForEachLeafBelow(child, work);
}

// Merging and splitting may both ask about a node in one update, so the answer is kept with the
// number of that update. An even depth goes round this store.
int TerrainCreator::calculateQuadTreeDepth(vec2 camera, Node& node) const {
  if (evenDepth) return *evenDepth;
  if (std::exchange(node.LastFrameQuadTreeDepthCalculated, updates) != updates)
    node.CalculatedQuadTreeDepthThisFrame =
        WantedQuadTreeDepth(camera, corner + node.offset * size, node.size * size, quadTreeDepthCachedValue,
                            maxRenderedDepth - 1);
  return node.CalculatedQuadTreeDepthThisFrame;
}

// The one of the same depth, or the larger leaf that lies there; none beyond the ground's edge.
const TerrainCreator::Node* TerrainCreator::getBestNeighborNode(const Node& node, vec2 direction) const {
  // The middle of an equally large square next door. From offset .75 and size .25, a step towards
  // +x leads to 1.125, which is off the ground.
  const vec2 point = node.Middle() + direction * node.size;
  if (point != clamp(point, vec2(0), vec2(1))) return nullptr;
  const Node* found = &quadTree.Root();
  while (found->children && found->depth < node.depth) found = &found->ChildThatContainsPoint(point);
  return found;
}

unsigned TerrainCreator::neighborRelevantMeshIdx(const Node& node) const {
  constexpr unsigned Sides[] = {Right, Up, Left, Down};
  unsigned sides = 0;
  for (size_t i = 0; i < std::size(Sides); i++) {
    const Node* neighbor = getBestNeighborNode(node, neighborDirections[i]);
    // Only the finer of two squares adapts its edge; a neighbour that is split further changes
    // nothing here. Coarser ones at +x and +z give 2 + 8 = 10.
    if (neighbor && neighbor->depth < node.depth) sides |= Sides[i];
  }
  return sides;
}

// Only if no neighbour would then be finer by two levels.
bool TerrainCreator::CanMerge(const Node& node) const {
  // Counts a neighbour's grandchildren even on its far side, which is stricter than the edge
  // needs.
  const auto isSplitTwice = [](const Node* one) {
    return one && one->children && !one->children->front().GetSiblingsHaveNoChildren();
  };
  return !isSplitTwice(&node) && std::ranges::none_of(neighborDirections, [&](vec2 direction) {
    return isSplitTwice(getBestNeighborNode(node, direction));
  });
}

// A leaf beside a larger one waits until that has split, so fineness spreads outwards over several
// updates.
bool TerrainCreator::CanSplit(const Node& leaf) const {
  return std::ranges::all_of(neighborDirections, [&](vec2 direction) {
    const Node* neighbor = getBestNeighborNode(leaf, direction);
    return !neighbor || neighbor->depth >= leaf.depth;
  });
}

// Works from the bottom up, and a node waits if anything below it has just merged. It merges only
// if the wanted depth is less than its own, while a leaf splits only if it is more. So at depth 4,
// a wanted 4 changes nothing, and squares don't flicker at the border.
bool TerrainCreator::MergeBelow(Node& node, vec2 camera) {
  if (!node.children) return false;
  bool hasMerged = false;
  for (Node& child : *node.children) hasMerged |= MergeBelow(child, camera);
  if (hasMerged || node.depth < 1 || calculateQuadTreeDepth(camera, node) >= node.depth || !CanMerge(node))
    return hasMerged;
  if (node.depth == 1) Log::WarnOnce("attempting to add node with null parent to unsubdivide");
  node.Unsubdivide();
  return true;
}

void TerrainCreator::CollectSplits(Node& node, vec2 camera, std::vector<Node*>& splits) {
  if (node.children)
    for (Node& child : *node.children) CollectSplits(child, camera, splits);
  else if (node.depth < calculateQuadTreeDepth(camera, node) && CanSplit(node))
    splits.push_back(&node);
}

void TerrainCreator::Update(vec2 camera) {
  if (!Iterate) return;
  updates++;
  MergeBelow(quadTree.Root(), camera);
  // Collected first and split afterwards, so that all decisions rest on the same tree and no leaf
  // splits twice in an update.
  std::vector<Node*> splits;
  CollectSplits(quadTree.Root(), camera, splits);
  for (Node* leaf : splits) leaf->Subdivide();
}

void TerrainCreator::UpdateUntilSettled(vec2 camera) {
  // Twice the number of levels, 14 for 1025 heights without tessellation, leaves room to merge all
  // the way up and split all the way down.
  for (int depth = 0; depth < 2 * maxRenderedDepth; depth++) Update(camera);
}
