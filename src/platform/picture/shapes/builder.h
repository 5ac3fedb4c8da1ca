// Carries out the recipe of a shape.
#pragma once
#include <string>
#include <vector>

#include "picture/recipes/recipe_book.h"
#include "picture/shapes/mesh_vertex.h"
#include "picture/shapes/trim.h"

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

// With a grain, in metres, all is left out that is hidden or finer than that.
BuiltShape BuildShape(const RecipeBook& book, const RecipeLine& recipe, Detail level, float grain);
MaterialTraits TraitsOf(const RecipeLine& material);
bool GoesOutInWreck(const RecipeLine& material);
