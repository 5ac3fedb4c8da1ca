// What a dropped gun takes with it, as it travels in remote calls.
#pragma once
#include "base/value.h"

struct WeaponData {
  int shotsRemaining = 0;

  std::vector<Value> ToData() const { return {shotsRemaining}; }
  static std::optional<WeaponData> FromData(const std::vector<Value>& data) {
    const std::optional<int> shots = data.empty() ? std::nullopt : data.front().As<int>();
    return shots ? std::optional(WeaponData{*shots}) : std::nullopt;
  }
};
