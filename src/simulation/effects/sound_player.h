// Plays the short sounds of its object on a few voices in turn, so that a new one spares the one before.
// Its own settings (group, distance, filters) hold for every clip.
#pragma once
#include "objects/component.h"
#include "sound/sound.h"
#include "sound/sound_settings.h"

class SoundSource;

struct ClipOptions {
  int priority = 128;  // lower is more important
  float volume = 1;    // varies by a tenth
  float pitch = 1;
  std::optional<float> spatialBlend{};  // else the player's
  float minDistanceMultiplier = 1;
  float delay = 0;
  std::optional<SoundGroup> group{};  // else the player's
};

class SoundPlayer : public Component, public SoundSettings {
  MEMBERS(SoundPlayer, SoundSettings);
  FIELD(int, voices) = 4;
  int maxAudioSources = -1;  // fewer voices, for what is far away; negative: all

  static SoundPlayer& On(SceneObject& object);  // adds one where there is none

  // A missing sound, and one that is too far away to be heard, is passed over.
  void PlayAudioClip(const Asset<Sound>& sound, const ClipOptions& options = {});
  void PlayAudioClip(const std::string& name, const ClipOptions& options = {});
  void StopAllAudio();

 private:
  std::vector<Ref<SoundSource>> audioSources;
  int audioSourceIndexToPlay = 0;

  void PlayNow(const Asset<Sound>& sound, const ClipOptions& options);
  SoundSource& NextSource();
};
