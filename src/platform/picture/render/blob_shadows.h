// Blob shadows: the dark ground under figures. Without it they seem to float, most of all in the shade.
#pragma once
#include "picture/render/view.h"

class Figure;
class Landscape;

class BlobShadows {
 public:
  void Draw(const View& view, const Landscape* map);

 private:
  struct Corner {
    vec3 place;
    vec4 at;  // as in spot.vert
  };
  std::vector<Corner> corners;
  GlBuffer buffer = MakeBuffer();
  GlVertexArray array =
      MakeVertexArray(buffer, sizeof(Corner), {{3, GL_FLOAT, 0}, {4, GL_FLOAT, offsetof(Corner, at)}});

  struct Spot {
    vec3 middle, across, along;  // the last two: from the middle to its sides
    float darkness;
    int cells;  // each way
    bool isShadow = false;

    Ball Reach() const { return {middle, length(across + along)}; }
  };

  void Add(const View& view, const Figure& figure, const Landscape* map);
  void AddGrid(const Spot& spot, const Landscape* map);
  void AddCast(const View& view, const Figure& figure, Spot spot, const Landscape* map);
};
