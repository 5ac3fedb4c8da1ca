// All effects and kinds of ground, as numbers.
#pragma once
#include "picture/effect_facts.h"
#include "picture/effects/system.h"
#include "picture/finishes.h"

struct EffectRecipe : EffectFacts {
  std::vector<ParticleSystem> systems;  // with those of the effect that it builds on
  float longestRibbon = 0;              // in seconds
  std::optional<vec3> beamEnd;          // of its arcs
};

class EffectBook {
 public:
  EffectBook(const std::vector<RecipeLine>& recipe, const Finishes& finishes);  // throws BakeError
  static const EffectBook& All();                                               // of the pack in use

  std::map<std::string, EffectRecipe, std::less<>> effects;
  std::vector<GroundKind> grounds;
  int SpriteNamed(const std::string& name) const;  // the first for an unknown name, with a warning
  const std::string& SpriteName(int number) const { return sprites[number].name; }

 private:
  std::vector<TilePicture> sprites;
};
