// The words of the recipe language. Sources add to what a layer holds so far; treatments change it.
#pragma once
#include <span>

#include "sound/synthesis/sound_recipe.h"

// A step while it runs.
struct SoundCall {
  const SoundStep& step;
  SignalFrame& frame;

  const SoundArgument& Given(const char* name) const { return step.arguments.at(name); }
  float Number(const char* name) const { return Given(name).value.Draw(frame); }
  SignalCourse Trace(const char* name) const { return Given(name).value.Trace(frame); }
  const std::string& Text(const char* name) const { return Given(name).text; }
  // Differs left and right, which makes a stereo sound wide.
  Random ChanceOfChannel() const { return Random(NextSeed(frame.random) + 7919ull * frame.channel); }
};

struct SoundOperation {
  struct Parameter {
    std::string name;
    const char* standard = nullptr;  // as a recipe would write it; none where it must be given
    bool isText = false;
  };
  std::string_view name;
  std::vector<Parameter> parameters;
  void (*run)(Signal&, const SoundCall&);
};

std::span<const SoundOperation> SoundSources();
std::span<const SoundOperation> SoundTreatments();
