// The announcer of a match: short lines and musical cues for what happens in it.
// Whoever reports an event decides whether it is worth a line; see announcer_cues.cpp.
#pragma once
#include <vector>

#include "objects/component.h"
#include "sound/sound.h"

class SoundPlayer;

class AIVoice : public Component {
  MEMBERS(AIVoice);
  using Clips = std::vector<Asset<Sound>>;
  FIELD(Ref<SoundPlayer>, soundPlayer);
  FIELD(Ref<SoundPlayer>, otherSounds);  // for what comes a moment later
  FIELD(Clips, systemsCritical);
  FIELD(Clips, killingSpree);
  FIELD(Clips, loading);
  FIELD(Clips, dominatingEnemy);
  FIELD(Clips, teamNowWinning);
  FIELD(Clips, enemyNowWinning);
  FIELD(Clips, teamCapturedObjective);
  FIELD(Clips, enemyCapturedObjective);
  FIELD(Clips, gotMultipleKills);
  FIELD(Clips, drumSounds);
  FIELD(Clips, playerKilledSounds);
  FIELD(Clips, teammateDeathSounds);
  FIELD(Clips, sawEnemyKilled);
  FIELD(Clips, respawnMusic);

  static inline Ref<AIVoice> Instance;

  // Spoken lines. Whatever comes while one is being spoken is left out; other lines and cues give way to it.
  void SystemsCritical() { Speak(systemsCritical); }
  void KillingSpree() { Speak(killingSpree); }
  void Loading() { Speak(loading); }
  void DominatingEnemy() { Speak(dominatingEnemy); }

  // Musical cues, which leave a round's own music alone. Loud ones are heard to their end, as lines are.
  void GotMultipleKills() { PlayCue(gotMultipleKills); }
  void TeammateDied() { PlayCue(teammateDeathSounds); }
  void TeamWinning() { PlayCue(teamNowWinning, true); }
  void EnemyWinning() { PlayCue(enemyNowWinning, true); }
  void TeamCapturedObjective() { PlayCue(teamCapturedObjective, true); }
  void EnemyCapturedObjective() { PlayCue(enemyCapturedObjective, true); }
  void Respawned(bool loud) { PlayCue(respawnMusic, loud); }

  // Cues that a round's music doesn't silence.
  void SawEnemyKilled();
  void PlayerKilled();
  void PlayDrumSounds(float delay);

  void Killed();  // silences what is being said, but not what is still to come

 private:
  float timeSpokenUntil = 0;

  void Created() override { Instance = this; }
  bool IsSpeaking() const;
  void Play(const Clips& clips, float volume, bool loud);
  void Speak(const Clips& clips);
  void PlayCue(const Clips& clips, bool loud = false);
  void PlayLater(const Clips& clips, float delay);
};
