#include "sound/synthesis/sound_baker.h"

#include "base/parcel.h"
#include "sound/synthesis/rendering.h"

static std::vector<std::int16_t> Interleaved(const std::vector<Signal>& channels) {
  std::vector<std::int16_t> samples;
  for (size_t t = 0; t < channels[0].size(); t++)
    for (const Signal& channel : channels)
      samples.push_back(static_cast<std::int16_t>(std::lround(channel[t] * INT16_MAX)));
  return samples;
}

static void BakeSound(const SoundRecipe& recipe, Pack& result) {
  ParcelWriter parcel;
  parcel.Put(BakedSound{recipe.variants, recipe.isStereo ? 2 : 1, recipe.loops, recipe.loudness});
  for (int variant = 0; variant < recipe.variants; variant++)
    parcel.Put(Interleaved(RenderSound(recipe, variant)));
  result.Add("sounds/" + recipe.name, std::move(parcel.bytes));
}

std::vector<BakeJob> PlanSounds(const std::vector<BakeSource>& sources) {
  std::vector<std::shared_ptr<SoundRecipe>> recipes = ReadSoundRecipes(sources);
  // Long ones first, so that no core is left alone with one at the end.
  std::ranges::stable_sort(recipes, std::greater(), &SoundRecipe::length);
  std::vector<BakeJob> jobs;
  for (const auto& recipe : recipes)
    if (!recipe->isInstrument)
      jobs.push_back({recipe->words,
                      {"platform/sound/synthesis", "platform/base/random.cpp"},
                      [recipe](Pack& result) { BakeSound(*recipe, result); }});
  return jobs;
}

static const bool isEntered = Baker::Enter({{".sound"}, PlanSounds});
