// What the squares of a large map's ground cost, for whoever works on it.
#pragma once

struct GroundFigures {
  int DEBUG_UsedTilesCount = 0, DEBUG_TotalTilesRendered = 0;
  float DEBUG_TextureMemoryUsedMegaBytes = 0;
  int squaresDrawn = 0;

  static GroundFigures current;
};
