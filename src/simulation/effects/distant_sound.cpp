/*
 * Plays a world sound as the camera would hear it. Named builds a set of variants from one name
 * and keeps it; PlayAt picks one by distance and chance, adjusts its reach and pitch, and delays
 * it for the way it travels. Loading a scene starts a short silence that PlayAt obeys.
 */
#include "effects/distant_sound.h"

#include "base/clock.h"
#include "base/random.h"
#include "core/frame_context.h"
#include "objects/per_game.h"
#include "objects/scene.h"
#include "sound/mixer.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_settings.h"

namespace {

constexpr float SettlingSeconds = 2;

struct Settling {
  float endsAt = 0;
};

// One global object, so that the subscription stands from program start; each loaded scene starts
// the silence anew.
struct LoadWatcher : Trackable {
  LoadWatcher() {
    Scenes::loaded.Subscribe(*this,
                             [](Scene&) { PerGame<Settling>().endsAt = Clock::Now() + SettlingSeconds; });
  }
} loadWatcher;

// Kept, since looking assets up by name allocates.
struct SoundSets {
  // std::less<> lets find take a string_view without building a string.
  std::map<std::string, DistantSound, std::less<>> byName;
};

}  // namespace

// The reference stays good while further sets are added, because a std::map does not move its
// entries.
const DistantSound& DistantSound::Named(std::string_view name) {
  auto& sets = PerGame<SoundSets>().byName;
  if (const auto known = sets.find(name); known != sets.end()) return known->second;
  const std::string key(name);
  return sets[key] = {.sound = Sound::Named(key),
                      .soundVariant2 = Sound::Named(key + "_alien"),
                      .farSound = Sound::Named(key + "_far"),
                      .randomLoudSound = Sound::Named(key + "_loud"),
                      .randomLoudSoundMinDistanceMultiplier = 1.5f,
                      .farSoundMinDistanceMultiplier = 2.5f};
}

float DistanceFromCamera(Vector3 place) {
  return Distance(place, FrameContext::Current().cameraPose.position);
}

bool CarriesToCamera(Vector3 place, float minDistance) {
  // Volume that falls as minDistance / distance is down to 1/100 here: a minDistance of 5 carries
  // 500.
  return DistanceFromCamera(place) <= minDistance * 100;
}

void DistantSound::PlayAt(Vector3 place, SoundSettings settings) const {
  if (FrameContext::Current().isLoading || Clock::Now() < PerGame<Settling>().endsAt) return;
  const float distance = DistanceFromCamera(place);
  if (MaxDistanceFromCamera > 0 && distance > MaxDistanceFromCamera) return;
  const bool isFar = farSound && distance >= farSoundDistance;
  const bool isLate =
      isFar || (distanceToPlayCloseSoundDelayed >= 0 && distance >= distanceToPlayCloseSoundDelayed);
  // Late sounds are never the loud variant, and the chance is drawn only for near ones that have
  // it.
  const bool isLoud = !isLate && randomLoudSound && Chance().Real(0, 100) < randomLoudSoundChance;
  if (isFar) settings.minDistance *= farSoundMinDistanceMultiplier;
  if (isLoud) settings.minDistance *= randomLoudSoundMinDistanceMultiplier;
  settings.pitch *= Chance().Real(.98f, 1.02f);
  const Asset<Sound>& near = useVariant2 && soundVariant2 ? soundVariant2 : sound;
  // At distance 170 and a soundVelocity of 340 the sound comes half a second late. The floor of 1
  // prevents a division by zero.
  const float delay = isLate ? distance / std::max(1.f, GameSettings::Audio().soundVelocity) : 0;
  Mixer::PlayAt(isFar ? farSound : isLoud ? randomLoudSound : near, place, settings, delay);
}
