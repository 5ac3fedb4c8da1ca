// The lamps of a picture. Each thing that is drawn takes the few that shine on it most.
#pragma once
#include <functional>
#include <vector>

#include "picture/render/matrices.h"
#include "picture/render/world_pass.h"

struct LampChoice {
  static constexpr int Most = 4;  // as in lamps.glsl
  int count = 0;
  std::array<std::uint16_t, Most> numbers{};
  bool operator==(const LampChoice&) const = default;
};

class Lamps {
 public:
  void Gather(const WorldPass& pass);
  LampChoice ShiningOn(const Ball& ball) const;
  LampChoice ShiningOn(const Box& box) const;  // finds out more exactly, for what is large
  void Hand(const LampChoice& choice) const;   // to the program in use

 private:
  struct Shining {
    Ball reach;
    float weight;  // how much one would miss it
    std::array<vec4, 3> values;
  };
  std::vector<Shining> all;  // the weightiest first
  int atOnce = 0;

  LampChoice ChooseThose(const std::function<bool(const Shining&)>& reach) const;
};
