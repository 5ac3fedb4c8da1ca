// Pixels along a side of the pictures that recipes draw.
#pragma once

constexpr int SurfaceSize = 512, CamoSize = 256, SpriteSize = 128;
