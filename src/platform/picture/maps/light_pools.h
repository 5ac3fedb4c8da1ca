// What glows on a map's things lights the ground round them. Painted into the ground's colour at load, so
// that it costs a frame nothing, however many there are.
#pragma once
#include "picture/landscape.h"

void PaintLightPools(GroundPicture& picture, const Landscape& map);
