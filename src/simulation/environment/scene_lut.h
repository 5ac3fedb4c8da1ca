// The colours and the air of one map, beside what its row of MapSettings says: that can change while a match
// runs, and this comes with the scene.
#pragma once
#include "objects/component.h"
#include "picture/grading.h"

struct MapSettings;

struct SceneFog {
  MEMBERS(SceneFog);
  FIELD(Gradient, fogGradient);  // from near to far
  FIELD(Color, fogStart);        // near and far; colours the gradient
  FIELD(Color, fogEnd);
  FIELD(float, fogColorStart) = 0;  // metres away
  FIELD(float, fogColorEnd) = 1000;
  FIELD(float, fogOverlayFactor) = 0;  // 0 tints the colour of the sky, 1 replaces it
};

class SceneLUT : public Component {
  MEMBERS(SceneLUT);
  static inline Ref<SceneLUT> Instance;  // of the map

  FIELD(Curve, red);  // from 0 to 1, of what the map's cube makes of a picture
  FIELD(Curve, green);
  FIELD(Curve, blue);
  FIELD(bool, defaultColors) = true;  // leaves the curves out
  FIELD(bool, updateCurve) = false;   // set it after changing them

  FIELD(Asset<ColorCube>, lutTexture);  // comes before the map's cube, whose tints so stay
  FIELD(bool, useLUT) = false;
  FIELD(float, lerpValue) = 1;
  FIELD(Asset<ColorCube>, grayscaleLUT);  // that of a robot which has little health left

  FIELD(Asset<MapSettings>, mapSettings);  // whose skies it takes; with none, those of the game

  FIELD(std::optional<SceneFog>, fog);
  FIELD(bool, customFog) = false;  // the haze takes the colours of `fog`
  FIELD(float, fogDistanceMultiplier) = 1;
  FIELD(float, fogStartHeight) = 0;  // up to here the mist is thickest
  FIELD(float, fogEndHeight) = 100;  // and here it ends
  FIELD(float, heightFogMultiplier) = 1;

  // Takes over from the map's cube, with all of the above. Keeps the cube where nothing is to be added.
  void Grade(Grading& grading);

 private:
  struct Look {
    Asset<ColorCube> cube, lut;
    float strength = 0, lerp = 0;
    bool hasCurves = false;
    bool operator==(const Look&) const = default;
  } last;
  Asset<ColorCube> combined;

  void Created() override { Instance = *this; }
};
