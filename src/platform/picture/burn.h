// How burnt a shape looks, from 0 to 1.
#pragma once
#include "picture/coat.h"
#include "picture/model.h"

constexpr float BurnOfWrecks = .8f;

inline float BurnOf(const Coat& coat, const Model& model) {
  return std::max(coat.burn, model.isWreck ? BurnOfWrecks : 0);
}

constexpr bool IsBurntOut(float burn) {
  return burn >= BurnOfWrecks;
}
