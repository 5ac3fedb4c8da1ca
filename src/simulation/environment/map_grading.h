// Turns the rows of MapSettings and the recipes of colour cubes into the grading of a camera.
#pragma once
#include <string_view>

#include "picture/grading.h"

// "DefaultLUTCube" stands in for a name that has no recipe.
Asset<ColorCube> CubeNamed(std::string_view name);

// Sets cube, exposure, contrast and saturation by the row of a scene or a state, such as "Death".
void GradeAs(std::string_view rowName, Grading& grading);
