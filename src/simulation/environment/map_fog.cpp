/*
 * Fills the fog, haze and mirror blur of a Lighting from a map's row, then lets the scene's
 * SceneLUT scale or replace parts of them. Without a scene, the tints and mist heights keep the
 * defaults of Fog.
 */
#include "environment/map_fog.h"

#include "base/easing.h"
#include "environment/scene_lut.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/map_settings.h"

static float SkyBlur(float mip) {
  constexpr float Coarsest = 8;  // a copy of the sky in which it is one colour
  return Clamp01(mip / Coarsest);
}

// Fog takes one gradient, so the blend from start to end is multiplied into fogGradient at four
// places: 0, 1/3, 2/3 and 1. Finer detail between these is lost.
static void Tint(Fog& fog, const SceneFog& colors) {
  constexpr int Steps = 3;
  std::vector<Gradient::Stop> tints;
  for (int step = 0; step <= Steps; step++) {
    const float place = float(step) / Steps;
    const Color ends = Blend(colors.fogStart, colors.fogEnd, place), own = colors.fogGradient.At(place);
    tints.push_back({place, {ends.r * own.r, ends.g * own.g, ends.b * own.b}});
  }
  fog.tints = Gradient(std::move(tints));
  fog.tintedFrom = {colors.fogColorStart, colors.fogColorEnd};
  fog.ownColor = Clamp01(colors.fogOverlayFactor);
}

static Fog FogOf(const MapInfo& row, const SceneLUT* scene) {
  Fog fog;
  fog.fullest *= Clamp01(row.fogFullFogLerp);
  fog.skyHeight = row.fogYMult;
  fog.skyShift = row.fogVerticalShift;
  fog.skyBlur = {SkyBlur(row.fogMipMinMax.y), SkyBlur(row.fogMipMinMax.x)};
  fog.skyBlurEnds = GameSettings::Graphics().fogNormalMipDistance;
  fog.evenBelow = std::max(row.fogBecomeFlatWhenNegativeMultiplier, 0.f);
  fog.mistColor = row.heightFogColor;
  for (float Color::*channel : {&Color::r, &Color::g, &Color::b})
    fog.mistColor.*channel *= row.heightFogColorMult;
  // A factor of 0.5 and an addition of 0.2 give 0.7 at the lower height and 0.2 at the upper.
  fog.mist = {Clamp01(row.fogHeightFactor + row.fogHeightAdd), Clamp01(row.fogHeightAdd)};
  fog.mistFull = row.heightFogDistanceFull;
  if (!scene) return fog;
  fog.mist = {Clamp01(fog.mist.x * scene->heightFogMultiplier),
              Clamp01(fog.mist.y * scene->heightFogMultiplier)};
  fog.mistHeights = {scene->fogStartHeight, scene->fogEndHeight};
  if (scene->customFog && scene->fog) Tint(fog, *scene->fog);
  return fog;
}

void SetAir(const MapInfo& row, const SceneLUT* scene, Lighting& light) {
  constexpr float LeastDistance = 1;
  light.fog = FogOf(row, scene);
  // Haze is the inverse of a distance: 500 gives 0.002. The floor of 1 keeps a row with 0 from
  // dividing by zero.
  light.haze = (scene ? scene->fogDistanceMultiplier : 1) / std::max(row.fogFakeColorDistance, LeastDistance);
  light.mirrorBlur = SkyBlur(float(row.fresnelMipIndex));
}
