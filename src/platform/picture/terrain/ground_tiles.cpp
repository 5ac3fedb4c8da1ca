/*
 * Blends the ground's layers into tiles, each a slice in two texture arrays, one for colour and
 * one for form, and binds these for drawing the ground. The constructor uploads the source
 * pictures and reads layers and decals. BeginDrawing then binds the sources and must come before
 * any run of RenderQuad, which paints a slice and notes its place. Refresh reads the looks again
 * and repaints the noted places. Bind comes after the painting.
 */
#include "picture/terrain/ground_tiles.h"

#include "base/log.h"
#include "picture/gl/context.h"
#include "picture/gl/program.h"
#include "picture/gl/textures.h"
#include "picture/recipes/own_types.h"
#include "picture/render/gpu_cache.h"
#include "picture/render/units.h"
#include "picture/terrain/ground_figures.h"
#include "picture/terrain/terrain_shader_optimizer.h"

namespace {
enum TileLocation {
  TilePosScaleAt = 0,
  TileMapSizeAt = 1,
  TileBlurAt = 2,
  TileViewDistanceAt = 3,
  TileLayerCountAt = 4,
  TileIndexMultiplyAt = 5,

  // From 6 to 26 there are 20 locations, so each list has room for five covers; with more, the
  // last list would run into TileNoiseTexAt.
  TileLayersAt = 6,  // four lists, of as many as there are covers
  TileNoiseTexAt = 26,
  TileNoiseTerrAt = 27,
  TileTexIndexAt = 28
};
enum TileVariant : unsigned { ExtraTile = 1, MixedTile = 2, IndicesTile = 4, OneLayerTile = 8 };
enum SourceUnits { ColorsUnit = FirstMaterialUnit, ControlUnit, ControlPCTUnit };

ProgramFamily& TilePrograms() {
  // Named in the order of the TileVariant bits.
  static ProgramFamily programs("screen", "tile", {"EXTRA", "MIXED", "INDICES", "ONE_LAYER"});
  return programs;
}

// Where tiles have no smaller copies, what they are made of must be soft instead, or the ground flickers.
float BlurFor(const TileFormat& format, float metres) {
  // Up to 2.8 metres nothing is blurred. Each doubling adds .8, so 11.2 metres give 1.6, and from
  // about 16 metres on it stays at 2.
  constexpr float Rate = .8f, SharpUpTo = 2.8f, Most = 2;
  return format.hasSmallerCopies ? 0 : clamp(Rate * std::log2(metres / SharpUpTo), 0.f, Most);
}
}  // namespace

// Map and cache are kept by reference and must outlive the tiles.
GroundTiles::GroundTiles(const Landscape& map, const GroundPicture& picture, const GpuCache& gpuCache,
                         const TileFormat& format)
    : format(format),
      map(map),
      gpuCache(gpuCache),
      textureArrayOfDiffuseRT(MakeBlankLayers(format.pixels, format.slices, format.hasSmallerCopies)),
      textureArrayOfNormalRT(MakeBlankLayers(format.pixels, format.slices, format.hasSmallerCopies)),
      currentTileDiffuse(MakeBlankLayers(format.pixels, 1)),
      currentTileNormal(MakeBlankLayers(format.pixels, 1)),
      places(format.slices) {
  // Once less than the rest: these pictures also hold the form of the hills. Those of large maps are finer
  // than their heights, which in software is a waste of 30 MB.
  constexpr int UsualSize = 1024;
  const int least = GlContext::IsSoftware() && picture.size > UsualSize ? 1 : 0;
  const Sampling sampling{.hasSmallerCopies = true,
                          .halvings = std::max(gpuCache.textureHalvings - 1, least)};
  const auto upload = [&](const std::vector<std::uint8_t>& pixels) {
    return MakeTexture(picture.size, picture.size, pixels.data(), sampling);
  };
  shapePicture = upload(picture.shape);
  colorPicture = upload(picture.color);
  // A picture of zeros alone isn't uploaded; extraPicture then stays empty, and Blend and Bind
  // take that as having none.
  if (std::ranges::any_of(picture.extra, [](std::uint8_t value) { return value > 0; }))
    extraPicture = upload(picture.extra);
  LoadSplats();
  SetTexturesEtc();
}

// Holds what may change while the tiles live, so Refresh calls it too; pictures and splats are
// loaded only by the constructor.
void GroundTiles::SetTexturesEtc() {
  const TerrainExtraData& data = map.extraData;
  for (size_t i = 0; i < layers.size(); i++) {
    const TerrainLayer& look = data.terrainLayers[i];
    const float detail = gpuCache.LayerOf(look.detailTex);
    // The last number of surface is the cover's own, because Blend leaves out absent covers and a
    // place in its list no longer tells which one it is.
    layers[i] = {vec4(gpuCache.LayerOf(look.mainTex), look.tiles, look.normalScale, float(i)),
                 vec4(look.heightAdd, look.heightmapBlending, look.heightMultiplier, look.extraFresnel),
                 vec4(AsVec(look.colorMultiply), 1), vec4(detail, look.detailScale, detail >= 0, 0)};
    const Vector3 color = look.colorMultiply;
    Log::Info("LAYERCOLOR: ", i, " RGBA(", Fixed(color.x, 3), ", ", Fixed(color.y, 3), ", ",
              Fixed(color.z, 3), ", 1.000)");
  }
  noiseTex = {gpuCache.LayerOf(data.noiseTex), data.noiseTiles, data.noiseAmount};
  noiseTexTerr = gpuCache.LayerOf("NoiseTexTerr");
  decals.RefreshDecals(map, gpuCache);
}

void GroundTiles::LoadSplats() {
  const SplatView splats = map.Splats();
  terrainIndexMultiply = splats.IndexStep();
  // Here one byte for each place is enough, and tavikPCTSplat stays empty.
  if (format.usesIndices) {
    const TerrainShaderOptimizer optimizer(splats);
    tavikSplat = MakeValueTexture(optimizer.size, optimizer.size, GL_R8);
    glTextureSubImage2D(tavikSplat, 0, 0, 0, optimizer.size, optimizer.size, GL_RED, GL_UNSIGNED_BYTE,
                        optimizer.splatData.data());
    return;
  }
  tavikSplat = MakeTexture(splats.size, splats.size, splats.tavikSplat.data());
  tavikPCTSplat = MakeTexture(splats.size, splats.size, splats.tavikPCTSplat.data());
}

vec2 GroundTiles::InnerShare() const {
  // Maps a share of the tile to pixel centres: with 512 pixels, 0 goes to .5 / 512 and 1 to 511.5
  // / 512, so neighbouring tiles meet on the same border.
  return vec2(float(format.pixels - 1), .5f) / float(format.pixels);
}

void GroundTiles::BeginDrawing() const {
  // Depth test, culling or scissors left on by earlier drawing could cut pieces out of a tile.
  for (const GLenum state : {GL_BLEND, GL_DEPTH_TEST, GL_CULL_FACE, GL_SCISSOR_TEST}) glDisable(state);
  glBlendFunc(GL_ONE, GL_ZERO);  // that of effects allows but one target, even while blending is off
  for (const auto& [unit, picture] : {std::pair<GLuint, GLuint>{GroundShapeUnit, shapePicture},
                                      {ColorsUnit, colorPicture},
                                      {ControlUnit, tavikSplat},
                                      {ControlPCTUnit, tavikPCTSplat},
                                      {GroundExtraUnit, extraPicture}})
    glBindTextureUnit(unit, picture);
}

void GroundTiles::RenderQuad(int slice, vec2 corner, float size, std::span<const int> decalsOnIt) {
  // The place is noted for Refresh, which passes over slices without a size.
  Paint(slice, corner, size, decalsOnIt);
  places[slice] = {corner, size};
}

void GroundTiles::WarmUp() const {
  BeginDrawing();
  // All decals are handed over so that, if there are any, the copying and decal programs run as
  // well. Slice 0 is overwritten and its place isn't noted, so it must be painted properly
  // afterwards.
  Paint(0, vec2(0), 1, decals.All());
}

void GroundTiles::Paint(int slice, vec2 corner, float size, std::span<const int> decalsOnIt) const {
  const GLuint targets[] = {textureArrayOfDiffuseRT, textureArrayOfNormalRT},
               current[] = {currentTileDiffuse, currentTileNormal};
  // A tile without decals is blended straight into its slice. Otherwise it goes to the
  // single-layer pictures first, is copied to the slice, and the decals are drawn over that copy
  // while they can still read the ground below.
  const bool isPainted = !decalsOnIt.empty();
  isPainted ? AimAtLayer(frame, current, 0) : AimAtLayer(frame, targets, slice);
  DrawInto(frame, format.pixels, format.pixels);
  Blend(corner, size);
  if (isPainted) {
    AimAtLayer(frame, targets, slice);
    CopyCurrent();
    decals.RenderDecals(corner, size, format.pixels, decalsOnIt);
  }
  // Last, since the smaller copies are made from the finished slice, decals included.
  if (format.hasSmallerCopies)
    for (const GLuint picture : targets) MakeSmallerCopies(picture, slice);
}

// What is painted on a tile must see what lies below, and no picture can be read while it is drawn into. The
// driver's own way to copy would wait for all that is being drawn.
void GroundTiles::CopyCurrent() const {
  static const Program& program = Program::Named("screen", "copy_tile");
  // Bind uses these two units for the tile arrays, so it has to be called again after tiles were
  // painted.
  glBindTextureUnit(GroundPaintUnit, currentTileDiffuse);
  glBindTextureUnit(GroundFormUnit, currentTileNormal);
  glUseProgram(program);
  DrawOverAll();
}

void GroundTiles::Refresh() {
  // This renumbers the ribbons, so each slice below looks up its decals anew instead of keeping
  // old numbers.
  SetTexturesEtc();
  BeginDrawing();
  for (size_t slice = 0; slice < places.size(); slice++)
    if (places[slice].size > 0) RenderQuad(int(slice), places[slice].corner, places[slice].size);
}

void GroundTiles::Blend(vec2 corner, float size) const {
  // A tile with a share of .25 on a side of 2000 metres is 500 metres wide.
  const float metres = size * map.grid.size;
  const std::optional<int> onlyLayer = GroundFigures::current.OnlyLayer();
  // Only covers that occur in the square are handed over, which shortens the shader's work; cliff
  // is left out here.
  std::vector<Layer> present;
  for (const GroundCover cover : map.extraData.CoversIn(Own(corner), size))
    if (cover != GroundCover::Cliff) present.push_back(layers[size_t(cover)]);
  // One cover alone needs no mixing, but showing a single layer does, even where just one is
  // present.
  glUseProgram(
      TilePrograms()[(extraPicture ? ExtraTile : 0u) | (format.usesIndices ? IndicesTile : 0u) |
                     (present.size() > 1 || onlyLayer ? MixedTile : 0u) | (onlyLayer ? OneLayerTile : 0u)]);
  glUniform1f(TileMapSizeAt, map.grid.size);
  glUniform4f(TilePosScaleAt, corner.x, corner.y, size, float(format.pixels));
  glUniform1f(TileBlurAt, BlurFor(format, metres));
  glUniform1f(TileViewDistanceAt, metres);  // about where tiles of this size are seen
  glUniform1i(TileLayerCountAt, GLint(present.size()));
  glUniform1f(TileIndexMultiplyAt, terrainIndexMultiply);
  glUniform3fv(TileNoiseTexAt, 1, &noiseTex.x);
  glUniform1f(TileNoiseTerrAt, noiseTexTerr);
  // The location belongs to the ONE_LAYER variant, and setting it in a program without it would be
  // a GL error.
  if (onlyLayer) glUniform1i(TileTexIndexAt, *onlyLayer);
  GLint at = TileLayersAt;
  for (vec4 Layer::*part : {&Layer::surface, &Layer::heightStats, &Layer::color, &Layer::detail}) {
    for (size_t i = 0; i < present.size(); i++) glUniform4fv(at + GLint(i), 1, &(present[i].*part).x);
    // Each list starts at its full length after the one before, even if fewer covers are present:
    // at 6, 11, 16 and 21.
    at += GLint(layers.size());
  }
  DrawOverAll();
}

void GroundTiles::Bind(const View& view) const {
  if (extraPicture) MixSmallerCopies(extraPicture, !view.IsLow());
  // Without smaller copies there is nothing for slanted sampling to choose from, so it is left
  // alone.
  if (format.hasSmallerCopies)
    for (const GLuint picture : {GLuint(textureArrayOfDiffuseRT), GLuint(textureArrayOfNormalRT)})
      SampleSlants(picture, view.quality.slantSamples);
  for (const auto& [unit, picture] : {std::pair<GLuint, GLuint>{GroundLightUnit, shapePicture},
                                      {GroundExtraUnit, extraPicture},
                                      {GroundPaintUnit, textureArrayOfDiffuseRT},
                                      {GroundFormUnit, textureArrayOfNormalRT}})
    glBindTextureUnit(unit, picture);
}
