// The voices and effects of OpenAL. It places and filters
// as it is told; distance and movement are in hearing.h.
#pragma once
#include <memory>
#include <span>

#include "sound/sound_settings.h"

struct Playback;

class SoundDevice {
 public:
  static std::unique_ptr<SoundDevice> OpenSpeakers();  // none where the machine has none, which is said once
  static std::unique_ptr<SoundDevice> OpenLoopback();  // mixes only when it is asked to Render
  virtual ~SoundDevice() = default;

  // What is changed between these two is heard together.
  virtual void BeginChanges(float secondsPassed) = 0;
  virtual void EndChanges() = 0;

  virtual void Start(Playback& playback) = 0;  // gives it a voice
  virtual void Adjust(const Playback& playback) = 0;
  // The device plays a little behind the game, so a sound that has ended here may still have to run out.
  virtual void Release(int voice, bool letsRunOut) = 0;
  virtual void SetSurroundings(Reverb reverb, const SoundEcho& echo, const SoundEcho& loudEcho) = 0;

  // As when a headset is pulled out: it will never sound again, and another has to be opened.
  virtual bool IsLost() const { return false; }

  virtual void Render(std::span<float> leftAndRight) = 0;
};
