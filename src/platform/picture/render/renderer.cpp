#include "picture/render/renderer.h"

#include <set>

#include "base/log.h"
#include "picture/camera.h"
#include "picture/gl/program.h"
#include "picture/gl/shader_warm_up.h"
#include "picture/gl/software_heap.h"
#include "picture/gl/textures.h"
#include "picture/ground.h"
#include "picture/render/blob_shadows.h"
#include "picture/render/frame_values.h"
#include "picture/render/map_pass.h"
#include "picture/render/mesh_pass.h"
#include "picture/render/render_target.h"
#include "picture/render/running.h"
#include "picture/render/units.h"
#include "picture/renderer_test.h"

namespace {
using enum RendererTest::Priority;

void BeginSolidDrawing() {
  for (const GLenum state : {GL_BLEND, GL_SCISSOR_TEST}) glDisable(state);
  for (const GLenum state : {GL_DEPTH_TEST, GL_CULL_FACE}) glEnable(state);
  glDepthFunc(GL_LEQUAL);
  glDepthMask(true);
}

// As WorldPass promises it.
void BeginBlendedDrawing() {
  for (const GLenum state : {GL_DEPTH_TEST, GL_BLEND}) glEnable(state);
  glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
  glDisable(GL_CULL_FACE);
  glDepthMask(false);
}

void BeginFlatDrawing() {
  for (const GLenum state : {GL_BLEND, GL_DEPTH_TEST, GL_CULL_FACE}) glDisable(state);
  glDepthMask(true);
}

// Software GL works out corners on this thread, and its other threads get no pixel to fill until it is told
// to hand over. Each handing over wakes them all, so a few in a frame are best.
void StartOnPixels() {
  glFlush();
}

WorldPass PassOf(const Camera& camera, RenderTarget& renderTarget, Quality quality, bool isOnScreen) {
  Viewpoint viewpoint = camera.View();
  viewpoint.size = Own(vec2(renderTarget.format.size));
  Lighting lighting = camera.Light();
  lighting.towardsSun = Length(lighting.towardsSun) > 0 ? Unit(lighting.towardsSun) : Up;
  lighting.exposure *= camera.grading.exposure;
  if (quality.shadowDistance > 0)
    quality.shadowDistance = camera.shadowDistance.value_or(quality.shadowDistance);
  const auto copyDepth = [&] { renderTarget.CopySceneDepth(); };
  return {viewpoint, Frustum(viewpoint), camera.SeenLayers(), lighting, quality, isOnScreen, copyDepth};
}

// Sights, death and menus bring a cube or a blur at any time; the rest comes from the settings.
std::vector<Grading> LaterGradings(Grading grading) {
  std::vector<Grading> all;
  grading.cube = std::make_shared<ColorCube>();
  for (const float cubeStrength : {0, 1})
    for (const float blur : {0, 1}) {
      grading.cubeStrength = cubeStrength;
      grading.blur = blur;
      all.push_back(grading);
    }
  return all;
}

// All that cameras share.
class Studio {
 public:
  void Draw(const Camera& camera, RenderTarget& renderTarget, const WorldPass& pass, GLuint frame);
  bool SuitsQuality() const { return gpuCache.textureHalvings == Quality::current.textureHalvings; }

 private:
  GpuCache gpuCache{Quality::current.textureHalvings};
  int framesUntilCamos = 10;  // soon a robot wears one, in a frame that has enough to do
  FrameValues frameValues;
  Lamps lamps;
  Shadows shadowsWithoutMap;
  ShapePass shapes;
  MeshPass meshes;
  BlobShadows blobShadows;
  GlSampler cloudSampler = MakeLargestCopySampler();  // they are too soft to shimmer
  std::optional<MapPass> loadedMap;
  std::set<std::tuple<bool, bool, QualityLevel>> rehearsed;  // with the map, on the screen, at which level
  bool keepsWarm = false;  // this map was warmed up, so another level is too

  MapPass* MapOf(const Camera& camera);
  Shadows& ShadowsOn(MapPass* map) { return map ? map->shadows : shadowsWithoutMap; }
  void Gather(const View& view, const MapPass* map);
  void WarmUpShaders(const Camera& camera, RenderTarget& renderTarget, WorldPass pass, GLuint frame);
  void DrawMovingShadows(const View& view);
  void DrawWorld(const Camera& camera, RenderTarget& renderTarget, const View& view);
  void Finish(const Camera& camera, const Grading& grading, RenderTarget& renderTarget, const View& view,
              GLuint frame);
  void DrawSolids(const View& view, MapPass* map, bool withSky);
  void DrawSky(const View& view);
  void DrawBlended(const View& view, const MapPass* map);
};

MapPass* Studio::MapOf(const Camera& camera) {
  if (loadedMap && !loadedMap->IsOf(Ground::Current())) loadedMap.reset();
  const Ground* ground = camera.SeenGround();
  if (ground && !loadedMap) {
    ShaderWarmUp::Finish();  // or its memory would come on top of the map's
    SoftwareHeap::FreeDeletedPictures();
    loadedMap.emplace(*ground, gpuCache);
    SoftwareHeap::HandBackHoles();
    rehearsed.clear();
    keepsWarm = false;
  }
  return ground ? &*loadedMap : nullptr;
}

void Studio::DrawMovingShadows(const View& view) {
  if (view.quality.shadowDistance <= 0) return;
  view.shadows.BeginMoving();
  shapes.DrawShadows();
  meshes.DrawShadows(view);
  view.shadows.EndMoving();
}

// What has many pixels and few corners comes early, so that it is filled while the corners of the rest are
// worked out. That gains more than is lost on ground which is covered afterwards.
void Studio::DrawSolids(const View& view, MapPass* map, bool withSky) {
  if (!RendererTest::Draws(Terrain)) map = nullptr;
  if (map) map->DrawGround(view, SceneDepth::Foreground);
  StartOnPixels();
  Renderer::passDone.Raise("near ground");
  shapes.DrawSolid(view, SceneDepth::Foreground);
  meshes.DrawSolid(view);
  StartOnPixels();
  Renderer::passDone.Raise("near shapes");
  if (map) {
    map->DrawGround(view, SceneDepth::Background);
    Renderer::passDone.Raise("far ground");
    map->DrawFarLand(view);
    Renderer::passDone.Raise("far land");
  }
  if (withSky) DrawSky(view);
  StartOnPixels();
  shapes.DrawSolid(view, SceneDepth::Background);
  StartOnPixels();
  Renderer::passDone.Raise("far shapes");
}

void Studio::DrawSky(const View& view) {
  static ProgramFamily programs("sky", "sky", {"LOW", "STARS", "PLANET"});
  constexpr float PlanetRadius = .11f;  // at a distance of 1
  const vec3 towardsPlanet = normalize(vec3(.33f, .3f, -.85f));
  const float away = view.viewpoint.farthest / 2;
  const bool showsPlanet =
      view.lighting.planet > 0 && view.Sees({view.eye + towardsPlanet * away, PlanetRadius * away});
  const float ownClouds = gpuCache.LayerOf(view.lighting.cloudSurface);
  const float cloudLayer = ownClouds < 0 ? gpuCache.LayerOf("clouds") : ownClouds;
  glDisable(GL_CULL_FACE);
  if (view.IsLow()) glBindSampler(SurfacesUnit, cloudSampler);
  const auto draw = [&](bool withStars, bool withPlanet) {
    glUseProgram(programs[view.IsLow() | withStars << 1 | withPlanet << 2]);
    if (withPlanet) glUniform3fv(1, 1, &towardsPlanet.x);
    glUniform1f(0, cloudLayer);
    DrawOverAll();
  };
  draw(view.lighting.stars > 0, showsPlanet);
  if (view.warmsUp)
    for (const bool withStars : {false, true})
      for (const bool withPlanet : {false, true}) draw(withStars, withPlanet);
  glBindSampler(SurfacesUnit, 0);
  glEnable(GL_CULL_FACE);
  Renderer::passDone.Raise("sky");
}

void Studio::DrawBlended(const View& view, const MapPass* map) {
  BeginBlendedDrawing();
  if (RendererTest::Draws(SceneAlpha)) WorldPass::drawingMarks.Raise(view);
  BeginBlendedDrawing();
  blobShadows.Draw(view, map ? map->map.get() : nullptr);
  BeginBlendedDrawing();
  glEnable(GL_CULL_FACE);
  meshes.DrawBlended(view);
  shapes.DrawFilms(view);
  BeginBlendedDrawing();
  if (RendererTest::Draws(Effect)) WorldPass::drawingEffects.Raise(view);
  // Last, since one is to see everything through them.
  BeginBlendedDrawing();
  glEnable(GL_CULL_FACE);
  shapes.DrawSeeThrough(view);
  Renderer::passDone.Raise("effects");
}

void Studio::Gather(const View& view, const MapPass* map) {
  const bool hasThings = map && RendererTest::Draws(SceneOpaque);
  shapes.Gather(view, gpuCache, hasThings ? map->Things() : std::span<const ShadedShape>());
  meshes.Gather(view);
}

void Studio::DrawWorld(const Camera& camera, RenderTarget& renderTarget, const View& view) {
  MapPass* map = MapOf(camera);
  gpuCache.Bind(view.quality);
  renderTarget.Begin(camera.background ? AsSeen(*camera.background) : vec3(0));
  DrawSolids(view, map, !camera.background);
  DrawBlended(view, map);
}

void Studio::Finish(const Camera& camera, const Grading& grading, RenderTarget& renderTarget,
                    const View& view, GLuint frame) {
  BeginFlatDrawing();
  const float backgroundAlpha = camera.background && !view.isOnScreen ? camera.background->a : 1;
  renderTarget.lastPass.Run(renderTarget.Resolve(backgroundAlpha), grading, view.viewpoint, frame,
                            renderTarget.format.pictureSize);
  renderTarget.outlines.Draw(view, shapes.AllOutlined(), frame, renderTarget.format.pictureSize);
}

// Before the first picture of a kind, and when a warm-up is asked for.
void Studio::WarmUpShaders(const Camera& camera, RenderTarget& renderTarget, WorldPass pass, GLuint frame) {
  MapPass* map = MapOf(camera);
  const bool isNew = rehearsed.emplace(map, pass.isOnScreen, pass.quality.level).second;
  const bool isAsked = pass.isOnScreen && Renderer::warmsUp;
  if (!isNew && !isAsked) return;
  keepsWarm |= isAsked;
  // Without the map, as in the garage, there is little that was not made with it.
  pass.warmsUp = isAsked || (keepsWarm && map && pass.isOnScreen);
  View view(pass, lamps, ShadowsOn(map));
  if (map) view.groundSize = map->map->grid.size;
  const std::pair counted(Renderer::calls, Renderer::triangles);
  Gather(view, map);
  ShaderWarmUp::Begin([&] {
    gpuCache.Bind(view.quality);
    if (map) map->WarmUpPreparing();
    BeginSolidDrawing();
    DrawMovingShadows(view);
    frameValues.Publish(view);
    DrawWorld(camera, renderTarget, view);
    for (const Grading& grading : pass.warmsUp ? LaterGradings(camera.grading) : std::vector{camera.grading})
      Finish(camera, grading, renderTarget, view, frame);
  });
  std::tie(Renderer::calls, Renderer::triangles) = counted;
}

void Studio::Draw(const Camera& camera, RenderTarget& renderTarget, const WorldPass& pass, GLuint frame) {
  MapPass* map = MapOf(camera);
  lamps.Gather(pass);
  ShadowsOn(map).Aim(pass);
  const GLuint exposure = renderTarget.AdaptedExposure(pass.lighting.exposure, camera.grading);
  WarmUpShaders(camera, renderTarget, pass, frame);
  if (pass.isOnScreen && Renderer::isCovered && ShaderWarmUp::IsRunning()) return;
  ShaderWarmUp::Finish();
  if (pass.isOnScreen && framesUntilCamos > 0 && --framesUntilCamos == 0) gpuCache.LoadCamos();
  View view(pass, lamps, ShadowsOn(map));
  if (map) {
    view.horizon = &map->HorizonOf(view);
    view.groundSize = map->map->grid.size;
  }
  Gather(view, map);
  Renderer::passDone.Raise("gathering");

  if (map) {
    gpuCache.Bind(view.quality);
    map->PrepareGround(view);
    Renderer::passDone.Raise("new ground");
  }
  BeginSolidDrawing();
  ShadowsOn(map).DrawStanding();
  DrawMovingShadows(view);
  frameValues.Publish(view);
  if (exposure) frameValues.TakeExposureFrom(exposure);
  Renderer::passDone.Raise("shadows");
  DrawWorld(camera, renderTarget, view);
  Finish(camera, camera.grading, renderTarget, view, frame);
  Renderer::passDone.Raise("last pass");
  if (map && shadowsWithoutMap.Picture() && pass.isOnScreen && Renderer::isCovered)
    shadowsWithoutMap = Shadows();  // 8 MB, left by the icons of the loading
}

std::optional<Studio> studio;

// To make it takes as long as a picture, so all cameras share it.
std::shared_ptr<RenderTarget> targetOfScreen;

// For pictures that are drawn once. A page of the garage has many, one after another, and to make a target
// takes as long as to draw such a picture.
std::optional<RenderTarget> targetOfIcons;
int framesWithoutIcon = 0;

void Draw(const Camera& camera, RenderTarget& renderTarget, const Quality& quality, GLuint frame,
          bool isOnScreen) {
  if (!studio || !studio->SuitsQuality()) studio.emplace();
  studio->Draw(camera, renderTarget, PassOf(camera, renderTarget, quality, isOnScreen), frame);
}

void DrawOnTexture(const Camera& camera, RenderTarget& renderTarget, const Quality& quality,
                   const Texture& texture) {
  Draw(camera, renderTarget, quality, MakeFrame(OnCard(texture)), false);
  if (texture.hasSmallerCopies) glGenerateTextureMipmap(OnCard(texture));
}

RenderTarget& Fitted(std::shared_ptr<RenderTarget>& renderTarget, std::shared_ptr<Exposure>& eye,
                     Vector2 size, const Quality& quality) {
  const RenderTarget::Format format = RenderTarget::FormatFor(AsVec(size), quality);
  if (!renderTarget || renderTarget->format != format) {
    Log::Info("res update start");
    renderTarget = std::make_shared<RenderTarget>(format);
  }
  renderTarget->HandTo(eye);
  return *renderTarget;
}
}  // namespace

void Renderer::DrawCameras(unsigned screenFrame) {
  constexpr int MostWithoutIcon = 60;
  if (++framesWithoutIcon > MostWithoutIcon) targetOfIcons.reset();
  passDone.Raise("before the picture");
  calls = triangles = 0;
  Quality unscaled = Quality::current;
  unscaled.renderScale = 1;
  for (Camera* camera : Running<Camera>::All())
    if (camera->target && camera->target->width > 0 && camera->target->height > 0)
      DrawOnTexture(*camera, Fitted(camera->renderTarget, camera->eye, camera->View().size, unscaled),
                    unscaled, *camera->target);

  if (Camera* camera = Camera::Main()) {
    Draw(*camera, Fitted(targetOfScreen, camera->eye, camera->View().size, Quality::current),
         Quality::current, screenFrame, true);
  } else {
    const float black[] = {0, 0, 0, 1};
    glClearNamedFramebufferfv(screenFrame, GL_COLOR, 0, black);
  }
}

void Renderer::DrawOnce(const Camera& camera, Texture& texture) {
  constexpr int LargestDoubled =
      512;  // small pictures are drawn twice as large, which also smooths their alpha
  if (texture.width < 1 || texture.height < 1) return;
  // The level stays, since another one would need all its shaders made.
  Quality quality;
  quality.level = Quality::current.level;
  quality.renderScale = std::max(texture.width, texture.height) <= LargestDoubled ? 2 : 1;
  quality.detailBias = std::max(2.f, Quality::current.detailBias);
  // As sharp as over the usual distance.
  if (camera.shadowDistance)
    quality.shadowPixels = int(float(quality.shadowPixels) * *camera.shadowDistance / quality.shadowDistance);
  const RenderTarget::Format format = RenderTarget::FormatFor({texture.width, texture.height}, quality);
  if (!targetOfIcons || targetOfIcons->format != format) targetOfIcons.emplace(format);
  framesWithoutIcon = 0;
  const InPortions inPortions;
  DrawOnTexture(camera, *targetOfIcons, quality, texture);
}

void Renderer::Forget() {
  ShaderWarmUp::Finish();
  isCovered = false;
  targetOfIcons.reset();
  targetOfScreen.reset();
  studio.reset();
}

void Renderer::WaitForCard() {
  glFinish();
}
