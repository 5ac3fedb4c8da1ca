// Small recipes (materials, looks, places, effects) go into the pack as text and are read when they are
// loaded. The bake reads them too, so that a mistake stops the build. All throw BakeError.
#pragma once
#include <string>
#include <vector>

#include "picture/recipes/statement.h"

class Finishes;
class Landscape;

void ReadFinishes(const std::vector<RecipeLine>& recipe, Finishes& finishes);  // its pictures get only names
void ReadMapRecords(const std::vector<RecipeLine>& recipe, Landscape& landscape);
