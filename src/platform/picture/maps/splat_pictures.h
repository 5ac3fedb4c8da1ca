// How much of each cover lies where on a map.
#pragma once
#include "picture/maps/baked_ground.h"
#include "picture/maps/terrain.h"

SplatPictures PaintSplats(const Terrain& terrain, const GroundPicture& picture);
