/*
 * Writes numbers, vectors and flags as short text, the vectors through Fixed in brackets.
 */
#include "overlays/readings.h"

#include <cmath>
#include <cstdio>

#include "base/text.h"

std::string Reading(float number) {
  if (std::isnan(number)) return "NaN";
  char text[32];
  // Adding zero turns -0 into 0, or it would print as "-0".
  std::snprintf(text, sizeof text, "%.7G", number + 0.f);
  return text;
}

std::string Reading(Vector2 value) {
  return Text("(", Fixed(value.x, 2), ", ", Fixed(value.y, 2), ")");
}

std::string Reading(Vector3 value, int places) {
  return Text("(", Fixed(value.x, places), ", ", Fixed(value.y, places), ", ", Fixed(value.z, places), ")");
}

std::string Reading(bool value) {
  return TrueOrFalse(value);
}
