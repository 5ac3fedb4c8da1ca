// What distance, direction, movement and filters make of a sound on its way to the ears.
#pragma once
#include <optional>

#include "base/space.h"
#include "sound/sound_settings.h"

// Finds a velocity from places. A leap, as at a respawn, is no movement.
struct Tracked {
  std::optional<Vector3> place;
  Vector3 velocity;
  void MoveTo(Vector3 newPlace, float seconds);
};

struct Heard {
  float gain = 0, pitch = 1;
  float highGain = 1, lowGain = 1;
  Vector3 direction = Forward;  // as the ears are turned
};

float PlayablePitch(float pitch);
Heard HowHeard(const SoundSettings& settings, const Tracked& sound, const Tracked& ears, Rotation earsTurned);
