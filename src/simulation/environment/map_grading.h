// Turns the rows of MapSettings and the recipes of colour cubes into the grading of a camera.
#pragma once
#include <string_view>

#include "picture/grading.h"

struct MapInfo;

// From tuning/ColourCubes.json or content/cubes/; "DefaultLUTCube" stands in for one that is in neither. In
// some painted strips, green grows upwards.
Asset<ColorCube> CubeNamed(std::string_view name, bool greenGrowsUpwards = false);

// Sets cube, exposure, contrast and saturation by the row of a scene or a state, such as "Death".
void GradeAs(const MapInfo& row, Grading& grading);
