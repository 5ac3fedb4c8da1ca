/*
 * Plays clips on a ring of sources that are made as they are needed. A request is checked for a
 * sound and for distance, waits out its delay if it has one, and then takes the next source in
 * turn, cutting off what that one still plays. The player's own settings are the base, which each
 * clip's options scale or replace.
 */
#include "effects/sound_player.h"

#include "base/random.h"
#include "effects/distant_sound.h"
#include "objects/component_entry.h"
#include "sound/sound_source.h"

COMPONENT(SoundPlayer);

SoundPlayer& SoundPlayer::On(SceneObject& object) {
  SoundPlayer* present = object.Find<SoundPlayer>();
  return present ? *present : object.Add<SoundPlayer>();
}

void SoundPlayer::PlayAudioClip(const std::string& name, const ClipOptions& options) {
  if (!name.empty()) PlayAudioClip(Sound::Named(name), options);
}

void SoundPlayer::PlayAudioClip(const Asset<Sound>& sound, const ClipOptions& options) {
  constexpr float FullyPositional = .95f;
  if (!sound) return;
  // Distance is judged when the clip is asked for, not after its delay. A clip with a blend of .95
  // or less skips the test.
  if (options.spatialBlend.value_or(spatialBlend) > FullyPositional &&
      !CarriesToCamera(Object().Position(), minDistance * options.minDistanceMultiplier))
    return;
  if (options.delay > 0)
    After(options.delay, [this, sound, options] { PlayNow(sound, options); });
  else
    PlayNow(sound, options);
}

void SoundPlayer::PlayNow(const Asset<Sound>& sound, const ClipOptions& options) {
  SoundSource& source = NextSource();
  // The settings are copied afresh before the factors are applied; otherwise those of the voice's
  // last clip would pile up.
  static_cast<SoundSettings&>(source) = *this;
  source.sound = sound;
  source.isLooped = false;
  source.priority = options.priority;
  source.volume *= options.volume * Chance().Real(.9f, 1.1f);
  source.pitch *= options.pitch;
  source.minDistance *= options.minDistanceMultiplier;
  source.spatialBlend = options.spatialBlend.value_or(spatialBlend);
  source.group = options.group.value_or(group);
  source.Play();
}

// Sources lie on children, so that nobody who looks for the object's own source finds one of these.
SoundSource& SoundPlayer::NextSource() {
  const int usable = maxAudioSources < 0 ? voices : std::min(voices, maxAudioSources);
  // With 4 voices and a maximum of 2 the turns go 0, 1, 0, 1. Testing before use also catches a
  // limit that was lowered in between.
  if (audioSourceIndexToPlay >= usable) audioSourceIndexToPlay = 0;
  const size_t index = audioSourceIndexToPlay++;
  if (index >= audioSources.size()) audioSources.resize(index + 1);
  if (!audioSources[index]) audioSources[index] = Object().AddChild("Voice").Add<SoundSource>();
  return *audioSources[index];
}

void SoundPlayer::StopAllAudio() {
  // Clips that still wait for their delay have no voice yet and are not stopped here.
  for (SoundSource* source : audioSources)
    if (source) source->Stop();
}
