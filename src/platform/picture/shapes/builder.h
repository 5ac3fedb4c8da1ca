// Carries out the recipe of a shape.
#pragma once
#include <string>
#include <vector>

#include "picture/recipes/recipe_book.h"
#include "picture/shapes/mesh_vertex.h"
#include "picture/shapes/primitive.h"

struct BuiltShape {
  struct Anchor {
    std::string name, under;
    mat4 pose;
    int piece;
  };
  struct Piece {
    std::string model, anchor;
    mat4 pose;
    int parent;
  };
  ShapeTriangles triangles;
  std::vector<Anchor> anchors;
  std::vector<Piece> pieces;
  std::vector<std::string> materials;
  bool isWreck = false;
};

// With a budget, the smallest solids are left out until no more triangles remain.
BuiltShape BuildShape(const RecipeBook& book, const RecipeLine& recipe, Detail level, int budget = 0);
bool GoesOutInWreck(const RecipeLine& material);
