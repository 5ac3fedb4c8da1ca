#include "picture/render/map_pass.h"

#include "base/clock.h"
#include "objects/game.h"
#include "picture/gl/context.h"
#include "picture/gl/program.h"
#include "picture/render/renderer.h"
#include "picture/render/running.h"
#include "picture/terrain/chunk_ground.h"
#include "picture/terrain/ground_figures.h"
#include "picture/terrain/square_ground.h"
#include "picture/visual.h"

MapPass::MapPass(const Ground& ground, GpuCache& gpuCache)
    : map(ground.map),
      basemap(ground.basemap),
      drawInstanced(ground.drawInstanced),
      gpuCache(gpuCache),
      horizon(*map),
      layers(gpuCache.LayerOf("sand"), gpuCache.LayerOf("strata")),
      painted(ground.TimesEnabled(), GroundFigures::current.OnlyLayer()) {
  PlaceThings(ground);
  if (drawInstanced)
    renderer = std::make_unique<SquareGround>(ground, gpuCache);
  else
    renderer = std::make_unique<ChunkGround>(*map, basemap.get(), gpuCache);
}

void MapPass::PlaceThings(const Ground& ground) {
  for (const MapThing& thing : map->things)
    if (const Asset<Model> model = ground.IsLoose(thing) ? nullptr : Assets::Find<Model>(thing.shape))
      things.push_back(
          {{gpuCache, model, MatrixOf(thing.place)}, gpuCache.UniformsOf({.paint = thing.paint}, *model)});
}

MapPass::CardLand::CardLand(const FarLand& land)
    : vertices(MakeBufferOf(land.vertices)),
      indices(MakeBufferOf(land.indices)),
      array(MakeVertexArray(vertices, sizeof(FarLand::Vertex),
                            {{3, GL_FLOAT, offsetof(FarLand::Vertex, place)},
                             {3, GL_FLOAT, offsetof(FarLand::Vertex, normal)},
                             {4, GL_FLOAT, offsetof(FarLand::Vertex, color)}},
                            indices)),
      indicesInSector(land.indices.size() / FarLand::Sectors) {
  for (size_t i = 0; i < land.indices.size(); i++)
    sectors[i / indicesInSector].Grow(land.vertices[land.indices[i]].place);
}

SunView MapPass::SeenWhole(vec3 towardsSun) const {
  constexpr float Radius = .634f, Depth = .85f;  // in sides of the map; its corners are mountains anyway
  constexpr float HighestThing = 60;
  const auto [low, high] = std::ranges::minmax(map->grid.heights);
  const float lowest = std::min(low, 0.f), highest = std::max(high, HighestThing);
  const float radius = map->grid.size * Radius;
  const float halfHeight = std::min(radius, std::abs(towardsSun.y) * radius + (highest - lowest) / 2);
  return {towardsSun, {0, (lowest + highest) / 2, 0}, {radius, halfHeight, map->grid.size * Depth}};
}

std::vector<Ball> MapPass::TakeChanges() {
  const int changes = Visual::StillOnesChanged();
  if (std::exchange(changesOfStillOnes, changes) == changes) return {};
  const std::vector<PlacedShape> before = std::exchange(stillOnes, {});
  for (const Visual* visual : Running<Visual>::All())
    if (visual->LeavesShadowToMap() && visual->castsShadow && visual->shape)
      stillOnes.emplace_back(gpuCache, visual->shape, MatrixOf(visual->Object()));
  std::vector<Ball> changed;
  const auto addMissing = [&](const std::vector<PlacedShape>& from, const std::vector<PlacedShape>& in) {
    for (const PlacedShape& one : from)
      if (std::ranges::none_of(in, [&](const PlacedShape& other) { return other.pose == one.pose; }))
        changed.push_back(one.ball);
  };
  addMissing(before, stillOnes);
  addMissing(stillOnes, before);
  return changed;
}

void MapPass::DrawCasters(const SunView& sun, bool isNear) const {
  constexpr float LeastFineThing = 2;
  renderer->DrawCasters(sun);
  casters.Clear();
  for (const PlacedShape& thing : things)
    if (sun.Covers(thing.ball))
      casters.AddCopy({thing.shape->Triangles(thing.ball.radius < LeastFineThing ? FarDetail : MiddleDetail)},
                      thing.pose, 0);
  const Detail detail = Quality::current.level == QualityLevel::Low ? FarDetail : MiddleDetail;
  if (isNear)
    for (const PlacedShape& one : stillOnes)
      if (sun.Covers(one.ball)) casters.AddCopy({one.shape->Triangles(detail)}, one.pose, 0);
  casters.Finish();
  casters.DrawSolids();
}

// One a frame while somebody plays, and more for a moment after a leap. But a
// picture by itself must be whole, and so must what is seen first after the garage.
int MapPass::NewTilesFor(const View& view) {
  constexpr int Usual = 1, Hurried = 12, HurriedFrames = 60;
  constexpr float Leap = 12;
  const std::int64_t before = std::exchange(lastFrame, view.isOnScreen ? Clock::FrameNumber() : -1);
  const bool isWatched = GlContext::Window() || Game::Options().drawsEveryFrame;
  const bool leaps = distance(std::exchange(lastEye, view.eye), view.eye) > Leap;
  const bool isBack = lastFrame > before + 1;
  if (lastFrame < 0 || Renderer::isCovered || !isWatched) return GroundRenderer::AllTiles;
  if (leaps || isBack) hurriedFrames = HurriedFrames;
  if (isBack) return GroundRenderer::AllSeenTiles;
  return hurriedFrames > 0 ? hurriedFrames--, Hurried : Usual;
}

void MapPass::PrepareGround(const View& view) {
  const std::pair wanted(Ground::Current()->TimesEnabled(), GroundFigures::current.OnlyLayer());
  if (std::exchange(painted, wanted) != wanted) renderer->Refresh();
  renderer->Prepare(view, NewTilesFor(view));
}

const Horizon& MapPass::HorizonOf(const View& view) {
  horizon.LookFrom(view.viewpoint, renderer->SagIn(view));
  return horizon;
}

void MapPass::DrawFarLand(const View& view) {
  static ProgramFamily programs("far_land", "far_land", {"LOW"});
  const bool isFine = !view.IsLow();
  if (!farLand[isFine]) farLand[isFine].emplace(map->Surrounding(isFine));
  const CardLand& land = *farLand[isFine];
  glUseProgram(programs[view.VariantFor({})]);
  glUniform2fv(0, 1, &layers.x);
  glBindVertexArray(land.array);
  // Neighbours go in one call.
  size_t first = 0;
  const auto drawUpTo = [&](size_t sector) {
    DrawTriangles(first * land.indicesInSector, (sector - first) * land.indicesInSector);
    first = sector + 1;
  };
  for (size_t sector = 0; sector < land.sectors.size(); sector++)
    if (!view.warmsUp && !view.frustum.Meets(land.sectors[sector])) drawUpTo(sector);
  drawUpTo(land.sectors.size());
}
