// What the squares of a large map's ground cost, and how they behave, for whoever works on it.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "picture/maps/baked_ground.h"

struct GroundFigures {
  int DEBUG_UsedTilesCount = 0, DEBUG_TotalTilesRendered = 0;
  float DEBUG_TextureMemoryUsedMegaBytes = 0;
  float DEBUG_TextureSimulatedETC1MemoryUsedMegaBytes = 0;  // if the tiles were compressed
  int squaresDrawn = 0;

  // Those that a small map's ground should have now, or a large one's has, while somebody asks for them.
  struct Tile {
    Vector2 pos;  // its middle
    float size;
    int color;         // of four: a small map's tell which quarter it is of the next larger tile
    std::string name;  // of a small map's: its slice, whether it is drawn, and that of the next larger tile
  };
  bool instantiate = false;
  std::vector<Tile> tiles;

  bool Simulate60FPS = true;  // new tiles come at most so often, however quick the frames are
  bool Iterate = true;        // squares split and merge as the eye moves

  // Instead of the ground, only where one of its layers lies: always another one after the next click.
  bool showsOneLayer = false;
  int texIndex = 0;
  std::optional<int> OnlyLayer() const {
    return showsOneLayer ? std::optional(texIndex % int(GroundCover::Count)) : std::nullopt;
  }

  static GroundFigures current;
};
