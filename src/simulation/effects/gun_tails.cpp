/*
 * Plays an echo after a shot, with volume and delay taken from the current reverb preset. Play
 * takes the next source of a ring, so earlier echoes go on until their source's turn comes again.
 */
#include "effects/gun_tails.h"

#include "base/random.h"
#include "effects/reverb_calculator.h"
#include "objects/component_entry.h"
#include "sound/sound_source.h"
#include "tuning/game_audio_settings.h"

COMPONENT(GunTails);

SoundSource& GunTails::GetNextAudioSource() {
  // At least one source, or the remainder below would divide by zero. With 16 voices, the 17th
  // echo reuses the first one's source.
  audioSources.resize(std::max(1, voices));
  nextAudioSourceIndex = (nextAudioSourceIndex + 1) % audioSources.size();
  Ref<SoundSource>& next = audioSources[nextAudioSourceIndex];
  if (!next) next = Object().AddChild("Tail").Add<SoundSource>();
  return *next;
}

void GunTails::Play(const Pose& muzzle, bool explosive, float volume) {
  constexpr float Ahead = 20, Carries = 40;
  const Clips& clips = explosive ? explosiveGunTailClips : gunTailClips;
  // Before a source is taken, so that a missing set of clips does not cut off an echo still
  // sounding.
  if (clips.empty()) return;
  const ReverbRow& land = ReverbCalculator::CurrentReverbPreset();
  SoundSource& tail = GetNextAudioSource();
  tail.Object().MoveTo(muzzle * (Forward * Ahead));
  tail.sound = OneOf(clips);
  tail.minDistance = Carries;
  tail.pitch = Chance().Real(.98f, 1.02f);
  tail.volume = volume * land.gunTailVolumeMultiplier * Chance().Real(.9f, 1.1f);
  tail.PlayAfter(land.gunTailDelayAdd);
}
