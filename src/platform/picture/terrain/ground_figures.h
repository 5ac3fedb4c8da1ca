// What the squares of a large map's ground cost, and how they behave, for whoever works on it.
#pragma once
#include <vector>

#include "base/space.h"

struct GroundFigures {
  int DEBUG_UsedTilesCount = 0, DEBUG_TotalTilesRendered = 0;
  float DEBUG_TextureMemoryUsedMegaBytes = 0;
  float DEBUG_TextureSimulatedETC1MemoryUsedMegaBytes = 0;  // if the tiles were compressed
  int squaresDrawn = 0;

  // Those that a small map's ground should have now, or a large one's has, while somebody asks for them.
  struct Tile {
    Vector2 pos;  // its middle
    float size;
    int color;  // of four: a small map's tell which quarter it is of the next larger tile
  };
  bool instantiate = false;
  std::vector<Tile> tiles;

  bool Simulate60FPS = true;  // new tiles come at most so often, however quick the frames are
  bool Iterate = true;        // squares split and merge as the eye moves

  static GroundFigures current;
};
