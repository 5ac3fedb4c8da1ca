// Sums on plain numbers that have an answer for zero too.
#pragma once

// Zero counts as positive.
constexpr float SignOf(float value) {
  return value < 0 ? -1 : 1;
}
// Tuning and scales may hold a zero anywhere, and a NaN in a place or a velocity loses its object for good.
constexpr float Ratio(float value, float whole) {
  return whole == 0 ? 0 : value / whole;
}
