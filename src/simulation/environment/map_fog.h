// The air of a map, from its row of MapSettings and the SceneLUT of its scene.
#pragma once
#include "picture/surroundings.h"

struct MapInfo;
class SceneLUT;

void SetAir(const MapInfo& row, const SceneLUT* scene, Lighting& light);  // leaves the clouds
