// What is done to a camera's picture once the world is drawn.
#pragma once
#include "base/curve.h"
#include "objects/template.h"

// Says for each colour on the screen which one is shown instead. Named by its file in content/cubes/.
struct ColorCube {
  MEMBERS(ColorCube);
  FIELD(float, saturation) = 1;
  FIELD(Gradient, tones);    // the colour for each brightness
  FIELD(float, toning) = 0;  // how far colours go towards their tone
  FIELD(Curve, red);         // from 0 to 1; an empty curve changes nothing
  FIELD(Curve, green);
  FIELD(Curve, blue);

  static Asset<ColorCube> Load(const std::string& name);
  Vector3 Graded(Vector3 seen) const;
};

struct Grading {
  MEMBERS(Grading);
  FIELD(float, exposure) = 1;  // times that of the light
  FIELD(float, contrast) = 1;
  FIELD(float, saturation) = 1;
  FIELD(Asset<ColorCube>, cube);
  FIELD(float, cubeStrength) = 1;
  FIELD(float, bloom) = 1;
  FIELD(float, darkCorners) = 0.07f;
  FIELD(float, blur) = 0;        // up to 1, as behind a menu
  FIELD(float, motionBlur) = 0;  // at 1, over what the camera turns in a 60th of a second
  FIELD(float, adaptation) = 0;  // up to 1: how far the exposure makes up for a dark or a bright view
  FIELD(float, adaptationSpeed) = 1.5f;
  FIELD(Vector2, adaptationLimits){0.5f, 3};  // least and most that it multiplies the exposure by
};
