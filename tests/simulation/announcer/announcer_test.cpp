/*
 * Plays offline conquest matches with bots and listens to which announcer voices and cues sound
 * after an event. Events are brought about by real kills and captures, by raising the match's own
 * events or by calling the announcer directly. After each, the sounding playbacks are sampled for
 * a short while and their names compared with what is expected. Most comparisons are of whole
 * sets, so a sound too many fails as surely as a missing one. Runs of a few seconds in between let
 * earlier announcements end.
 */
#include "announcer/ai_voice.h"

#include <doctest/doctest.h>

#include "base/clock.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "objects/scene.h"
#include "player/score/kill_bonuses.h"
#include "sound/playback.h"
#include "support/test_fight.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_settings.h"

namespace {
// The base has to be built first, as the robot is spawned into that match. Four seconds then pass
// before a test begins to listen.
struct Announcement : OfflineMatch {
  Player& me;
  Announcement() : OfflineMatch({.gamemode = Gamemode::Conquest, .bots = 7}), me(SpawnForFight(*this)) {
    Run(4);
  }

  // Names without the letter of a variant, as they begin within the time; each once.
  std::set<std::string> Hear(float seconds) {
    std::set<std::string> heard;
    // Looks at all playbacks once per .1 s, so Hear(.2f) looks twice. Match time moves on with
    // each call.
    for (float left = seconds; left > 0; left -= .1f) {
      Run(.1f);
      for (const Playback& one : Playback::All()) {
        const std::string& name = one.sound->name;
        if (!one.IsSounding() || !(name.starts_with("voice_") || name.starts_with("cue_"))) continue;
        // A name such as cue_kill_b is kept as cue_kill, so a test needn't know which variant was
        // played.
        heard.insert(name.ends_with("_a") || name.ends_with("_b") ? name.substr(0, name.size() - 2) : name);
      }
    }
    return heard;
  }
};
}  // namespace

TEST_CASE("the announcer tells of kills and of the own death, and is never interrupted") {
  Announcement match;
  Player &first = *match.me.enemyList[0], &second = *match.me.enemyList[1];
  Destroy(first, match.me);
  CHECK(match.Hear(1).contains("cue_kill"));
  for (const Playback& one : Playback::All())
    if (one.sound->name.starts_with("cue_"))
      CHECK_MESSAGE(one.group != SoundGroup::Voice, one.sound->name, " would quieten the fight");
  match.Run(2);

  // The next kill becomes the fifth in a row, comes right after the last one and is the third
  // unanswered one against the same robot. Though all these counts rise together, just one voice
  // may be heard.
  match.me.killsInARow = 4;
  match.me.timeLastKilledAPlayer = Clock::Now();
  match.me.unansweredKills[second.playerID] = 2;
  Destroy(second, match.me);
  CHECK(match.Hear(1) == std::set<std::string>{"voice_killing_spree", "cue_kill"});

  match.Run(3);
  // Without this the robot might still be protected, and its death would not come about.
  EndProtection(match);
  Destroy(match.me, *match.me.enemyList[2]);
  // The drums keep silent for the first .2 s after the death and must follow within the next
  // second.
  CHECK(match.Hear(.2f).empty());
  CHECK(match.Hear(1) == std::set<std::string>{"cue_drums"});
}

TEST_CASE("a round's own music silences most cues, and no voice") {
  Announcement match;
  AIVoice& voice = *AIVoice::Instance;
  // While this flag is set, the cue for a teammate's death is held back, but the one for an
  // enemy's death and the voices still come through.
  ScreenState::Current().roundStartOrEndMusicPlaying = true;
  voice.TeammateDied();
  CHECK(match.Hear(.2f).empty());
  voice.SawEnemyKilled();
  CHECK(match.Hear(.2f) == std::set<std::string>{"cue_enemy_died"});
  voice.KillingSpree();
  CHECK(match.Hear(.2f) == std::set<std::string>{"voice_killing_spree"});

  match.Run(3);
  ScreenState::Current().roundStartOrEndMusicPlaying = false;
  UISettings::Set("MUSIC_VOLUME", 0);
  // Called first and not heard at volume 0. It must not keep the announcer busy, so the voice
  // asked for right after it has to sound.
  voice.TeamWinning();
  voice.DominatingEnemy();
  CHECK_MESSAGE(match.Hear(.2f) == std::set<std::string>{"voice_dominating"}, "nor does a silent cue");
}

TEST_CASE("a captured point and a change of lead are announced to whom they concern") {
  Announcement match;
  // To its end, whoever dies meanwhile.
  const auto isHeard = [&](const std::string& voice, const std::string& cue) {
    // A lesser cue is asked for right after the announcement under test. It must not be heard
    // beside it, so the set has to hold the voice alone or the cue alone; either will do.
    AIVoice::Instance->SawEnemyKilled();
    const std::set<std::string> heard = match.Hear(.3f);
    match.Run(3);
    return heard == std::set{voice} || heard == std::set{cue};
  };
  MatchManager::leadChanged.Raise(match.me.team);
  CHECK(isHeard("voice_team_leads", "cue_team_leads"));
  // Teams are numbered 0 and 1, so 1 - team is the other one.
  MatchManager::leadChanged.Raise(1 - match.me.team);
  CHECK(isHeard("voice_enemy_leads", "cue_enemy_leads"));

  ConquestPoint& point = *MatchManager::Instance->conquestPoints.front();
  const int enemies = 1 - match.me.team;
  point.Take({.ownerTeamValue = float(enemies), .OwnerTeam = enemies});
  // The player is not at the point yet, so its loss must not be announced to him. Only these two
  // names are ruled out, since the bots' fight may bring other sounds.
  const std::set<std::string> elsewhere = match.Hear(.3f);
  CHECK(!elsewhere.contains("voice_lost_point"));
  CHECK(!elsewhere.contains("cue_lost_point"));
  match.Run(3);
  // Back to the default state, so that the enemies' capture below is a change once more. The
  // player is put at the point and given a step there before it is lost.
  point.Take({});
  PutAt(match.me, {point.Object().Position() + Up});
  match.Run(.1f);
  point.Take({.ownerTeamValue = float(enemies), .OwnerTeam = enemies});
  CHECK(isHeard("voice_lost_point", "cue_lost_point"));
}
