/*
 * Measures at intervals how far rays get around the local robot, and picks the first reverb row
 * whose range holds the result. The row's number is kept per game, where CurrentReverbPreset reads
 * it; if no row fits, the earlier choice stands. The row then sets the echo of loud sounds and the
 * preset that the listener hears through. Disabling the component undoes all three.
 */
#include "effects/reverb_calculator.h"

#include "base/clock.h"
#include "base/easing.h"
#include "camera/camera_manager.h"
#include "core/frame_context.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "physics/cast.h"
#include "robot/player.h"
#include "sound/listener.h"
#include "sound/mixer.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_settings.h"

COMPONENT(ReverbCalculator);

namespace {
// By its number, since the backend may replace the rows.
struct ChosenReverb {
  // The largest number stands for no choice, and is cut down to the last row when read: row 4 of
  // 5.
  size_t row = SIZE_MAX;
};

struct Openness {
  float metres;  // that sound travels on average
  bool echoes;
};

float FreeWay(const Ray& ray, float most) {
  const std::optional<Hit> hit = CastRay(ray, most, {CameraManager::GeometryRaycastMask()});
  // A ray that meets nothing counts with its full length, so open land gives the largest average.
  return hit ? hit->distance : most;
}

// Each ray starts a little higher than the last, so that one low wall doesn't make a room.
Openness OpennessAt(Vector3 place, const GameAudioSettings& audio) {
  constexpr int MostRays = 64;  // the tuning comes from the backend
  const int count = std::clamp(audio.reverbRaycastCount, 1, MostRays);
  float sum = 0, echoes = 0;
  for (int i = 0; i < count; i++) {
    const float height = audio.reverbPositionAbovePlayer + i * audio.reverbPositionAddPerRaycast;
    // Four rays look towards 0, 90, 180 and 270 degrees. From a height of 1 with 0.5 added each
    // time, they start at 1, 1.5, 2 and 2.5.
    const float way = FreeWay({place + Up * height, About(Up, 360.f * i / count) * Forward},
                              audio.reverbRaycastMaxDistance);
    sum += way;
    echoes += way > audio.echoRaycastMinDistance;
  }
  // A low roof shortens the average, as far as its weight allows. With a mean way of 20 and a roof
  // at a quarter of the greatest height, weight 1 gives 5 and weight 0 leaves 20.
  const float sky = ShareOf(FreeWay({place + Up, Up}, audio.reverbRaycastUpMaxDistance), 0,
                            audio.reverbRaycastUpMaxDistance);
  return {sum / count * Blend(1, sky, Clamp01(audio.reverbUpRaycastWeight)),
          echoes / count >= audio.minPercentOfRaysForEcho};
}

// Who isn't alive waits below the map, where everything is open.
Vector3 PlaceOfEars(const Player& robot) {
  if (robot.IsAlive()) return robot.centerPosition;
  return robot.hasSpawned ? robot.killedPosition : FrameContext::Current().cameraPose.position;
}

SoundEcho EchoOf(const ReverbRow& row, bool echoes) {
  return {row.echoDelay, row.echoDecay, echoes ? row.wetMix : 0};
}
}  // namespace

const ReverbRow& ReverbCalculator::CurrentReverbPreset() {
  const std::vector<ReverbRow>& rows = GameSettings::Audio().reverbPresets;
  // The table needs at least one row, or the subtraction would wrap round. A number left from a
  // longer table ends at the last row.
  return rows[std::min(PerGame<ChosenReverb>().row, rows.size() - 1)];
}

void ReverbCalculator::Update() {
  const GameAudioSettings& audio = GameSettings::Audio();
  const Player* robot = Player::LocalPlayer;
  if (!Mixer::IsOpen() || Clock::Since(timeLastChecked) < audio.timeBetweenReverbRaycasts) return;
  timeLastChecked = Clock::Now();
  if (!robot) {
    // Without a robot the choice falls back to the last row, with its echo on and no rays cast.
    PerGame<ChosenReverb>() = {};
    Mixer::loudEcho = EchoOf(CurrentReverbPreset(), true);
    return;
  }
  const Openness place = OpennessAt(PlaceOfEars(*robot), audio);
  const auto fitting = std::ranges::find_if(audio.reverbPresets, [&](const ReverbRow& row) {
    return row.minDistance <= place.metres && place.metres <= row.maxDistance;
  });
  if (fitting != audio.reverbPresets.end())
    PerGame<ChosenReverb>().row = fitting - audio.reverbPresets.begin();

  const ReverbRow& row = CurrentReverbPreset();
  Mixer::loudEcho = EchoOf(row, place.echoes);
  // The echo is already set by now, so a force field holds back only the listener's preset.
  if (robot->forceFieldActive) return;  // it has a sound of its own
  // When the preset for aiming is Off, the row's own stays in use while aiming.
  const bool hasSightsOfItsOwn = audio.adsReverbPreset != NameOf(Reverb::Off);
  Listener::HearThrough(robot->aiming && hasSightsOfItsOwn ? audio.adsReverbPreset : row.preset);
}

void ReverbCalculator::Disabled() {
  PerGame<ChosenReverb>() = {};
  Mixer::loudEcho = {};
  Listener::HearThrough(NameOf(Reverb::Off));
}
