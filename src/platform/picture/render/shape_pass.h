// Draws shapes: those of visuals and commands, and the things of a map.
#pragma once
#include "picture/render/stock.h"
#include "picture/render/view.h"

struct PlacedShape {
  PlacedShape(CardShape& shape, const mat4& pose, const Dress& dress);
  void DrawDepth(const ShadowMap& map, Detail detail) const;

  CardShape* shape;
  mat4 pose;
  Ball ball;
  Dress dress;
  bool isMirrored;
};

class Visual;

class ShapePass {
 public:
  struct Outlined {
    const CardLevel* level;
    mat4 pose;
    Ball ball;
    Color color;
  };

  void Gather(const View& view, Stock& stock, std::span<const PlacedShape> things);
  void WarmUp(const View& view) const;
  void DrawShadows(const ShadowMap& map) const;
  void DrawSolid(const View& view) const;
  void DrawFilms(const View& view) const;       // glass, and the blur of rotors
  void DrawSeeThrough(const View& view) const;  // whole shapes whose coat is not opaque
  std::span<const Outlined> AllOutlined() const { return outlined; }

 private:
  struct Draw {
    PlacedShape placed;
    const CardLevel* level;
    LampChoice lamps;
    unsigned variant;
    float away;
  };
  struct Caster {
    PlacedShape placed;
    Detail detail;
  };
  std::vector<Draw> opaque, seeThrough;
  std::vector<Caster> casters;
  std::vector<Outlined> outlined;

  void AddVisual(const View& view, Stock& stock, const Visual& visual);
  void AddOrders(const View& view, Stock& stock);
  void Add(const View& view, const PlacedShape& placed, Detail detail, bool castsShadow);
  static void DrawRange(const View& view, const Draw& draw, size_t first, size_t count);
};
