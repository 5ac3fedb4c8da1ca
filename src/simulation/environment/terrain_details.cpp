// Small things that lie about, such as pebbles. They lie on the
// chunks round the eye, and come there over several frames.
#include <map>

#include "base/random.h"
#include "core/graphics_settings.h"
#include "objects/component_entry.h"
#include "objects/routine.h"
#include "objects/update_order.h"
#include "picture/camera.h"
#include "picture/commands.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"

struct TerrainDetail {
  struct TerrainLayer {
    MEMBERS(TerrainLayer);
    FIELD(GroundCover, layerIndex) = GroundCover::Open;
    FIELD(float, percentageOfMaxInstances) = 1;  // 0 to 1: the chance that one stays there
  };
  MEMBERS(TerrainDetail);
  FIELD(std::vector<TerrainLayer>, terrainLayers);  // on which it lies, tried in this order
  FIELD(float, minMix) = 0.4f;                      // least share of such a layer
  FIELD(Asset<Model>, mesh);
  FIELD(Coat, material);
  FIELD(Vector3, randomAnglesAdd);  // degrees to either side
  FIELD(int, instanceCountPerChunk) = 1000;
  FIELD(Vector3, scale);
  FIELD(Vector3, maxScale);
  FIELD(ShadowCastingMode, shadowCastingMode) = ShadowCastingMode::Off;
  FIELD(bool, combineMeshWhenPossible) = false;  // those of a chunk become one shape
};

// Stands beside the Ground.
class TerrainDetails : public Component {
  MEMBERS(TerrainDetails);
  static constexpr int order = UpdateOrder::Effects;
  FIELD(std::vector<TerrainDetail>, details);
  FIELD(int, instanceCountPerChunk) = 1000;  // of the richest detail
  FIELD(int, chunksPerSide) = 10;
  FIELD(int, renderDistance) = 2;          // chunks to each side of the eye's
  FIELD(float, calculationThreshold) = 5;  // metres that the eye moves before chunks come and go
  FIELD(int, detailsPerFrame) = 50;        // that are placed in one go

 private:
  struct Heap {  // of one detail in one chunk
    std::vector<Placement> places;
    Asset<Model> combined;
    Routine growth;
  };
  using Cell = std::pair<int, int>;

  Asset<Landscape> map;
  int seed = 0;
  Vector3 lastCameraPosition;
  std::map<Cell, std::vector<Heap>> chunkMatrices;

  void Created() override {
    if (const Ground* ground = Object().Find<Ground>()) map = ground->map;
    chunksPerSide = std::max(chunksPerSide, 1);
    seed = Chance().Whole(INT_MIN, INT_MAX);
  }

  void FirstFrame() override {
    if (map && Display::IsOpen()) FollowEye();
  }

  float ChunkSide() const { return map->grid.size / float(chunksPerSide); }

  // The settings' share of what a chunk may hold, as far as one call can draw it.
  float InstanceMultiplier() const {
    constexpr int Most = 1020;
    const std::vector<float>& shares = GameSettings::Graphics().terrainDetailsPerGraphicsSettings;
    const auto level = size_t(GraphicsSettings::CurrentGraphicsSetting());
    const float share = level < shares.size() ? std::max(shares[level], 0.f) : 1;
    const int count = std::max(instanceCountPerChunk, 1);
    return share * float(count) > Most ? float(Most / count) : share;
  }

  Routine FollowEye() {
    Routine change = ChangeChunks();
    for (;;) {
      co_await EndOf(change);
      co_await NextFrame();
      const Camera* camera = Camera::Main();
      if (camera && Distance(camera->Object().Position(), lastCameraPosition) >= calculationThreshold)
        change = ChangeChunks();
    }
  }

  Routine ChangeChunks() {
    if (const Camera* camera = Camera::Main()) lastCameraPosition = camera->Object().Position();
    const auto chunkAt = [&](float way) {
      const float share = (way / map->grid.size + .5f) * float(chunksPerSide);
      return int(std::floor(std::clamp(share, -1e4f, 1e4f)));
    };
    const int x = chunkAt(lastCameraPosition.x), z = chunkAt(lastCameraPosition.z);
    const auto isWanted = [=, this](Cell one) {
      return std::abs(one.first - x) <= renderDistance && std::abs(one.second - z) <= renderDistance;
    };
    for (auto& [cell, heaps] : chunkMatrices)
      if (!isWanted(cell))
        for (Heap& heap : heaps) heap.growth.Stop();
    std::erase_if(chunkMatrices, [&](const auto& chunk) { return !isWanted(chunk.first); });
    for (int row = std::max(0, z - renderDistance); row <= std::min(z + renderDistance, chunksPerSide - 1);
         row++)
      for (int column = std::max(0, x - renderDistance);
           column <= std::min(x + renderDistance, chunksPerSide - 1); column++) {
        const Cell wanted(column, row);
        if (chunkMatrices.contains(wanted)) continue;
        chunkMatrices[wanted].resize(details.size());
        for (size_t i = 0; i < details.size(); i++) {
          Heap& heap = chunkMatrices[wanted][i];
          heap.growth = Fill(&heap, &details[i], wanted);
          co_await NextFrame();
        }
      }
  }

  // With numbers of its own, so that a chunk looks as it
  // did when one comes back, and nothing else is stirred.
  Routine Fill(Heap* heap, const TerrainDetail* detail, Cell cell) {
    constexpr int CombinedAbove = 60;
    Random random(uint64_t(unsigned(seed) + 4871u * unsigned(cell.first) + 7919u * unsigned(cell.second)));
    const int count = int(Round(float(detail->instanceCountPerChunk) * InstanceMultiplier()));
    for (int i = 0; i < count && detail->mesh; i++) {
      if (const std::optional<Placement> place = TryPlace(*detail, cell, random)) {
        heap->places.push_back(*place);
        if (int(heap->places.size()) % std::max(detailsPerFrame, 1) == 0) co_await NextFrame();
      }
    }
    if (detail->combineMeshWhenPossible && int(heap->places.size()) > CombinedAbove)
      heap->combined = Model::Combined(*detail->mesh, heap->places);
  }

  std::optional<Placement> TryPlace(const TerrainDetail& detail, Cell cell, Random& random) const {
    const float side = ChunkSide(), x = random.Real(0, side), z = random.Real(0, side);
    Vector3 place{x + side * float(cell.first) - map->grid.size / 2, 0,
                  z + side * float(cell.second) - map->grid.size / 2};
    const auto stays = [&](const TerrainDetail::TerrainLayer& layer) {
      return map->extraData.GetSplatMixAtPos(place, layer.layerIndex) >= detail.minMix &&
             random.Real() <= layer.percentageOfMaxInstances;
    };
    if (std::ranges::none_of(detail.terrainLayers, stays)) return {};
    place.y = map->HeightAt(place);
    const Vector3 normal = map->NormalAt(place);
    const Rotation turn = Along(OnPlane(Forward, normal), normal) * About(Up, float(random.Whole(0, 360)));
    const Vector3 lean{random.Real(-1, 1), random.Real(-1, 1), random.Real(-1, 1)};
    return Placement{{place, turn * Euler(Scale(detail.randomAnglesAdd, lean))},
                     detail.scale + (detail.maxScale - detail.scale) * random.Real()};
  }

  Box BoxOf(Cell cell) const {
    constexpr float Height = 30;
    const float side = ChunkSide();
    Vector3 middle{(float(cell.first) + .5f) * side - map->grid.size / 2, 0,
                   (float(cell.second) + .5f) * side - map->grid.size / 2};
    middle.y = map->HeightAt(middle);
    return Box::Around(middle, {side, Height, side});
  }

  void LateUpdate() override {
    const Camera* camera = Camera::Main();
    if (!camera || chunkMatrices.empty()) return;
    const Frustum frustum(camera->View());
    const Placement asItIs;
    for (const auto& [cell, heaps] : chunkMatrices) {
      if (!frustum.Meets(BoxOf(cell))) continue;
      for (size_t i = 0; i < heaps.size(); i++) {
        const auto draw = [&](const Asset<Model>& shape, std::span<const Placement> places) {
          Commands::DrawShapes(shape, places, details[i].material, 0, details[i].shadowCastingMode);
        };
        heaps[i].combined ? draw(heaps[i].combined, {&asItIs, 1}) : draw(details[i].mesh, heaps[i].places);
      }
    }
  }
};

COMPONENT(TerrainDetails);
