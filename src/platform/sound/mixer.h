// Decides in each frame which sounds are heard, and how. Voices go to what is loudest
// at the ears, where priority counts as up to 20 dB; the others run on unheard and come back
// in time. Without a device nothing is mixed, but sounds last as long.
#pragma once
#include "sound/sound.h"
#include "sound/sound_settings.h"

class SoundDevice;

class Mixer {
 public:
  static inline float volume = 1;      // of everything
  static inline bool isMuted = false;  // for a while, without touching the volume that the player set
  static float& VolumeOf(SoundGroup group);
  static inline SoundEcho loudEcho;  // for the group Loud, in place of the listener's

  // Sounds that belong to no object. They play once, to their end or that of their scene.
  static void PlayAt(const Asset<Sound>& sound, Vector3 place, const SoundSettings& settings = {},
                     float delay = 0);
  static void Play(const Asset<Sound>& sound, SoundGroup group = SoundGroup::Interface, float volume = 1);
  static void StopAll();
  static bool IsOpen();  // there is a device to hear them on

  static constexpr int MostHeard = 64;

  // For the frame loop.
  static void Open(std::unique_ptr<SoundDevice> device);  // with none, the game stays silent
  static void Mix();
  static void Close();
};
