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
  std::vector<SolidRange> solids;  // each closed and turned outwards, marks aside; none once it is trimmed
  std::vector<Anchor> anchors;
  std::vector<Piece> pieces;
  std::vector<std::string> materials;
  bool isWreck = false;
};

// Of lean shapes, in metres: about a pixel where a level comes into use.
constexpr float Grains[DetailCount] = {.0025f, .02f, .031f};

// With a grain, curves and outlines are no finer than that.
BuiltShape BuildShape(const RecipeBook& book, const RecipeLine& recipe, Detail level, float grain);
// Leaves out what is hidden or too small for the grain.
void TrimShape(const RecipeBook& book, const RecipeLine& recipe, float grain, BuiltShape& shape);
MaterialTraits TraitsOf(const RecipeLine& material);
bool GoesOutInWreck(const RecipeLine& material);
