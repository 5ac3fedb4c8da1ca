#include "sound/playback.h"

std::vector<Playback>& Playback::All() {
  static std::vector<Playback> all;
  return all;
}

Playback& Playback::Begin(const Asset<Sound>& sound, const SoundSettings& settings) {
  return All().emplace_back(Playback{
      .sound = sound, .variant = sound->NextVariant(), .group = settings.group, .settings = settings});
}

void Playback::Advance(float seconds) {
  isOver |= !source && !scene && settings.spatialBlend > 0;
  if (std::exchange(isNew, false) || isPaused || isOver) return;
  if (delay > 0) {
    delay -= seconds;
    return;
  }
  time += seconds * PlayablePitch(source ? source->pitch : settings.pitch);
  const float length = sound->Seconds(variant);
  if (time < length) return;
  if (isLooped)
    time = std::fmod(time, length);
  else
    isOver = hasRunOut = true;
}
