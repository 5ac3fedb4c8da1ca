// Sounds of what happens somewhere in the world: from afar they come late and dull, or not at all.
#pragma once
#include <string_view>

#include "base/space.h"
#include "sound/sound.h"
#include "sound/sound_settings.h"

struct DistantSound {
  MEMBERS(DistantSound);
  // A sound's name leads to the others of its set: how it
  // is from afar, how aliens' sound, and a rare loud one.
  static const DistantSound& Named(std::string_view name);

  FIELD(Asset<Sound>, sound);
  FIELD(Asset<Sound>, soundVariant2);  // in place of the first with useVariant2
  FIELD(Asset<Sound>, farSound);
  FIELD(Asset<Sound>, randomLoudSound);      // now and then in place of a near one
  FIELD(float, randomLoudSoundChance) = 20;  // percent
  FIELD(float, randomLoudSoundMinDistanceMultiplier) = 1;
  FIELD(bool, useVariant2) = false;
  FIELD(float, farSoundDistance) = 100;
  FIELD(float, farSoundMinDistanceMultiplier) = 1;
  FIELD(float, distanceToPlayCloseSoundDelayed) = -1;  // negative: it always comes at once
  FIELD(float, MaxDistanceFromCamera) = 0;             // 0: any

  // Silent while a map loads and settles, when all that stands on it appears at once.
  void PlayAt(Vector3 place, SoundSettings settings) const;
};

float DistanceFromCamera(Vector3 place);
// Whether a hundredth of a sound's volume is left where the camera is.
bool CarriesToCamera(Vector3 place, float minDistance);
