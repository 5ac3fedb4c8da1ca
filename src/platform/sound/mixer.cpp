#include "sound/mixer.h"

#include "base/clock.h"
#include "base/easing.h"
#include "sound/listener.h"
#include "sound/playback.h"
#include "sound/sound_device.h"

namespace {
constexpr float Headroom = 0.5f;      // a heavy fight would clip without it
constexpr float UnderVoice = 0.5f;    // what is left of the others while the announcer speaks
constexpr float Inaudible = 1e-4f;    // -80 LUFS
constexpr float Masked = 0.005f;      // 46 dB below the loudest sound, nobody misses one
constexpr float KeepingBonus = 1.3f;  // so that two sounds alike don't take turns at the last voice

struct MixerState {
  std::unique_ptr<SoundDevice> device;
  std::map<SoundGroup, float> volumes;
  float duck = 1;
  Tracked ears;
  Rotation earsTurned;
  std::vector<Playback*> ranked;
  std::optional<float> untilReopened;  // seconds, once the device was lost
} state;
}  // namespace

float& Mixer::VolumeOf(SoundGroup group) {
  return state.volumes.try_emplace(group, 1.f).first->second;
}

void Mixer::PlayAt(const Asset<Sound>& sound, Vector3 place, const SoundSettings& settings, float delay) {
  if (!sound) return;
  Playback& playback = Playback::Begin(sound, settings);
  playback.place = place;
  playback.scene = Scenes::Active();
  playback.delay = delay;
}

bool Mixer::IsOpen() {
  return state.device != nullptr;
}

void Mixer::Play(const Asset<Sound>& sound, SoundGroup group, float soundVolume) {
  PlayAt(sound, {}, {.group = group, .volume = soundVolume, .priority = 0, .spatialBlend = 0});
}

void Mixer::StopAll() {
  for (Playback& playback : Playback::All()) playback.isOver = true;
}

static void FollowListener(float seconds) {
  const Listener* listener = Listener::Current();
  state.device->SetSurroundings(listener ? listener->reverb : Reverb::Off,
                                listener ? listener->echo : SoundEcho(), Mixer::loudEcho);
  if (!listener) return;
  const Pose pose = listener->Object().World();
  state.ears.MoveTo(pose.position, seconds);
  state.earsTurned = pose.rotation;
}

static float LevelOf(const Playback& playback) {
  return playback.heard.gain * playback.sound->level;
}

static void DuckUnderVoice(float seconds) {
  constexpr float DownRate = 20, UpRate = 4;
  const bool isSpeaking = std::ranges::any_of(
      Playback::All(), [](const Playback& one) { return one.group == SoundGroup::Voice && one.voice; });
  state.duck =
      isSpeaking ? Damp(state.duck, UnderVoice, DownRate, seconds) : Damp(state.duck, 1.f, UpRate, seconds);
}

static void Hear(Playback& playback, float seconds) {
  if (const SoundSource* source = playback.source) {
    playback.settings = *source;
    playback.place = source->Object().Position();
  }
  playback.movement.MoveTo(playback.place, seconds);
  playback.heard = HowHeard(playback.settings, playback.movement, state.ears, state.earsTurned);
  const float duck = playback.group == SoundGroup::Voice ? 1 : state.duck;
  playback.heard.gain *= playback.volumeFactor * Mixer::VolumeOf(playback.group) * duck *
                         (Mixer::isMuted ? 0 : Mixer::volume) * Headroom;
}

static void TakeVoice(Playback& playback) {
  if (playback.voice) state.device->Release(*playback.voice, playback.hasRunOut);
  playback.voice.reset();
}

static void ShareOutVoices(float seconds) {
  float loudest = 0;
  for (Playback& playback : Playback::All()) {
    if (!playback.IsSounding()) continue;
    Hear(playback, seconds);
    loudest = std::max(loudest, LevelOf(playback));
  }
  const auto claimOf = [](const Playback& one) { return LevelOf(one) * (one.voice ? KeepingBonus : 1); };
  state.ranked.clear();
  for (Playback& playback : Playback::All()) {
    if (playback.IsSounding() && claimOf(playback) > std::max(Inaudible, loudest * Masked))
      state.ranked.push_back(&playback);
    else
      TakeVoice(playback);
  }
  // Strictly by priority, steps that nobody hears would silence a blow beside one's ear.
  std::ranges::sort(state.ranked, std::greater(), [&](const Playback* one) {
    constexpr float Usual = 128;
    return claimOf(*one) * std::pow(10.f, (Usual - static_cast<float>(one->settings.priority)) / Usual);
  });
  for (; state.ranked.size() > Mixer::MostHeard; state.ranked.pop_back()) TakeVoice(*state.ranked.back());
  for (Playback* playback : state.ranked) {
    if (playback->voice)
      state.device->Adjust(*playback);
    else
      state.device->Start(*playback);
  }
}

static void ReplaceLostDevice(float seconds) {
  constexpr float BetweenTries = 3;  // a sound service that is started anew takes a moment
  if (state.device && state.device->IsLost()) {
    Mixer::Open(nullptr);  // closes the lost one first, which would take the new one's context along
    state.untilReopened = 0;
  }
  if (!state.untilReopened || (*state.untilReopened -= seconds) > 0) return;
  Mixer::Open(SoundDevice::OpenSpeakers());
  state.untilReopened = state.device ? std::nullopt : std::optional(BetweenTries);
}

void Mixer::Mix() {
  const float seconds = Clock::UnscaledFrameTime();
  for (Playback& playback : Playback::All()) playback.Advance(seconds);
  ReplaceLostDevice(seconds);
  if (state.device) {
    state.device->BeginChanges(seconds);
    FollowListener(seconds);
    DuckUnderVoice(seconds);
    ShareOutVoices(seconds);
    state.device->EndChanges();
  }
  std::erase_if(Playback::All(), [](const Playback& playback) { return playback.isOver; });
}

void Mixer::Open(std::unique_ptr<SoundDevice> device) {
  for (Playback& playback : Playback::All()) playback.voice.reset();
  state.device = std::move(device);
}

void Mixer::Close() {
  Playback::All().clear();
  state = {};
  volume = 1;
  isMuted = false;
  loudEcho = {};
}
