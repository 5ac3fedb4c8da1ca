// Made of nothing but sums and products, so that they come out alike on every machine. The system's own may
// differ in the last digit, and erosion turns that into metres.
#pragma once

float ExactSine(float radians);
float ExactCosine(float radians);
float ExactExp(float power);
float ExactCubeRoot(float value);
float ExactPower(float base, float power);  // of a base that is not negative
