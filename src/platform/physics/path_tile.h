// Inside of physics: turns the obstacles on one square of the map into polygons to drive on.
#pragma once
#include "physics/collider_form.h"
#include "physics/paths.h"

constexpr int CellsPerPathTile = 96;

struct PathTileData {
  unsigned char* bytes = nullptr;  // for Detour to own; none where there is nothing to drive on
  int size = 0;
};

// May run on any thread.
PathTileData BuildPathTile(std::span<const PlacedForm> obstacles, const PathSettings& settings,
                           const Box& map, int column, int row);
