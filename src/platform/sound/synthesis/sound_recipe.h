// Sounds as content/sounds/ describes them. The language is in docs/sounds.md.
#pragma once
#include <map>
#include <memory>

#include "base/bake.h"
#include "sound/synthesis/sound_value.h"

struct SoundOperation;
struct SoundRecipe;

struct SoundArgument {
  SoundValue value;
  std::string text;
};

struct SoundStep {
  const SoundOperation* operation;
  std::string file;
  int line;
  std::map<std::string, SoundArgument> arguments;
  std::shared_ptr<const SoundRecipe> instrument;  // of a tune
};

struct SoundLayer {
  std::string name;
  SoundValue at;  // seconds after the sound's start
  std::uint64_t seed = 0;
  std::vector<SoundStep> steps;
};

struct SoundRecipe {
  std::string name, file;
  int line = 0;
  std::string words;  // all that it is made from, with those of its parent and its instruments
  int variants = 1;
  float length = 1;  // seconds; a sound that ends is cut where it has died away
  bool loops = false, isStereo = false, isInstrument = false;
  float note = 220;      // Hz, what 1n means
  float loudness = -20;  // LUFS
  std::vector<SoundLayer> layers;
  SoundLayer mix;
};

// A recipe may name those before it, also in earlier files. Throws a BakeError.
std::vector<std::shared_ptr<SoundRecipe>> ReadSoundRecipes(const std::vector<BakeSource>& sources);
