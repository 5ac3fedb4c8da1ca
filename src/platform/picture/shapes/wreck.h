// Batters the solids of a living shape until they look like a wreck.
#pragma once
#include "picture/recipes/statement.h"
#include "picture/shapes/primitive.h"

struct WreckOptions {
  const RecipeLine& recipe;  // a `wreck`
  int charred, embers;       // materials inside of holes
  bool fine;                 // splits large faces so that holes get an outline
};

void Batter(std::vector<ShapeTriangles>& solids, const WreckOptions& options);
