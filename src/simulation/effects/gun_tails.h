// The echoes that the land throws back of the own shots, on a ring of sources, so that a burst rings on.
#pragma once
#include <vector>

#include "objects/component.h"
#include "sound/sound.h"

class SoundSource;

class GunTails : public Component {
  MEMBERS(GunTails);
  using Clips = std::vector<Asset<Sound>>;
  FIELD(Clips, gunTailClips);
  FIELD(Clips, explosiveGunTailClips);
  FIELD(int, voices) = 16;
  static inline Ref<GunTails> Instance;  // none outside a match

  // After what the surroundings delay it by.
  void Play(const Pose& muzzle, bool explosive, float volume);

 private:
  std::vector<Ref<SoundSource>> audioSources;
  size_t nextAudioSourceIndex = 0;

  void Created() override { Instance = this; }
  SoundSource& GetNextAudioSource();
};
