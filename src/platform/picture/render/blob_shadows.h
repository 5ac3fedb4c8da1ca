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
  std::vector<Corner> corners, grid;
  GlBuffer buffer = MakeBuffer();
  GlVertexArray array =
      MakeVertexArray(buffer, sizeof(Corner), {{3, GL_FLOAT, 0}, {4, GL_FLOAT, offsetof(Corner, at)}});

  struct Spot {
    vec3 middle, across, along;  // the last two: from the middle to its sides
    float darkness = 0;
    int cells = 2;  // each way
    bool isShadow = false;

    Ball Reach() const { return {middle, length(across + along)}; }
  };

  struct Floor {
    const Landscape* map;
    bool isThing = false;  // such as a bridge or a container

    float HeightAt(vec3 place, float withoutMap) const;
  };

  static Floor FloorUnder(vec3 foot, const Landscape* map);
  void Add(const View& view, const Figure& figure, const Landscape* map);
  void AddGrid(const Spot& spot, const Floor& floor);
  void AddCast(const View& view, const Figure& figure, Spot spot, const Floor& floor);
};
