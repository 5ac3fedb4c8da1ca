// The land beyond a map's edge, out to the horizon.
#pragma once
#include "picture/maps/baked_ground.h"
#include "picture/maps/terrain.h"

FarLand MakeFarLand(const Terrain& terrain, bool fine);
