#include "picture/terrain/chunk_ground.h"

#include <set>

#include "base/content.h"
#include "picture/gl/program.h"
#include "picture/gl/software_heap.h"
#include "picture/gl/textures.h"
#include "picture/maps/horizon.h"
#include "picture/render/gpu_cache.h"
#include "picture/render/poses.h"
#include "picture/render/units.h"

namespace {
enum GroundVariant : unsigned { Rock = FirstOwnVariant, Pad = Rock * 2, Extra = Rock * 4, Near = Rock * 8 };
enum Location { LayersAt = 0, MapSizeAt = 1 };

constexpr float RingWidth = 120;
constexpr float GritReach = 23;       // where ground.frag has faded it out
constexpr float AllowedError = 1.4f;  // in the measure of View::DetailAt

ProgramFamily& Programs() {
  static ProgramFamily programs("ground", "ground",
                                {"LOW", "LAMPS", "ROCK", "PAD", "EXTRA", "LARGE_TRIANGLES"});
  return programs;
}

// Most ground is plain sand, and what a chunk doesn't hold its shader needn't work out.
unsigned VariantOf(const GroundChunk& chunk, const GroundPicture& picture, float mapSize) {
  constexpr int LeastRock = 30, LeastPad = 90, LeastGlow = 4, LeastGloss = 50;  // that ground.frag would show
  const auto pixelOf = [&](Vector2 place) {
    return ivec2((AsVec(place) / mapSize + .5f) * float(picture.size));
  };
  const ivec2 from = max(pixelOf(chunk.from) - 1, 0), to = min(pixelOf(chunk.to) + 1, picture.size - 1);
  unsigned variant = 0;
  for (int y = from.y; y <= to.y; y++)
    for (int x = from.x; x <= to.x; x++) {
      const size_t at = (size_t(y) * picture.size + x) * 4;
      if (picture.shape[at + 3] > LeastRock) variant |= Rock;
      if (picture.color[at + 3] > LeastPad) variant |= Pad;
      if (picture.extra[at] > LeastGlow || picture.extra[at + 1] > LeastGloss) variant |= Extra;
    }
  return variant;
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

std::unique_ptr<GroundRenderer> MakeGroundRenderer(const Landscape& map, const GpuCache& gpuCache) {
  return std::make_unique<ChunkGround>(map, gpuCache);
}

ChunkGround::ChunkGround(const Landscape& map, const GpuCache& gpuCache)
    : mapSize(map.grid.size),
      layers(gpuCache.LayerOf("sand"), gpuCache.LayerOf("cliff"), gpuCache.LayerOf("concrete")) {
  const GroundMesh mesh = MakeGroundMesh(map);
  chunksAcross = mesh.chunksAcross;
  LoadPictures(map, mesh, gpuCache.textureHalvings);
  Content::All().ReleasePages();
  LoadTriangles(mesh);  // into the memory that making the pictures has left
}

void ChunkGround::LoadPictures(const Landscape& map, const GroundMesh& mesh, int textureHalvings) {
  // Once less than the rest: these pictures also hold the form of the hills.
  const Sampling sampling{.hasSmallerCopies = true, .halvings = textureHalvings - 1};
  SoftwareHeap::ExpectBlock(map.PictureBytes());
  const GroundPicture picture = map.Picture();
  const auto upload = [&](const std::vector<std::uint8_t>& pixels) {
    return MakeTexture(picture.size, picture.size, pixels.data(), sampling);
  };
  for (const GroundChunk& chunk : mesh.chunks)
    chunks.push_back({chunk,
                      {{chunk.from.x, chunk.lowest, chunk.from.y}, {chunk.to.x, chunk.highest, chunk.to.y}},
                      VariantOf(chunk, picture, mapSize)});
  shapePicture = upload(picture.shape);
  colorPicture = upload(picture.color);
  if (std::ranges::any_of(chunks, [](const Chunk& chunk) { return chunk.variant & Extra; }))
    extraPicture = upload(picture.extra);
}

void ChunkGround::LoadTriangles(const GroundMesh& mesh) {
  vertices = MakeBuffer(nullptr, mesh.vertexCount * sizeof(Vector3));
  indices = MakeBuffer(nullptr, mesh.indexCount * sizeof(std::uint16_t));
  auto* vertexRoom = static_cast<Vector3*>(glMapNamedBuffer(vertices, GL_WRITE_ONLY));
  auto* indexRoom = static_cast<std::uint16_t*>(glMapNamedBuffer(indices, GL_WRITE_ONLY));
  if (!vertexRoom || !indexRoom) throw std::bad_alloc();
  mesh.write(vertexRoom, indexRoom);
  for (const GLuint buffer : {GLuint(vertices), GLuint(indices)}) glUnmapNamedBuffer(buffer);
  array = MakeVertexArray(vertices, sizeof(Vector3), {{3, GL_FLOAT, 0}}, indices);
}

void ChunkGround::DrawCasters(const SunView& sun) const {
  constexpr int Level = 1;
  constexpr float Sunk = GroundErrors[Level];  // or it would shade its own other levels
  HandPose(glm::translate(mat4(1), {0, -Sunk, 0}));
  glBindVertexArray(array);
  for (const Chunk& chunk : chunks) {
    const GroundChunk::Range& range = chunk.ground.levels[Level];
    if (sun.Covers(chunk.box)) DrawShortTriangles(range.first, range.count, chunk.ground.firstVertex);
  }
}

void ChunkGround::BindPictures(const View& view) const {
  for (const auto& [unit, picture] : {std::pair<GLuint, GLuint>{GroundShapeUnit, shapePicture},
                                      {GroundColorUnit, colorPicture},
                                      {GroundExtraUnit, extraPicture}}) {
    if (picture) {
      MixSmallerCopies(picture, !view.IsLow());
      SampleSlants(picture, view.quality.slantSamples);
    }
    glBindTextureUnit(unit, picture);
  }
}

void ChunkGround::WarmUp(const View& view) const {
  std::set<unsigned> kinds;
  for (const Chunk& chunk : chunks) kinds.insert(chunk.variant);
  for (const unsigned kind : kinds)
    for (const unsigned extra : {0u, unsigned(Near), unsigned(Near) | LampsVariant}) {
      glUseProgram(Programs()[kind | view.VariantFor({}) | extra]);
      DrawCorners(0);
    }
}

float ChunkGround::SagIn(const View& view) const {
  return ErrorsAddUpTo * AllowedError / view.DetailAt(1);
}

void ChunkGround::ChooseChunks(const View& view) {
  seen.clear();
  for (Chunk& chunk : chunks) {
    chunk.away = distance(view.eye, clamp(view.eye, AsVec(chunk.box.low), AsVec(chunk.box.high)));
    chunk.level = LevelFor(view.DetailAt(chunk.away));
    if (view.frustum.Meets(chunk.box) && !IsBehindHills(chunk.ground, view)) seen.push_back(&chunk);
  }
  // Front to back, so that what lies behind a hill is not worked out; but in rings, for fewer changes of
  // program.
  std::ranges::sort(seen, {}, [](const Chunk* chunk) {
    return std::tuple(int(chunk->away / RingWidth), chunk->variant, chunk->away);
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
  BindPictures(view);
  glBindVertexArray(array);
  if (depth == SceneDepth::Foreground) {
    ChooseChunks(view);
    if (view.warmsUp) WarmUp(view);
  }
  for (const Chunk* chunk : seen) {
    if (DepthAt(chunk->away) != depth) continue;
    const LampChoice lamps = view.lamps.ShiningOn(BallAround(chunk->box));
    const bool isNear = lamps.count > 0 || chunk->away < GritReach;
    glUseProgram(Programs()[chunk->variant | view.VariantFor(lamps) | (isNear ? Near : 0u)]);
    glUniform3fv(LayersAt, 1, &layers.x);
    glUniform1f(MapSizeAt, mapSize);
    view.lamps.Hand(lamps);
    const GroundChunk::Range& range = chunk->ground.levels[chunk->level];
    DrawShortTriangles(range.first, NeedsSkirt(*chunk, view.eye) ? range.withSkirt : range.count,
                       chunk->ground.firstVertex);
  }
}
