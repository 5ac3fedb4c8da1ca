#include "picture/terrain/ground_tiles.h"

#include "picture/gl/program.h"
#include "picture/gl/textures.h"
#include "picture/recipes/own_types.h"
#include "picture/render/gpu_cache.h"
#include "picture/render/units.h"

namespace {
enum TileLocation {
  TilePosScaleAt = 0,
  TileMapSizeAt = 1,
  TileBlurAt = 2,
  TileViewDistanceAt = 3,
  TileLayerCountAt = 4,
  TileLayersAt = 5
};
enum SourceUnits { ColorsUnit = FirstMaterialUnit, ControlUnit, ControlPCTUnit };

ProgramFamily& TilePrograms() {
  static ProgramFamily programs("screen", "tile", {"EXTRA", "MIXED"});
  return programs;
}

// Where tiles have no smaller copies, what they are made of must be soft instead, or the ground flickers.
float BlurFor(const TileFormat& format, float metres) {
  constexpr float Rate = .8f, SharpUpTo = 2.8f, Most = 2;
  return format.hasSmallerCopies ? 0 : clamp(Rate * std::log2(metres / SharpUpTo), 0.f, Most);
}
}  // namespace

GroundTiles::GroundTiles(const Landscape& map, const GroundPicture& picture, const GpuCache& gpuCache,
                         const TileFormat& format)
    : format(format),
      map(map),
      layers{vec4(gpuCache.LayerOf("sand"), .21f, 1, float(GroundCover::Open)),
             vec4(gpuCache.LayerOf("cliff"), .1f, 0, float(GroundCover::Cliff)),
             vec4(gpuCache.LayerOf("sand"), .21f, 1, float(GroundCover::Road)),
             vec4(gpuCache.LayerOf("concrete"), .125f, .35f, float(GroundCover::Pad)),
             vec4(gpuCache.LayerOf("sand"), .21f, 1, float(GroundCover::Flooded))},
      textureArrayOfDiffuseRT(MakeBlankLayers(format.pixels, format.slices, format.hasSmallerCopies)),
      textureArrayOfNormalRT(MakeBlankLayers(format.pixels, format.slices, format.hasSmallerCopies)),
      decals(map, gpuCache) {
  // Once less than the rest: these pictures also hold the form of the hills.
  const Sampling sampling{.hasSmallerCopies = true, .halvings = gpuCache.textureHalvings - 1};
  const auto upload = [&](const std::vector<std::uint8_t>& pixels) {
    return MakeTexture(picture.size, picture.size, pixels.data(), sampling);
  };
  shapePicture = upload(picture.shape);
  colorPicture = upload(picture.color);
  if (std::ranges::any_of(picture.extra, [](std::uint8_t value) { return value > 0; }))
    extraPicture = upload(picture.extra);
  const SplatView splats = map.Splats();
  tavikSplat = MakeTexture(splats.size, splats.size, splats.tavikSplat.data());
  tavikPCTSplat = MakeTexture(splats.size, splats.size, splats.tavikPCTSplat.data());
}

vec2 GroundTiles::InnerShare() const {
  return vec2(float(format.pixels - 1), .5f) / float(format.pixels);
}

void GroundTiles::BeginDrawing() const {
  for (const GLenum state : {GL_BLEND, GL_DEPTH_TEST, GL_CULL_FACE, GL_SCISSOR_TEST}) glDisable(state);
  glBlendFunc(GL_ONE, GL_ZERO);  // that of effects allows but one target, even while blending is off
  for (const auto& [unit, picture] : {std::pair<GLuint, GLuint>{GroundShapeUnit, shapePicture},
                                      {ColorsUnit, colorPicture},
                                      {ControlUnit, tavikSplat},
                                      {ControlPCTUnit, tavikPCTSplat},
                                      {GroundExtraUnit, extraPicture}})
    glBindTextureUnit(unit, picture);
}

void GroundTiles::Draw(int slice, vec2 corner, float size) const {
  const GLuint targets[] = {textureArrayOfDiffuseRT, textureArrayOfNormalRT};
  AimAtLayer(frame, targets, slice);
  DrawInto(frame, format.pixels, format.pixels);
  Blend(corner, size);
  decals.Draw(corner, size, format.pixels);
  if (format.hasSmallerCopies)
    for (const GLuint picture : targets) MakeSmallerCopies(picture, slice);
}

void GroundTiles::Blend(vec2 corner, float size) const {
  const float metres = size * map.grid.size;
  std::vector<vec4> present;
  for (const GroundCover cover : map.extraData.CoversIn(Own(corner), size))
    if (cover != GroundCover::Cliff) present.push_back(layers[size_t(cover)]);
  glUseProgram(TilePrograms()[(extraPicture ? 1u : 0u) | (present.size() > 1 ? 2u : 0u)]);
  glUniform1f(TileMapSizeAt, map.grid.size);
  glUniform4f(TilePosScaleAt, corner.x, corner.y, size, float(format.pixels));
  glUniform1f(TileBlurAt, BlurFor(format, metres));
  glUniform1f(TileViewDistanceAt, metres);  // about where tiles of this size are seen
  glUniform1i(TileLayerCountAt, GLint(present.size()));
  if (!present.empty()) glUniform4fv(TileLayersAt, GLsizei(present.size()), &present[0].x);
  DrawOverAll();
}

void GroundTiles::Bind(const View& view) const {
  if (extraPicture) MixSmallerCopies(extraPicture, !view.IsLow());
  if (format.hasSmallerCopies)
    for (const GLuint picture : {GLuint(textureArrayOfDiffuseRT), GLuint(textureArrayOfNormalRT)})
      SampleSlants(picture, view.quality.slantSamples);
  for (const auto& [unit, picture] : {std::pair<GLuint, GLuint>{GroundExtraUnit, extraPicture},
                                      {GroundPaintUnit, textureArrayOfDiffuseRT},
                                      {GroundFormUnit, textureArrayOfNormalRT}})
    glBindTextureUnit(unit, picture);
}
