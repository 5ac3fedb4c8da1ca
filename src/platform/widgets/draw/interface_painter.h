// Turns what the panels show into triangles. It clips them itself,
// so that the card needs the simplest shader and few draw calls.
#pragma once
#include "widgets/draw/shape_atlas.h"
#include "widgets/panel.h"

class Texture;

struct PaintCorner {
  Vector2 place, source;  // a pixel; a share of the picture
  Color color;
};

// A convex polygon.
struct Patch {
  static constexpr int MostCorners = 72;
  Patch(const FlatTransform& toScreen, const Rectangle& box, const Rectangle& source, Color color);
  Patch(std::initializer_list<PaintCorner> all);
  void KeepLeftOf(Vector2 point, Vector2 way);
  Rectangle Bounds() const;

  int count = 0;
  union {
    PaintCorner corners[MostCorners];  // left unset, since most patches use four
  };
};

struct PaintSource {
  // SharpAtlas is for shapes whose pixels lie on those of the
  // screen. A premultiplied texture is read like the atlas.
  enum Kind { Plain, Atlas, SharpAtlas, Picture, OpaquePicture } kind = Atlas;
  const Texture* texture = nullptr;
  bool operator==(const PaintSource&) const = default;
};

class InterfacePainter {
 public:
  struct Vertex {
    Vector2 place, source;
    std::array<std::uint8_t, 4> color;
    bool operator==(const Vertex&) const = default;
  };
  // Triangles come in pairs, and no more than software GL takes at once: only so does it find the rectangles.
  struct Batch {
    static constexpr std::uint32_t MostIndices = 1020;
    PaintSource source;
    std::uint32_t first, count;  // of the indices
  };
  std::vector<Vertex> vertices;
  std::vector<std::uint32_t> indices;
  std::vector<Batch> batches;
  ShapeAtlas atlas;

  void PaintAllShown();

  // For the widgets of the panel in hand.
  const FlatTransform& ToScreen() const { return panel->toScreen; }
  // Neither turned nor scaled: its edges and letters can lie on whole pixels.
  bool IsCrisp() const { return isCrisp; }
  float Density() const { return density; }  // pixels that a shape should have for each unit
  // Pixels of the clear border round a shape of the atlas that it needs for smooth edges.
  float SoftBorder() const { return isCrisp ? 0 : 0.5f; }
  float Opacity() const { return panel->manner.tint.a; }
  Rectangle Snapped(const Rectangle& box) const;
  PaintSource FromAtlas() const { return {isCrisp ? PaintSource::SharpAtlas : PaintSource::Atlas}; }
  void Add(Patch& patch, PaintSource source);
  void AddPlain(const Rectangle& box, Color color);

 private:
  const Panel* panel = nullptr;
  bool isCrisp = true;
  float density = 1;
  void Paint(Panel& shown);
  void AddTriangles(std::uint32_t firstVertex, int corners);
  void AddFeathered(const Rectangle& box, Color color);
  void Clip(Patch& patch, const Rectangle& bounds) const;
};
