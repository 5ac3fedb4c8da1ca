#include "sound/hearing.h"

#include "base/easing.h"

constexpr float SpeedOfSound = 340;

void Tracked::MoveTo(Vector3 newPlace, float seconds) {
  constexpr float Smoothing = 12;  // what is moved in jerks would warble
  if (place && seconds > 0) {
    const Vector3 now = (newPlace - *place) / seconds;
    if (Length(now) < SpeedOfSound) velocity = Damp(velocity, now, Smoothing, seconds);
  }
  place = newPlace;
}

float PlayablePitch(float pitch) {
  return std::isfinite(pitch) ? Clamp(pitch, 0.01f, 8) : 1;
}

static float GainAt(float distance, const SoundSettings& settings) {
  constexpr float FadeFrom = 0.75f;  // of the reach
  const float spread = distance > settings.minDistance ? settings.minDistance / distance : 1;
  return spread * ShareOf(distance, settings.reach, settings.reach * FadeFrom);
}

static float DopplerShift(Vector3 toSound, Vector3 soundVelocity, Vector3 earsVelocity, float strength) {
  const auto along = [&](Vector3 velocity) {
    return Clamp(Dot(velocity, toSound) * strength, -SpeedOfSound / 2, SpeedOfSound / 2);
  };
  return (SpeedOfSound + along(earsVelocity)) / (SpeedOfSound + along(soundVelocity));
}

// Of a two-pole filter, this many times beyond its cut-off.
static float GainBeyond(float times) {
  return 1 / std::sqrt(1 + times * times * times * times);
}

Heard HowHeard(const SoundSettings& settings, const Tracked& sound, const Tracked& ears,
               Rotation earsTurned) {
  // The device has shelves at fixed frequencies. They get the gain that a true filter has in their middle.
  constexpr float HighBand = 9000, LowBand = 120;
  const float blend = Clamp01(settings.spatialBlend);
  const Vector3 way = sound.place.value_or(Vector3()) - ears.place.value_or(Vector3());
  const float distance = Length(way);
  Heard heard;
  heard.gain = settings.volume * Blend(1, GainAt(distance, settings), blend);
  if (!std::isfinite(heard.gain) || !IsFinite(way)) return {};
  heard.pitch = PlayablePitch(
      settings.pitch * DopplerShift(Unit(way), sound.velocity, ears.velocity, settings.doppler * blend));
  // What passes through the head would leap from one ear to the other.
  heard.direction = Blend(Forward, Inverse(earsTurned) * Unit(way), blend * Clamp01(distance));
  if (settings.lowPass > 0) heard.highGain = GainBeyond(HighBand / settings.lowPass);
  if (settings.highPass > 0) heard.lowGain = GainBeyond(settings.highPass / LowBand);
  return heard;
}
