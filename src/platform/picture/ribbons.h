// Bands that face the camera and whose points the game gives: lines, beams, and trails behind what moves.
#pragma once
#include "base/curve.h"
#include "objects/component.h"
#include "objects/update_order.h"

class EffectQuads;

// Curve and gradient run from the first point (0) to the last (1); on a trail from the newest to the oldest.
struct RibbonStyle {
  MEMBERS(RibbonStyle);
  static RibbonStyle OfEffect(const std::string& name);  // as its recipe's first ribbon looks, but uncoloured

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
  FIELD(int, subdivisions) = 1;    // that many points a sixtieth of a second, for what is fast and soon gone
  FIELD(bool, isEmitting) = true;  // what is there fades either way
  FIELD(float, gravity) = 0;       // metres a second by which all of it rises
  FIELD(bool, fadeFirst) = true;   // nothing is seen of its oldest point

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
  void Subdivide(const Point& from);
  void Enabled() override;
  void LateUpdate() override;
  void Disabled() override;
};

// The way of an edge: a band as wide as its object is high, along its up axis. Once it stops emitting, it
// fades and removes itself.
class TrailThing : public Component, public RibbonStyle {
  MEMBERS(TrailThing, RibbonStyle);
  static constexpr int order = UpdateOrder::Effects;
  FIELD(bool, emit) = true;
  FIELD(float, lifeTime) = 1;              // of a point
  FIELD(float, minVertexDistance) = 0.1f;  // below it no point is added
  FIELD(float, maxVertexDistance) = 1;     // above it always; between them after a turn
  FIELD(float, maxAngle) = 2;              // degrees
  // Longer trails grow coarser: with each point beyond the count, by so much.
  FIELD(int, optimizeCount) = 30;
  FIELD(float, optimizeAngleInterval) = 0.1f;
  FIELD(float, optimizeDistanceInterval) = 0.05f;

  void AddQuads(EffectQuads& quads) const;  // for drawing

 private:
  struct Point {
    Pose pose;
    float time;
  };
  std::vector<Point> points;  // the oldest first; the last goes with the object
  float opacity = 1;
  bool emittingDone = false;  // for good

  void Enabled() override;
  void LateUpdate() override;
  void Disabled() override;
  void Grow();
  void FadeAway();
};
