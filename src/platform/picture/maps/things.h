// Everything that stands on a map: houses, walls, bridges, stones.
#pragma once
#include "picture/maps/baked_ground.h"
#include "picture/maps/terrain.h"

std::vector<MapThing> PlaceThings(const Terrain& terrain, const std::vector<RecipeLine>& recipe);
