// Makes a shape ready to draw: three levels of detail, with baked shade.
#pragma once
#include "base/pack.h"
#include "picture/recipes/recipe_book.h"

std::string ModelIngredients(const RecipeBook& book, const RecipeLine& recipe);
// Where something moves, also the model without it.
void BakeModel(const RecipeBook& book, const RecipeLine& recipe, Pack& result);
