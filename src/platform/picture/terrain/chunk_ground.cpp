#include "picture/terrain/chunk_ground.h"

#include <set>

#include "base/content.h"
#include "base/log.h"
#include "base/parallel.h"
#include "picture/gl/context.h"
#include "picture/gl/software_heap.h"
#include "picture/gl/textures.h"
#include "picture/maps/horizon.h"
#include "picture/recipes/own_types.h"
#include "picture/render/gpu_cache.h"
#include "picture/render/poses.h"
#include "picture/render/units.h"

namespace {
constexpr int IndirectionSize = 512, TilesAcrossFromAbove = 8;
const TileFormat& Tiles() {
  static constexpr TileFormat Software{128, 352, false}, Card{256, 352, true};
  return GlContext::IsSoftware() ? Software : Card;
}

constexpr int MostFewSlices = 649;  // with more, tiles may be smaller

constexpr float RingWidth = 120;
constexpr float AllowedError = 1.4f;  // in the measure of View::DetailAt

// For whoever gets a report that the ground is missing on some card.
void TellWhatCardCan() {
  const auto can = [](const char* extension) { return TrueOrFalse(epoxy_has_gl_extension(extension)); };
  GLint slices = 0;
  glGetIntegerv(GL_MAX_ARRAY_TEXTURE_LAYERS, &slices);
  Log::Info("MAX SLICES: ", slices);
  Log::Info("TEX SUPPORT? ", can("GL_ARB_texture_rg"), " ", can("GL_EXT_texture_array"), " ",
            can("GL_ARB_copy_image"), " ", can("GL_ARB_compute_shader"));
}

int LevelFor(float detail) {
  int level = 0;
  while (level + 1 < GroundLevels && GroundErrors[level + 1] * detail < AllowedError) level++;
  return level;
}

bool IsBehindHills(const GroundChunk& chunk, const View& view) {
  const vec2 middle = (AsVec(chunk.from) + AsVec(chunk.to)) / 2.f;
  return view.horizon &&
         view.horizon->Hides({middle.x, chunk.highest, middle.y}, distance(middle, AsVec(chunk.to)));
}
}  // namespace

ChunkGround::ChunkGround(const Landscape& map, const Texture* basemap, const GpuCache& gpuCache)
    : mapSize(map.grid.size),
      tree(vec2(-mapSize / 2), mapSize, Tiles().slices),
      indirectionTexture(MakeValueTexture(IndirectionSize, IndirectionSize, GL_RGBA32F)) {
  TellWhatCardCan();
  const GroundMesh mesh = MakeGroundMesh(map);
  chunksAcross = mesh.chunksAcross;
  const GroundKinds kinds = LoadPictures(map, basemap, mesh, gpuCache);
  Content::All().ReleasePages();
  LoadTriangles(mesh, kinds);  // into the memory that making the pictures has left
}

GroundKinds ChunkGround::LoadPictures(const Landscape& map, const Texture* basemap, const GroundMesh& mesh,
                                      const GpuCache& gpuCache) {
  SoftwareHeap::ExpectBlock(map.PictureBytes());
  const GroundPicture picture = map.Picture(basemap);
  GroundKinds kinds(picture, mapSize);
  for (const GroundChunk& chunk : mesh.chunks)
    chunks.push_back({chunk,
                      {{chunk.from.x, chunk.lowest, chunk.from.y}, {chunk.to.x, chunk.highest, chunk.to.y}},
                      kinds.VariantIn(AsVec(chunk.from), AsVec(chunk.to))});
  tiles.emplace(map, picture, gpuCache, Tiles());
  shading.emplace(map, gpuCache, *tiles);
  return kinds;
}

void ChunkGround::PutPlainFirst(const GroundKinds& kinds, const Vector3* vertexRoom,
                                std::uint16_t* indexRoom) {
  using Triangle = std::array<std::uint16_t, 3>;
  InParallel(int(chunks.size()), [&](int number) {
    Chunk& chunk = chunks[number];
    const auto isPlain = [&](const Triangle& triangle) {
      Box box;
      for (const std::uint16_t corner : triangle) box.Grow(vertexRoom[chunk.ground.firstVertex + corner]);
      return !kinds.VariantIn({box.low.x, box.low.z}, {box.high.x, box.high.z});
    };
    for (int level = 0; level < GroundLevels; level++) {
      const GroundChunk::Range& range = chunk.ground.levels[level];
      const std::span triangles(reinterpret_cast<Triangle*>(indexRoom + range.first), range.count / 3);
      const auto others = std::ranges::stable_partition(triangles, isPlain);
      chunk.plain[level] = range.count - std::uint32_t(others.size()) * 3;
    }
  });
}

void ChunkGround::LoadTriangles(const GroundMesh& mesh, const GroundKinds& kinds) {
  vertices = MakeBuffer(nullptr, mesh.vertexCount * sizeof(Vector3));
  indices = MakeBuffer(nullptr, mesh.indexCount * sizeof(std::uint16_t));
  auto* vertexRoom = static_cast<Vector3*>(glMapNamedBuffer(vertices, GL_READ_WRITE));
  auto* indexRoom = static_cast<std::uint16_t*>(glMapNamedBuffer(indices, GL_READ_WRITE));
  if (!vertexRoom || !indexRoom) throw std::bad_alloc();
  mesh.write(vertexRoom, indexRoom);
  PutPlainFirst(kinds, vertexRoom, indexRoom);
  for (const GLuint buffer : {GLuint(vertices), GLuint(indices)}) glUnmapNamedBuffer(buffer);
  array = MakeVertexArray(vertices, sizeof(Vector3), {{3, GL_FLOAT, 0}}, indices);
}

void ChunkGround::DrawCasters(const SunView& sun) const {
  constexpr int Level = 1;
  constexpr float Sunk = GroundErrors[Level];  // or it would shade its own other levels
  HandPose(glm::translate(mat4(1), {0, -Sunk, 0}));
  glBindVertexArray(array);
  std::vector<ShortStretch> stretches;
  for (const Chunk& chunk : chunks) {
    const GroundChunk::Range& range = chunk.ground.levels[Level];
    if (sun.Covers(chunk.box)) stretches.push_back({range.first, range.count, chunk.ground.firstVertex});
  }
  DrawShortTriangles(stretches);
}

void ChunkGround::Aim(const View& view) {
  const vec3 ahead = AsVec(view.viewpoint.pose.rotation * Forward);
  const vec2 along(ahead.x, ahead.z);
  tree.cameraPos = {view.eye.x, view.eye.z};
  tree.cameraForward = length(along) > 0 ? normalize(along) : vec2(0);
  const Quality& quality = view.quality;
  tree.tileSizes = {Tiles().slices > MostFewSlices ? quality.vtSizeVsDistance : quality.vtSizeVsDistance256};
  tree.tileSizes.coarseness = 1 / clamp(quality.renderScale, .8f, 1.f);  // finer ones would flicker
  if (view.viewpoint.flatSize > 0) tree.tileSizes.even = mapSize / TilesAcrossFromAbove;
}

// Closer than by the direction alone: that would be twice as many tiles.
std::function<bool(const QuadTreeTerrain::Quad&)> ChunkGround::SightOf(const View& view) const {
  std::vector<Box> shown;
  for (const Chunk& chunk : chunks)
    if (view.frustum.Meets(chunk.box) && !IsBehindHills(chunk.ground, view)) shown.push_back(chunk.box);
  return [shown, &view](const QuadTreeTerrain::Quad& quad) {
    const vec2 low = quad.pos - quad.size / 2, high = quad.pos + quad.size / 2;
    return std::ranges::any_of(shown, [&](const Box& box) {
      const Vector3 from{std::max(box.low.x, low.x), box.low.y, std::max(box.low.z, low.y)},
          to{std::min(box.high.x, high.x), box.high.y, std::min(box.high.z, high.y)};
      return from.x < to.x && from.z < to.z && view.frustum.Meets(Box{from, to});
    });
  };
}

// Shows a tile all over its square, whatever lay there.
void ChunkGround::FillQuadFromPrevious(const QuadTreeTerrain::Quad& quad) const {
  const vec2 corner = tree.posNormalizedCorner(quad);
  const float size = tree.sizeNormalized(quad);
  const ivec2 from = round(corner * float(IndirectionSize));
  const int texels = int(round(size * IndirectionSize));
  const vec4 entry(quad.textureArrayIndex, corner, size);
  glClearTexSubImage(indirectionTexture, 0, from.x, from.y, 0, texels, texels, 1, GL_RGBA, GL_FLOAT,
                     &entry.x);
}

// What lies on a tile lies on the larger one around it, too.
std::span<const int> ChunkGround::UpdateDecals(const QuadTreeTerrain::Quad& quad) {
  if (!quad.parentQuad) return tiles->Decals().All();
  if (const auto known = decalIndices.find(&quad); known != decalIndices.end()) return known->second;
  const std::span<const int> around = UpdateDecals(*quad.parentQuad);
  return decalIndices[&quad] =
             tiles->Decals().Within(tree.posNormalizedCorner(quad), tree.sizeNormalized(quad), around);
}

void ChunkGround::RenderQuad(const QuadTreeTerrain::Quad& quad) {
  tiles->RenderQuad(quad.textureArrayIndex, tree.posNormalizedCorner(quad), tree.sizeNormalized(quad),
                    UpdateDecals(quad));
  FillQuadFromPrevious(quad);
}

void ChunkGround::Refresh() {
  decalIndices.clear();
  tiles->Refresh();
}

bool ChunkGround::DrawNewTile() {
  const QuadTreeTerrain::Quad* quad = tree.TakeQuadToUpdate();
  if (!quad) return false;
  RenderQuad(*quad);
  return true;
}

void ChunkGround::TellTiles() const {
  GroundFigures& figures = GroundFigures::current;
  figures.tiles.clear();
  if (!figures.instantiate) return;
  for (const QuadTreeTerrain::Quad* quad : tree.AllQuads())
    if (quad->used && quad->parentQuad)
      figures.tiles.push_back({Own(quad->pos), quad->size, int(quad - quad->parentQuad->children->data()),
                               Text(quad->textureArrayIndex, "_", TrueOrFalse(quad->rendered),
                                    "_P: ", quad->parentQuad->textureArrayIndex)});
}

void ChunkGround::Prepare(const View& view, int mostTiles) {
  treeJob.Finish();
  TellTiles();
  tiles->BeginDrawing();
  if (!std::exchange(isRootDrawn, true)) RenderQuad(tree.Root());
  if (mostTiles > 1) {  // the job has looked from elsewhere
    Aim(view);
    tree.isSeen = SightOf(view);
    tree.UpdateTree();
  }
  for (const QuadTreeTerrain::Quad* quad : tree.TakeQuadsToFillFromPrevious()) FillQuadFromPrevious(*quad);
  constexpr int Unhurried = 4;  // for what lies behind the eye
  const auto isUrgent = [&] { return mostTiles == AllTiles || tree.IsNextAhead(); };
  for (int drawn = 0; drawn < mostTiles && (drawn < Unhurried || isUrgent()) && DrawNewTile(); drawn++)
    tree.UpdateTree();
  tree.isSeen = nullptr;
  Aim(view);
  treeJob.Start([this] { tree.UpdateTree(); });
}

void ChunkGround::WarmUp(const View& view) const {
  std::set<unsigned> kinds{0};  // part of any chunk may be plain
  for (const Chunk& chunk : chunks) kinds.insert(chunk.variant);
  for (const unsigned kind : kinds) shading->WarmUp(view, kind);
}

float ChunkGround::SagIn(const View& view) const {
  return ErrorsAddUpTo * AllowedError / view.DetailAt(1);
}

void ChunkGround::AddParts(const View& view, const Chunk& chunk) {
  const LampChoice lamps = view.lamps.ShiningOn(chunk.box);
  const GroundChunk::Range& range = chunk.ground.levels[chunk.level];
  const std::uint32_t plain = chunk.plain[chunk.level],
                      count = NeedsSkirt(chunk, view.eye) ? range.withSkirt : range.count;
  const auto add = [&](unsigned variant, std::uint32_t from, std::uint32_t to) {
    if (from < to)
      seen.push_back({DepthAt(chunk.away),
                      int(chunk.away / RingWidth),
                      shading->VariantAt(view, variant, chunk.away, lamps),
                      lamps,
                      chunk.away,
                      {range.first + from, to - from, chunk.ground.firstVertex}});
  };
  add(0, 0, plain);
  add(chunk.variant, plain, count);
}

void ChunkGround::ChooseParts(const View& view) {
  seen.clear();
  for (Chunk& chunk : chunks) {
    chunk.away = distance(view.eye, clamp(view.eye, AsVec(chunk.box.low), AsVec(chunk.box.high)));
    chunk.level = LevelFor(view.DetailAt(chunk.away));
  }
  for (const Chunk& chunk : chunks)
    if (view.frustum.Meets(chunk.box) && !IsBehindHills(chunk.ground, view)) AddParts(view, chunk);
  // Front to back, so that what lies behind a hill is not worked out; but in rings, for few calls.
  std::ranges::sort(seen, {}, [](const Part& part) {
    return std::tuple(part.depth, part.ring, part.wholeVariant, part.lamps.numbers, part.away);
  });
}

// One can look into a gap only from the side on which the eye is.
bool ChunkGround::NeedsSkirt(const Chunk& chunk, vec3 eye) const {
  const int number = int(&chunk - chunks.data());
  const ivec2 at(number % chunksAcross, number / chunksAcross);
  const auto differs = [&](ivec2 other) {
    return other != clamp(other, 0, chunksAcross - 1) ||
           chunks[other.y * chunksAcross + other.x].level != chunk.level;
  };
  const Vector2 from = chunk.ground.from, to = chunk.ground.to;
  return differs(at + ivec2((eye.x > to.x) - (eye.x < from.x), 0)) ||
         differs(at + ivec2(0, (eye.z > to.y) - (eye.z < from.y)));
}

void ChunkGround::Draw(const View& view, SceneDepth depth) {
  tiles->Bind(view);
  glBindTextureUnit(GroundEntriesUnit, indirectionTexture);
  glBindVertexArray(array);
  if (depth == SceneDepth::Foreground) {
    ChooseParts(view);
    if (view.warmsUp) WarmUp(view);
  }
  std::vector<ShortStretch> together;
  for (auto first = seen.begin(); first != seen.end();) {
    const auto end =
        std::find_if(first, seen.end(), [&](const Part& part) { return !part.SharesCallWith(*first); });
    if (first->depth == depth) {
      together.clear();
      for (const Part& part : std::span(first, end)) together.push_back(part.triangles);
      shading->Use(view, first->wholeVariant, first->lamps);
      DrawShortTriangles(together);
    }
    first = end;
  }
}
