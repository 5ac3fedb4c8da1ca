#include "sound/effect_slot.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/efx-presets.h>
#include <AL/efx.h>

#include "base/easing.h"

static EFXEAXREVERBPROPERTIES PropertiesOf(Reverb reverb) {
  switch (reverb) {
    case Reverb::Room:
      return EFX_REVERB_PRESET_ROOM;
    case Reverb::Cave:
      return EFX_REVERB_PRESET_CAVE;
    case Reverb::Arena:
      return EFX_REVERB_PRESET_ARENA;
    case Reverb::Hangar:
      return EFX_REVERB_PRESET_HANGAR;
    case Reverb::Hallway:
      return EFX_REVERB_PRESET_HALLWAY;
    case Reverb::Alley:
      return EFX_REVERB_PRESET_ALLEY;
    case Reverb::Forest:
      return EFX_REVERB_PRESET_FOREST;
    case Reverb::City:
      return EFX_REVERB_PRESET_CITY;
    case Reverb::Mountains:
      return EFX_REVERB_PRESET_MOUNTAINS;
    case Reverb::Quarry:
      return EFX_REVERB_PRESET_QUARRY;
    case Reverb::Plain:
      return EFX_REVERB_PRESET_PLAIN;
    case Reverb::Underwater:
      return EFX_REVERB_PRESET_UNDERWATER;
    default:
      return EFX_REVERB_PRESET_GENERIC;
  }
}

EffectSlot::EffectSlot() {
  alGenAuxiliaryEffectSlots(1, &slot);
  alGenEffects(1, &effect);
}

EffectSlot::~EffectSlot() {
  alDeleteAuxiliaryEffectSlots(1, &slot);
  alDeleteEffects(1, &effect);
}

void EffectSlot::Apply(float gain) {
  isOn = gain > 0;
  alAuxiliaryEffectSloti(slot, AL_EFFECTSLOT_EFFECT, isOn ? static_cast<ALint>(effect) : AL_EFFECT_NULL);
  alAuxiliaryEffectSlotf(slot, AL_EFFECTSLOT_GAIN, Clamp01(gain));
}

void EffectSlot::Set(Reverb wanted) {
  if (std::exchange(reverb, wanted) == wanted) return;
  const EFXEAXREVERBPROPERTIES room = PropertiesOf(reverb);
  alEffecti(effect, AL_EFFECT_TYPE, AL_EFFECT_REVERB);
  alEffectf(effect, AL_REVERB_DENSITY, room.flDensity);
  alEffectf(effect, AL_REVERB_DIFFUSION, room.flDiffusion);
  alEffectf(effect, AL_REVERB_GAIN, room.flGain);
  alEffectf(effect, AL_REVERB_GAINHF, room.flGainHF);
  alEffectf(effect, AL_REVERB_DECAY_TIME, room.flDecayTime);
  alEffectf(effect, AL_REVERB_DECAY_HFRATIO, room.flDecayHFRatio);
  alEffectf(effect, AL_REVERB_REFLECTIONS_GAIN, room.flReflectionsGain);
  alEffectf(effect, AL_REVERB_REFLECTIONS_DELAY, room.flReflectionsDelay);
  alEffectf(effect, AL_REVERB_LATE_REVERB_GAIN, room.flLateReverbGain);
  alEffectf(effect, AL_REVERB_LATE_REVERB_DELAY, room.flLateReverbDelay);
  Apply(reverb == Reverb::Off ? 0 : 1);
}

void EffectSlot::Set(const SoundEcho& wanted) {
  if (std::exchange(echo, wanted) == wanted) return;
  // The effect has two taps, one for each side, and repeats after both.
  const float seconds = echo.delay / 1000, first = Clamp(seconds / 2, 0, AL_ECHO_MAX_DELAY);
  alEffecti(effect, AL_EFFECT_TYPE, AL_EFFECT_ECHO);
  alEffectf(effect, AL_ECHO_DELAY, first);
  alEffectf(effect, AL_ECHO_LRDELAY, Clamp(seconds - first, 0, AL_ECHO_MAX_LRDELAY));
  alEffectf(effect, AL_ECHO_FEEDBACK, Clamp(echo.decay, 0, 0.95f));
  Apply(echo.wetMix);
}
