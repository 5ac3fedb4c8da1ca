// Bakes what takes long about a map: heights, things, the picture from above and the land beyond.
#pragma once
#include "base/pack.h"
#include "picture/recipes/statement.h"

void BakeGround(const std::vector<RecipeLine>& recipe, const std::string& entry, Pack& result);
