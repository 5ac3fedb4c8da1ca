// Map recipes as one flat list: groups are laid into the map's frame, levels on the map that they stand on.
#pragma once
#include "picture/recipes/recipe_book.h"

std::vector<RecipeLine> FlatMap(const RecipeBook& book, const std::string& name);

// Light and places: a line that leaves the ground and its things as they are.
bool IsMapRecord(const RecipeLine& line);
