// What the ground looks like from above.
#pragma once
#include "picture/maps/baked_ground.h"
#include "picture/maps/terrain.h"

GroundPicture PaintGround(const Terrain& terrain);

// Colour of the land beyond the map, and its share of rock.
vec4 FarGroundColor(const Terrain& terrain, vec2 place, float height, float meanHeight, float slope);
