/*
 * Chooses a random clip from a list and plays it, one loud clip at a time. Lines and immediate
 * cues pass through Play, which drops them while timeSpokenUntil lies ahead. Delayed cues go
 * through PlayLater to a second player and neither wait for a line nor hold one up.
 */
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
float CueVolume() {
  return GameSettings::Audio().ingameMusicalEventsVolume * UISettings::Current().musicVolume;
}

// The mix makes room for words, but not for a phrase of music: a fight that
// went quiet after each kill would hide who shoots next.
ClipOptions OptionsOf(const Asset<Sound>& line, float volume) {
  const bool isSpoken = line && line->name.starts_with("voice_");
  return {.priority = 50, .volume = volume, .group = isSpoken ? SoundGroup::Voice : SoundGroup::Interface};
}
}  // namespace

bool AIVoice::IsSpeaking() const {
  return Clock::Now() < timeSpokenUntil;
}

void AIVoice::Play(const Clips& clips, float volume, bool loud) {
  if (clips.empty() || volume <= 0 || IsSpeaking()) return;
  const Asset<Sound>& line = OneOf(clips);
  if (!line) return;
  // Only loud clips keep others out. A quiet one may be overlaid by whatever comes next.
  if (loud) timeSpokenUntil = Clock::Now() + line->Seconds();
  soundPlayer->PlayAudioClip(line, OptionsOf(line, volume));
}

void AIVoice::Speak(const Clips& clips) {
  Play(clips, 1, true);
}

void AIVoice::PlayCue(const Clips& clips, bool loud) {
  if (!ScreenState::Current().roundStartOrEndMusicPlaying) Play(clips, CueVolume(), loud);
}

void AIVoice::PlayLater(const Clips& clips, float delay) {
  if (clips.empty()) return;
  // The list is captured by reference and the clip is chosen when the delay is over, so clips has
  // to be a member and not a temporary.
  After(delay, [this, &clips] {
    const Asset<Sound>& cue = OneOf(clips);
    otherSounds->PlayAudioClip(cue, OptionsOf(cue, CueVolume()));
  });
}

void AIVoice::SawEnemyKilled() {
  Play(sawEnemyKilled, CueVolume(), false);
}

void AIVoice::PlayerKilled() {
  PlayLater(playerKilledSounds, GameSettings::Audio().gotKillSoundDelay);
}

void AIVoice::PlayDrumSounds(float delay) {
  PlayLater(drumSounds, delay);
}

void AIVoice::Killed() {
  soundPlayer->StopAllAudio();
  // The line was cut off, so its remaining time mustn't keep the next one out.
  timeSpokenUntil = 0;
}
