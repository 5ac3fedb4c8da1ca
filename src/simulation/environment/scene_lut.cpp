/*
 * Bakes the scene's table, the map's cube and the curves, in this order, into one cube, and reuses
 * it until an input changes.
 */
#include "environment/scene_lut.h"

#include "base/easing.h"
#include "objects/component_entry.h"
#include "tuning/map_settings.h"

COMPONENT(SceneLUT);

void SceneLUT::Grade(Grading& grading) {
  constexpr float Steps = 24;  // as health returns, each takes a new table
  Look look{grading.cube, useLUT ? lutTexture : nullptr, grading.cubeStrength, 0, !defaultColors};
  // A lerpValue of 0.51 becomes 12/24; below 1/48 it becomes 0 and the table drops out.
  if (look.lut) look.lerp = Round(Clamp01(lerpValue) * Steps) / Steps;
  if (look.lerp == 0) look.lut.reset();
  if (!look.lut && !look.hasCurves) return;
  // Look doesn't hold the curves themselves, so updateCurve must report their changes.
  if (std::exchange(updateCurve, false) || look != last) {
    const ColorCube curves{.red = red, .green = green, .blue = blue};
    combined = ColorCube::Tabulated([&](Vector3 seen) {
      if (look.lut) seen = Blend(seen, look.lut->Graded(seen), look.lerp);
      if (look.cube) seen = Blend(seen, look.cube->Graded(seen), look.strength);
      return look.hasCurves ? curves.Graded(seen) : seen;
    });
    last = std::move(look);
  }
  grading.cube = combined;
  // The cube's strength is already baked in.
  grading.cubeStrength = 1;
}
