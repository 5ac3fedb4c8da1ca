// Bands that face the camera and whose points the game gives: lines, beams, and trails behind what moves.
#pragma once
#include "base/curve.h"
#include "objects/component.h"
#include "objects/update_order.h"

class EffectQuads;

// Curve and gradient run from the first point (0) to the last (1); on a trail from the newest to the oldest.
struct RibbonStyle {
  MEMBERS(RibbonStyle);
  FIELD(std::string, sprite) = "trail";  // of the effects
  FIELD(float, width) = 0.1f;
  FIELD(Curve, widths);  // factors; none is 1
  FIELD(Gradient, colors);
  FIELD(Color, tint);
  FIELD(bool, isLight) = true;   // else it is smoke, which the sun lights
  FIELD(float, cover) = 0.3f;    // light: how much it hides of what is behind
  FIELD(float, core) = 0.4f;     // light: how white its middle is
  FIELD(float, tileLength) = 0;  // in metres; at 0 the sprite is drawn once over all
};

class LineRibbon : public Component, public RibbonStyle {
  MEMBERS(LineRibbon, RibbonStyle);
  FIELD(std::vector<Vector3>, points);
  FIELD(bool, isInWorld) = true;  // else the points lie within its object

  void AddQuads(EffectQuads& quads) const;  // for drawing

 private:
  void Enabled() override;
  void Disabled() override;
};

// Begins anew each time it is enabled.
class TrailRibbon : public Component, public RibbonStyle {
  MEMBERS(TrailRibbon, RibbonStyle);
  static constexpr int order = UpdateOrder::Effects;
  FIELD(float, seconds) = 0.5f;    // that a point stays
  FIELD(float, leastStep) = 0.2f;  // between two points, in metres
  FIELD(bool, isEmitting) = true;  // what is there fades either way

  void Clear();  // it goes on from where its object is now
  OPERATION(Clear)
  void Shift(Vector3 offset);               // all that is there
  void AddQuads(EffectQuads& quads) const;  // for drawing

 private:
  struct Point {
    Vector3 place;
    float time, way;
  };
  std::vector<Point> points;  // the oldest first; the last goes with the object until it is a step away

  void Extend();
  void Enabled() override;
  void LateUpdate() override;
  void Disabled() override;
};
