// Every object is on one layer; casts, contacts and cameras choose by them. content/layers.json names them.
#pragma once
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "base/members.h"

using LayerMask = std::uint32_t;  // a bit for each layer
constexpr LayerMask AllLayers = ~0u;

struct Layer {
  MEMBERS(Layer);
  FIELD(std::string, name);
  FIELD(std::vector<std::string>, passes);  // layers that it doesn't collide with
  FIELD(bool, passesAll) = false;
};

class Layers {
 public:
  static const std::vector<Layer>& All();    // in the order of their numbers
  static int Number(std::string_view name);  // -1 where there is no such layer
  static LayerMask Mask(std::initializer_list<std::string_view> names);
};
