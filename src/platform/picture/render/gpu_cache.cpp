/*
 * Keeps what drawing needs on the card: a shape for each model, the layered pictures of surfaces
 * and camos, and the coats of figures packed for the shaders. Shapes and camos are made at their
 * first use and then shared. UniformsOf packs a coat, SharpenFor may then switch it to whole
 * pictures, and Bind puts the shared layers in place.
 */
#include "picture/render/gpu_cache.h"

#include "base/clock.h"
#include "base/log.h"
#include "picture/gl/textures.h"
#include "picture/render/units.h"
#include "picture/visual.h"

namespace {
constexpr float SharperCopies = -.6f;  // for ground that is seen at a slant
}  // namespace

// Members are set up in the order of the header, where finishes comes before the surfaces and the
// soot layer that are read from it.
GpuCache::GpuCache(int textureHalvings)
    : textureHalvings(textureHalvings),
      finishes(Finishes::All()),
      surfaces(MakeLayers(finishes->surfaces, textureHalvings)),
      sootLayer(LayerOf("soot")) {}

// The key keeps the model alive that the shape points to. The reference stays good as the map
// grows, until ForgetDropped removes that entry.
CardShape& GpuCache::ShapeOf(const Asset<Model>& model) {
  const auto known = shapes.find(model);
  return (known != shapes.end() ? known : shapes.emplace(model, Combined({{model.get()}})).first)->second;
}

// Gives null for an unknown name as for an empty one, so the figure is drawn without camo.
const CamoCoat* GpuCache::CamoNamed(const std::string& name) {
  if (name.empty()) return nullptr;
  const int number = Finishes::IndexIn(finishes->camos, name);
  if (number < 0) {
    Log::WarnOnce("there is no camo ", name);
    return nullptr;
  }
  LoadCamos();
  return &finishes->camos[number];
}

void GpuCache::ForgetDropped() {
  // A count of one means that only this map still holds the model. Models with a name stay, to be
  // used again.
  std::erase_if(shapes,
                [](const auto& entry) { return entry.first.use_count() == 1 && entry.first->name.empty(); });
}

void GpuCache::LoadCamos() {
  if (!camos) camos = MakeLayers(finishes->camoPictures, textureHalvings);
}

CoatUniforms GpuCache::UniformsOf(const Coat& coat, const Model& model, std::optional<float> footHeight,
                                  float hazeShare) {
  // A picture of -1 is what HasCamo takes as no camo.
  static const CamoCoat none{.picture = -1};
  const RobotPaint paint = finishes->PaintOf(coat);
  const CamoCoat* worn = CamoNamed(coat.camo);
  const CamoCoat& camo = worn ? *worn : none;
  // Only the fraction of a turn counts: 130 seconds at a speed of .25 are 32.5 turns, so .5 goes
  // out.
  const float turns = std::fmod(Clock::Now() * coat.camoSpeed, 1.f);
  return {
      .paint = {vec4(AsVec(paint.main), 1), vec4(AsVec(paint.second), coat.flare),
                vec4(AsVec(paint.accent), !footHeight), vec4(AsVec(paint.mark), hazeShare)},
      .layers = {vec4(camo.picture, camo.tiles, camo.roughness, camo.metal),
                 vec4(AsVec(camo.light), float(camo.movement)), vec4(AsVec(camo.sheenColor), coat.camoRamp),
                 vec4(camo.second, turns, BurnOf(coat, model), sootLayer),
                 vec4(coat.camoYMult, coat.camoYAdd, coat.camoRampLight, 0)},
      .manner = {footHeight.value_or(0), std::min(coat.opacity, 1.f), coat.saturation, coat.rim},
      .eyes = vec3(AsVec(coat.eyes)),
      .polish = {coat.mirrorBlur, coat.mirrorLight, coat.albedo}};
}

void GpuCache::SharpenFor(const Figure& figure, CoatUniforms& uniforms) const {
  float& camo = uniforms.layers[0].x;
  // Read before it is changed: camo refers to the number inside the uniforms. Once Replace has put
  // in a whole picture of its own, the number of the layer becomes 0.
  const std::optional<int> worn = uniforms.HasCamo() ? std::optional(int(camo)) : std::nullopt;
  if (figure.wearsWholePictures && whole.Replace(uniforms.pictures, worn) && worn) camo = 0;
}

void GpuCache::Bind(const Quality& quality) const {
  for (const GLuint layers : {GLuint(surfaces), whole.Surfaces()}) {
    // There may be no whole pictures yet, and 0 is no texture to set anything on.
    if (!layers) continue;
    glTextureParameterf(layers, GL_TEXTURE_LOD_BIAS, SharperCopies);
    MixSmallerCopies(layers, quality.level != QualityLevel::Low);
    SampleSlants(layers, quality.slantSamples);
  }
  glBindTextureUnit(SurfacesUnit, surfaces);
  // Until LoadCamos has run this is 0, which leaves the unit empty.
  glBindTextureUnit(CamosUnit, camos);
}
