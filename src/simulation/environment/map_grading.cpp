/*
 * Turns recipes into colour cubes once per game, finds cubes by name and writes a map row's values
 * into a Grading. CubeNamed asks the shared store and, where green runs the other way, keeps a
 * turned copy beside the original.
 */
#include "environment/map_grading.h"

#include "base/easing.h"
#include "objects/per_game.h"
#include "tuning/colour_cubes.h"
#include "tuning/map_settings.h"

namespace {
// Black and white stay as they are, so that a tint neither fogs the shadows nor dulls the lights.
Curve ChannelCurve(float shadowTint, float lightTint, float contrast) {
  // At seen = 0.25, with neutral tints and a contrast of 1.2, the change is -0.05 and freedom is
  // clamped from 1.125 to 1, so the curve gives 0.2. At 0 and 1 freedom is 0, which pins both
  // ends.
  constexpr int Steps = 16;
  const auto shift = [](float tint) { return std::pow(tint / FromHex("#808080").r, 1 / 2.2f) / 2 - .5f; };
  std::vector<Vector2> points;
  for (int step = 0; step <= Steps; step++) {
    const float seen = float(step) / Steps, freedom = Clamp01(6 * seen * (1 - seen));
    const float change = Blend(shift(shadowTint), shift(lightTint), seen) + (seen - .5f) * (contrast - 1);
    points.push_back({seen, seen + change * freedom});
  }
  return points;
}

Asset<ColorCube> MakeCube(const ColourCubeRecipe& recipe) {
  const auto cube = std::make_shared<ColorCube>();
  cube->saturation = recipe.saturation;
  cube->red = ChannelCurve(recipe.shadows.r, recipe.lights.r, recipe.contrast);
  cube->green = ChannelCurve(recipe.shadows.g, recipe.lights.g, recipe.contrast);
  cube->blue = ChannelCurve(recipe.shadows.b, recipe.lights.b, recipe.contrast);
  return cube;
}

Asset<ColorCube> UpsideDown(const ColorCube& cube) {
  // A green of 0.2 reads what the cube holds for 0.8.
  return ColorCube::Tabulated([&](Vector3 seen) { return cube.Graded({seen.x, 1 - seen.y, seen.z}); });
}

struct Cubes {
  std::map<std::string, Asset<ColorCube>, std::less<>> byName, upsideDown;
  Cubes() {
    for (const ColourCubeRecipe& recipe : ColourCubeRecipe::All()) byName[recipe.name] = MakeCube(recipe);
  }
  const Asset<ColorCube>& Named(std::string_view name) {
    if (const auto known = byName.find(name); known != byName.end()) return known->second;
    const Asset<ColorCube> file = Assets::Find<ColorCube>(std::string(name));
    return byName[std::string(name)] = file ? file : byName["DefaultLUTCube"];
  }
};
}  // namespace

Asset<ColorCube> CubeNamed(std::string_view name, bool greenGrowsUpwards) {
  auto& cubes = PerGame<Cubes>();
  const Asset<ColorCube>& cube = cubes.Named(name);
  // Without a table there is nothing to turn, and the cube goes back as it is.
  if (!greenGrowsUpwards || !cube || cube->table.empty()) return cube;
  Asset<ColorCube>& turned = cubes.upsideDown[std::string(name)];
  if (!turned) turned = UpsideDown(*cube);
  return turned;
}

void GradeAs(const MapInfo& row, Grading& grading) {
  constexpr float NeutralBrightness = 2.1f;
  grading.cube = CubeNamed(row.lutName, row.useNormalGreenValue);
  grading.cubeStrength = row.applyLUTFactor;
  // Exposure is a ratio to the neutral brightness: a row with 4.2 gives 2. Contrast and saturation
  // are offsets instead, so 0 leaves the picture alone.
  grading.exposure = row.brightnessMult / NeutralBrightness;
  grading.contrast = 1 + row.contrast;
  grading.saturation = 1 + row.saturation;
}
