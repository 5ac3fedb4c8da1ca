// Noise that looks the same on every machine: everything follows from whole numbers.
#pragma once
#include "picture/recipes/maths.h"

float Hashed(int x, int y, int z = 0);  // 0 to 1, the same for the same numbers

// Smooth noise, 0 to 1. With a period it repeats after so many cells, so that pictures tile.
float ValueNoise(vec2 point, int period = 0, int seed = 0);

// Several layers of noise, each twice as fine and `gain` times as strong as the one before.
float LayeredNoise(vec2 point, int layers, int period = 0, int seed = 0, float gain = .5f);
float LayeredNoise(vec2 point, int layers, ivec2 periods, int seed,
                   float gain);  // repeats differently each way

float RidgedNoise(vec2 point, int layers, int seed = 0);  // sharp crests, for mountains
float SpaceNoise(vec3 point, int seed = 0);
