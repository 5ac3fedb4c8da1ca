#include "environment/grass.h"

#include "base/log.h"
#include "base/random.h"
#include "picture/camera.h"
#include "picture/commands.h"
#include "picture/display.h"
#include "picture/ground.h"

void Grass::Created() {
  if (const Ground* ground = Object().Find<Ground>()) map = ground->map;
  chunksWidth = std::clamp(chunksWidth, 1, 256);
  chunksHeight = std::clamp(chunksHeight, 1, 256);
  if (Display::IsOpen()) TellSize();
}

void Grass::TellSize() const {
  size_t tufts = 0;
  for (const GrassDetail& detail : terrainDetails)
    if (detail.enabled) tufts += size_t(ChunksAtOnce()) * size_t(std::max(detail.maxDetailsPerChunk, 1.f));
  Log::Info("TOTAL SIZE: ", tufts * sizeof(Placement));
}

Pose Grass::Eye() {
  const Camera* camera = Camera::Main();
  return camera ? camera->Object().World() : Pose();
}

Grass::Cell Grass::CellOf(Vector3 place) const {
  const auto cell = [&](float way, int chunks) {
    return int(
        std::fmin(std::fmax(Round((way / map->grid.size + .5f) * float(chunks)), 0), float(chunks - 1)));
  };
  return {cell(place.x, chunksWidth), cell(place.z, chunksHeight)};
}

// From a seed of the chunk's own, so that it looks the same whenever one comes back.
std::vector<Placement> Grass::Grow(Cell cell, const GrassDetail& detail, bool isFar) const {
  constexpr float FarShare = .2f;
  const float count = detail.maxDetailsPerChunk * (isFar ? FarShare : 1);
  const Vector3 factor = isFar ? detail.lodSizeMultiplier : Vector3{1, 1, 1};
  Random random(uint64_t(cell.x * chunksHeight + cell.y * int(std::max(count, 1.f))));
  const auto share = [&] { return float(random.Whole(0, 100)) / 100; };
  if (count < 1 && share() > count) return {};

  std::vector<Placement> tufts;
  for (int i = 0; float(i) < count; i++) {
    const float x = share(), z = share();
    const Vector3 size{share(), share(), share()};
    Vector3 place{((float(cell.x) + x) / float(chunksWidth) - .5f) * map->grid.size, 0,
                  ((float(cell.y) + z) / float(chunksHeight) - .5f) * map->grid.size};
    if (map->extraData.GetSplatMixAtPos(place, detail.textureToPaintOnto) < detail.minMixForDetail) continue;
    const Vector3 normal = map->NormalAt(place);
    place.y = map->HeightAt(place);
    const Rotation turn = Along(OnPlane(Forward, normal), normal) * About(Up, float(random.Whole(-180, 180)));
    tufts.push_back({{place + normal * detail.insetIntoTerrain, turn * Euler(detail.preRotation)},
                     Scale(factor, detail.minSize + Scale(size, detail.maxSize - detail.minSize))});
  }
  return tufts;
}

Grass::Chunk Grass::Grow(Cell cell) const {
  Chunk chunk;
  for (const GrassDetail& detail : terrainDetails)
    chunk.push_back(detail.enabled && detail.mesh ? Tufts{Grow(cell, detail, false), Grow(cell, detail, true)}
                                                  : Tufts());
  return chunk;
}

void Grass::LookAround(float reach) {
  if (std::exchange(aroundReach, reach) == reach) return;
  const float radius = reach / (map->grid.size / float(chunksWidth)) + 2;
  const auto farness = [](Cell step) { return step.x * step.x + step.y * step.y; };
  around.clear();
  for (int x = -int(radius); x <= int(radius); x++)
    for (int y = -int(radius); y <= int(radius); y++)
      if (float(farness({x, y})) <= radius * radius) around.push_back({x, y});
  std::ranges::stable_sort(around, {}, farness);
}

void Grass::Collect(Cell middle, size_t number, bool isFar, float reach) {
  constexpr size_t Most = 1021;
  const GrassDetail& detail = terrainDetails[number];
  const Pose camera = Eye();
  const Vector3 ahead = camera.rotation * Forward;
  const auto square = [](float value) { return value * value; };
  const float least = square(detail.minDistanceFromCamera),
              border = square(detail.lodDistanceCutoff * reach) + least;
  const float from = isFar ? border : least, to = isFar ? square(reach) + least : border;
  for (const Cell step : around) {
    const Chunk* chunk = Find({middle.x + step.x, middle.y + step.y});
    if (!chunk) continue;
    for (const Placement& tuft : isFar ? (*chunk)[number].few : (*chunk)[number].all) {
      const Vector3 way = tuft.pose.position - camera.position;
      const float away = square(way.x) + square(way.z);
      if (away <= from || away >= to || Dot(way, ahead) <= 0) continue;
      if (grasses.size() == Most) return;
      grasses.push_back(tuft);
    }
  }
}

void Grass::Draw(float reach) {
  float farthest = reach;
  for (const GrassDetail& detail : terrainDetails) farthest = std::max(farthest, detail.distanceOverride);
  LookAround(farthest);
  const Cell middle = CellOf(Eye().position);
  for (size_t i = 0; i < terrainDetails.size(); i++) {
    const GrassDetail& detail = terrainDetails[i];
    const float own = detail.distanceOverride >= 0 ? detail.distanceOverride : reach;
    grasses.clear();
    for (const bool isFar : {false, true}) Collect(middle, i, isFar, own);
    if (!grasses.empty())
      Commands::DrawShapes(detail.mesh, grasses, detail.material, 0, ShadowCastingMode::On);
  }
}
