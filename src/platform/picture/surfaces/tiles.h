// Pictures that tile, drawn from recipes. Finishes says what their four bytes a pixel mean.
#pragma once
#include <cstdint>
#include <vector>

#include "picture/recipes/statement.h"
#include "picture/surfaces/tile_sizes.h"

std::vector<std::uint8_t> DrawSurface(const RecipeLine& recipe);
std::vector<std::uint8_t> DrawCamo(const RecipeLine& recipe);
std::vector<std::uint8_t> DrawSprite(const RecipeLine& recipe);

// Made here, since a software renderer takes a third of a second for them at each start.
std::string WithSmallerCopies(const std::vector<std::uint8_t>& square);
