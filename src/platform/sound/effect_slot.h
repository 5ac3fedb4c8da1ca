// A reverb or an echo in the open device, which voices send to. One that is off costs nothing.
#pragma once
#include "sound/sound_settings.h"

class EffectSlot {
 public:
  EffectSlot();
  ~EffectSlot();
  EffectSlot(const EffectSlot&) = delete;

  void Set(Reverb wanted);
  float DryMix() const { return isOn ? echo.dryMix : 1; }  // of what is sent to it
  void Set(const SoundEcho& wanted);
  int Target() const { return isOn ? static_cast<int>(slot) : 0; }  // for a voice's send

 private:
  unsigned slot = 0, effect = 0;
  bool isOn = false;
  Reverb reverb = Reverb::Off;
  SoundEcho echo;
  void Apply(float gain);
};
