// What is done to a camera's picture once the world is drawn.
#pragma once
#include <functional>

#include "base/curve.h"
#include "objects/template.h"

// Says for each colour on the screen which one is shown instead. Named by its file in content/cubes/: a
// record of these fields, or a picture as in color_cube_converter.h.
struct ColorCube {
  MEMBERS(ColorCube);
  FIELD(float, saturation) = 1;
  FIELD(Gradient, tones);    // the colour for each brightness
  FIELD(float, toning) = 0;  // how far colours go towards their tone
  FIELD(Curve, red);         // from 0 to 1; an empty curve changes nothing
  FIELD(Curve, green);
  FIELD(Curve, blue);

  std::vector<Vector3> table;  // comes before all that, if it is there
  int edge = 0;                // of the table, in which red runs fastest, then green

  static Asset<ColorCube> Load(const std::string& name);
  using Change = std::function<Vector3(Vector3 seen)>;
  static std::shared_ptr<ColorCube> Tabulated(const Change& change, int edge = 16);
  Vector3 Graded(Vector3 seen) const;

 private:
  Vector3 InTable(Vector3 seen) const;
};

// How the exposure gets used to dark and bright views, as an eye does.
struct Adaptation {
  MEMBERS(Adaptation);
  FIELD(float, strength) = 0;          // up to 1: how far it makes up for the view
  FIELD(Vector2, limits){0.5f, 3};     // least and most that it multiplies the exposure by
  FIELD(Vector2, noticing){2, 2};      // how fast a brighter and a darker view is noticed, as rates
  FIELD(float, spring) = 25;           // the rate at which the exposure follows
  FIELD(Vector2, speeds){1, 1};        // the most that it rises and falls in a second
  FIELD(int, points) = 7;              // that are looked at, along each side of the picture
  FIELD(int, middlePoints) = 4;        // likewise of its middle, where one aims
  FIELD(float, middleRadius) = 0.07f;  // in heights of the picture
  FIELD(float, weight) = 0.5f;
  FIELD(float, middleWeight) = 0.5f;
  FIELD(float, interval) = 0.05f;   // seconds between two looks
  FIELD(bool, startsAnew) = false;  // in this frame, as if it had seen nothing yet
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
  FIELD(float, blur) = 0;         // up to 1, as behind a menu
  FIELD(float, motionBlur) = 0;   // at 1, over what the camera turns in a 60th of a second
  FIELD(float, maxWhite) = 2.5f;  // light that becomes white, times that of a pale thing in the sun
  FIELD(Adaptation, adaptation);
};
