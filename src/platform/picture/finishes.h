// What shapes, ground and effects are dressed in: surfaces, materials, paints, camos and sprites.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "objects/template.h"
#include "picture/coat.h"
#include "picture/surfaces/tile_sizes.h"

// A square picture of four bytes a pixel, lying in the pack.
struct TilePicture {
  std::string name;
  int size = 0;
  std::vector<std::span<const std::uint8_t>> copies;  // the whole, then each half as wide, down to one pixel
};

struct ShapeMaterial {
  std::string name;
  Vector3 color;
  int surface;  // among Finishes::surfaces
  float tile, normal, rough, metal, glow, wear, dust, tint, sheen, cover, flare, turf;
};

struct RobotPaint {
  std::string name;
  Vector3 main, second, accent, mark;
};

struct CamoCoat {
  enum Movement { Still, Run, Drift, Cycle, Open };
  std::string name;
  int picture;  // among Finishes::camoPictures; -1 for the one that leaves the paint as it is
  float tiles;  // a metre
  float roughness, metal, second;
  Vector3 light, sheenColor;
  Movement movement;
};

class Finishes {
 public:
  static constexpr size_t MostMaterials = 256;  // a vertex names its own in one byte
  static Asset<Finishes> All() { return Assets::Find<Finishes>("finishes"); }
  static Asset<Finishes> Load(const std::string& name);

  std::vector<TilePicture> surfaces;      // slope in x and y, shade (128 neutral), mask
  size_t wornSurfaces = 0;                // the first of them, which robots are made of
  std::vector<TilePicture> camoPictures;  // root of the colour; how it glows, moves or opens
  std::vector<TilePicture> sprites;       // slope in x and y, noise for heat, cover
  std::vector<ShapeMaterial> materials;
  std::vector<RobotPaint> paints;
  std::vector<CamoCoat> camos;

  RobotPaint PaintOf(const Coat& coat) const;  // with the coat's own colour, if it has one

  // In any of the lists above; -1 where the name is not in it.
  static int IndexIn(const auto& list, std::string_view name) {
    for (size_t i = 0; i < list.size(); i++)
      if (list[i].name == name) return static_cast<int>(i);
    return -1;
  }
};
