// What the squares of a large map's ground cost, for whoever works on it.
#pragma once
#include <vector>

#include "base/space.h"

struct GroundFigures {
  int DEBUG_UsedTilesCount = 0, DEBUG_TotalTilesRendered = 0;
  float DEBUG_TextureMemoryUsedMegaBytes = 0;
  int squaresDrawn = 0;

  // The tiles that a small map's ground should have now, while somebody asks for them.
  struct Tile {
    Vector2 pos;  // its middle
    float size;
    int numberAmongSiblings;
  };
  bool instantiate = false;
  std::vector<Tile> tiles;

  static GroundFigures current;
};
