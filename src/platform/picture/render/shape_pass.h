// Draws shapes: those of visuals and commands, and the things of a map.
#pragma once
#include "picture/render/shape_calls.h"
#include "picture/render/view.h"

struct PlacedShape {
  PlacedShape(GpuCache& gpuCache, const Asset<Model>& model, const mat4& pose);

  const Model* model;
  CardShape* shape;
  mat4 pose;
  Ball ball;
  bool isMirrored;
};

struct ShadedShape : PlacedShape {
  CoatUniforms uniforms;
};

class Figure;
class Visual;

class ShapePass {
 public:
  struct Outlined {
    CardTriangles triangles;
    mat4 pose;
    Ball ball;
    Color color;
  };

  void Gather(const View& view, GpuCache& gpuCache, std::span<const ShadedShape> things);
  void DrawShadows() const { casters.DrawSolids(); }
  void DrawSolid(const View& view, SceneDepth depth) const;
  void DrawFilms(const View& view) const;       // glass, and the blur of rotors
  void DrawSeeThrough(const View& view) const;  // whole shapes whose coat is not opaque
  std::span<const Outlined> AllOutlined() const { return outlined; }

 private:
  struct FigurePiece : PlacedShape {
    Figure* figure;
    CardShape::Piece AsPiece() const { return {model, isMirrored}; }
  };
  struct Combined {
    Ref<Figure> figure;  // also while it is hidden, since it may come round the corner again
    CardShape shape;
  };
  ShapeCalls opaque, seeThrough, casters;
  std::vector<Outlined> outlined;
  std::vector<FigurePiece> pieces;  // of the figures that are combined
  std::vector<CardPose> bones;
  std::unordered_map<const Figure*, Combined> combined;
  bool joinsAll = false;  // in this frame; else only so many
  size_t verticesToJoin = 0;
  std::int64_t lastFrame = -10;
  ShapePictures usual;

  void AddVisual(const View& view, GpuCache& gpuCache, const Visual& visual);
  void AddFigures(const View& view, GpuCache& gpuCache);
  void AddFigure(const View& view, GpuCache& gpuCache, std::span<const FigurePiece> own);
  void AddPieces(const View& view, std::span<const FigurePiece> own, const CoatUniforms& uniforms,
                 Detail detail);
  CardShape& CombinationOf(const GpuCache& gpuCache, std::span<const FigurePiece> own);
  void AddOrders(const View& view, GpuCache& gpuCache);
  void AddEveryLook(const View& view);
  void Add(const View& view, const PlacedShape& placed, const CoatUniforms& uniforms, Detail detail,
           bool castsShadow);
  void AddShadow(const View& view, const PlacedShape& placed, const CoatUniforms& uniforms, Detail detail);
  ShapeCalls& CallsFor(const CoatUniforms& uniforms) { return uniforms.Opacity() < 1 ? seeThrough : opaque; }
};
