// From a recipe to samples. What can't be rendered throws a BakeError.
#pragma once
#include "sound/synthesis/sound_recipe.h"

// One channel, at whatever level it comes to.
Signal MixLayers(const SoundRecipe& recipe, int variant, int channel, float note);
// All channels, trimmed, as loud as the recipe says, with peaks below -1 dB.
std::vector<Signal> RenderSound(const SoundRecipe& recipe, int variant);
