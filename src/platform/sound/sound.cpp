#include "sound/sound.h"

#include "base/content.h"
#include "base/parcel.h"
#include "base/random.h"
#include "sound/synthesis/baked_sound.h"

std::vector<std::string> Sound::Names() {
  std::vector<std::string> names;
  for (const std::string_view entry : Content::All().NamesIn("sounds"))
    names.emplace_back(entry.substr(entry.find('/') + 1));
  return names;
}

Asset<Sound> Sound::Load(const std::string& name) {
  ParcelReader parcel(Content::All().Find("sounds/" + name).value_or(""));
  BakedSound baked;
  parcel.Take(baked);
  auto sound = std::make_shared<Sound>();
  sound->name = name;
  sound->channels = baked.channels;
  sound->loops = baked.loops;
  sound->level = FromDecibels(baked.loudness);
  for (int i = 0; i < baked.variants && parcel.IsWhole(); i++)
    sound->variants.push_back(parcel.View<std::int16_t>());
  return parcel.IsWhole() ? sound : nullptr;
}

float Sound::Seconds(int variant) const {
  return static_cast<float>(variants[variant].size()) / channels / SampleRate;
}

int Sound::NextVariant() const {
  static Random chance;  // of its own, so that what is heard has no bearing on how a match goes
  const int count = static_cast<int>(variants.size());
  return lastVariant = (lastVariant + chance.Whole(1, count)) % count;
}
