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

void AIVoice::Speak(const Clips& clips) {
  if (clips.empty() || IsSpeaking()) return;
  const Asset<Sound>& line = OneOf(clips);
  if (!line) return;
  timeSpokenUntil = Clock::Now() + line->Seconds();
  soundPlayer->PlayAudioClip(line, {.priority = Priority, .group = SoundGroup::Voice});
}

void AIVoice::PlayCue(const Clips& clips, bool loud) {
  if (clips.empty() || IsSpeaking() || ScreenState::Current().roundStartOrEndMusicPlaying) return;
  soundPlayer->PlayAudioClip(OneOf(clips), OptionsOfCue(loud));
}

void AIVoice::PlayLater(const Clips& clips, float delay, bool loud) {
  if (clips.empty()) return;
  After(delay, [this, &clips, loud] { otherSounds->PlayAudioClip(OneOf(clips), OptionsOfCue(loud)); });
}

void AIVoice::SawEnemyKilled() {
  if (!sawEnemyKilled.empty() && !IsSpeaking())
    soundPlayer->PlayAudioClip(OneOf(sawEnemyKilled), OptionsOfCue(false));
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
