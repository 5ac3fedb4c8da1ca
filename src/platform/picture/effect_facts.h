// What the game may know of an effect and of a kind of ground, besides how they look.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/space.h"

struct EffectFacts {
  static const EffectFacts* Find(std::string_view name);  // good for as long as the pack is
  static const EffectFacts* OfKind(int kind);
  static std::vector<const EffectFacts*> All();

  std::string name;
  std::optional<int> item;  // the number under which it is a decal
  std::optional<int> kind;  // the number under which weapons and peers know it
  int pool = 0;             // how many of it play at once; 0: any
  std::string sound;
  float light = 0;  // metres that its flash lights
  Color lightColor{};
  bool isLightTinted = false;  // by the main tint
  float seconds = 0;           // until nothing of it is left; for an endless one, counted from its stop
  bool isEndless = false;
};

struct GroundKind {
  static const GroundKind* Find(std::string_view name);

  std::string name, material;
  Color dust;
  float dustSize, dustCount;  // factors
  float grip, speed;          // factors on wheels that stand on it
  std::optional<float> skidSpeed;
};
