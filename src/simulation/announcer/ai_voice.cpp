#include "announcer/ai_voice.h"

#include "base/clock.h"
#include "base/random.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "effects/sound_player.h"
#include "objects/component_entry.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_settings.h"

COMPONENT(AIVoice);

namespace {
constexpr int Priority = 50;

// Loud cues are in the announcer's group, which the mix makes room for. The music's volume counts there too.
ClipOptions OptionsOfCue(bool loud) {
  const float volume = GameSettings::Audio().ingameMusicalEventsVolume;
  return {.priority = Priority,
          .volume = loud ? volume * UISettings::Current().musicVolume : volume,
          .group = loud ? SoundGroup::Voice : SoundGroup::Music};
}
}  // namespace

bool AIVoice::IsSpeaking() const {
  return Clock::Now() < timeSpokenUntil;
}

void AIVoice::Play(const Clips& clips, const ClipOptions& options) {
  if (clips.empty() || options.volume <= 0 || IsSpeaking()) return;
  const Asset<Sound>& line = OneOf(clips);
  if (!line) return;
  if (options.group == SoundGroup::Voice) timeSpokenUntil = Clock::Now() + line->Seconds();
  soundPlayer->PlayAudioClip(line, options);
}

void AIVoice::Speak(const Clips& clips) {
  Play(clips, {.priority = Priority, .group = SoundGroup::Voice});
}

void AIVoice::PlayCue(const Clips& clips, bool loud) {
  if (!ScreenState::Current().roundStartOrEndMusicPlaying) Play(clips, OptionsOfCue(loud));
}

void AIVoice::PlayLater(const Clips& clips, float delay, bool loud) {
  if (clips.empty()) return;
  After(delay, [this, &clips, loud] { otherSounds->PlayAudioClip(OneOf(clips), OptionsOfCue(loud)); });
}

void AIVoice::SawEnemyKilled() {
  Play(sawEnemyKilled, OptionsOfCue(false));
}

void AIVoice::PlayerKilled() {
  PlayLater(playerKilledSounds, GameSettings::Audio().gotKillSoundDelay, true);
}

void AIVoice::PlayDrumSounds(float delay) {
  PlayLater(drumSounds, delay, false);
}

void AIVoice::Killed() {
  soundPlayer->StopAllAudio();
  timeSpokenUntil = 0;
}
