// Without dark ground round their feet, houses seem to
// float. Done at load: a changed house bakes no map anew.
#pragma once
#include "picture/maps/baked_ground.h"

void DarkenAroundThings(GroundPicture& picture, float mapSize, const std::vector<MapThing>& things);
