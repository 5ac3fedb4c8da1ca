// Which events of a match the announcer takes up, and by what chance.
#include "announcer/ai_voice.h"
#include "base/random.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "objects/component_entry.h"
#include "player/score/kill_bonuses.h"
#include "robot/player.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

// Listens to deaths, respawns, own kills, lead changes and captures, and passes those worth
// hearing to the AIVoice on the same object. Each handler first rules out what doesn't concern the
// local player, then in some cases rolls a chance from the audio settings. Where several lines are
// due at once, the order of the calls decides, since AIVoice drops what comes while a line is
// spoken.
class AnnouncerCues : public Component {
  MEMBERS(AnnouncerCues);

 private:
  Ref<AIVoice> voice;
  bool hasSpawned = false;

  // Takes percent from 0 to 100, not a share of 1; at 0 it doesn't happen.
  static bool Happens(float percent) { return Chance().Real(0, 100) < percent; }

  void Created() override {
    voice = Object().Find<AIVoice>();
    Player::died.Subscribe(*this, &AnnouncerCues::TellOfDeath);
    Player::respawned.Subscribe(*this, &AnnouncerCues::TellOfRespawn);
    KillFacts::ownKill.Subscribe(*this, &AnnouncerCues::TellOfOwnKill);
    MatchManager::leadChanged.Subscribe(*this, &AnnouncerCues::TellOfLead);
    ConquestPoint::ownerChanged.Subscribe(*this, &AnnouncerCues::TellOfCapture);
  }

  void TellOfDeath(const Death& death) {
    constexpr float DrumsAfter = 0.4f;
    if (!death.victim.isMine) return TellWitness(death);
    voice->Killed();
    // Follows Killed, which silences the main player; the drums come from the other one after
    // their delay.
    voice->PlayDrumSounds(DrumsAfter);
  }

  void TellWitness(const Death& death) {
    const Player *own = Player::LocalPlayer, &victim = death.victim;
    if (!own || !own->IsAlive() || !victim.visibleOnDeath) return;
    const GameAudioSettings& audio = GameSettings::Audio();
    // Distance is checked first, and only a death within reach rolls the chance, which the curve
    // gives for the victim's angle from the camera.
    const auto isNoticed = [&](float reach, const Curve& chanceVsAngle) {
      return victim.distanceFromCamera < reach && Happens(chanceVsAngle.At(victim.angleFromCamera));
    };
    // An enemy killed by the local player is left out below, since TellOfOwnKill answers for it.
    if (victim.SameTeamAsLocalPlayer) {
      if (isNoticed(audio.teammateDeathMaxDistanceFromCam, audio.chanceToPlayTeammateVsAngleFromCam))
        voice->TeammateDied();
    } else if (death.killer != own &&
               isNoticed(audio.enemyDeathMaxDistanceFromCam, audio.chanceToPlaySawEnemyDiedVsAngleFromCam)) {
      voice->SawEnemyKilled();
    }
  }

  void TellOfOwnKill(const KillFacts& kill) {
    constexpr int ManyInARow = 5, Domination = 3;
    const GameAudioSettings& audio = GameSettings::Audio();
    if (Happens(audio.chanceToPlayGotKillSound)) voice->PlayerKilled();
    // The spree goes before domination. If a fifth kill in a row is also the third of the same
    // victim, the spree's line is spoken and the other is dropped.
    if (kill.killsInARow >= ManyInARow) voice->KillingSpree();
    if (kill.killsOfThisVictim >= Domination) voice->DominatingEnemy();
    if (Player::LocalPlayer->killstreak > 1 && Happens(audio.chanceToPlayMultipleKillsAudio))
      voice->GotMultipleKills();
  }

  void TellOfRespawn(Player& robot) {
    if (!robot.isMine) return;
    // The first spawn has its music for certain, and loud, so that it keeps other lines out. Later
    // ones are quiet and left to chance.
    const bool isFirst = !std::exchange(hasSpawned, true);
    if (isFirst || Happens(GameSettings::Audio().respawnMusicChance)) voice->Respawned(isFirst);
  }

  void TellOfLead(int team) {
    const WinType winType = Gamemodes::CurrentGamemode().winType;
    // A change of lead is only told in modes won by points or on time.
    if (!Player::LocalPlayer || (winType != WinType::PointsWon && winType != WinType::TimeOut)) return;
    Player::LocalPlayer->team == team ? voice->TeamWinning() : voice->EnemyWinning();
  }

  void TellOfCapture(ConquestPoint& point, int ownerBefore) {
    const Player* own = Player::LocalPlayer;
    if (!own || !MatchManager::MatchInProgress() || MatchManager::MatchStartingSoon() ||
        !point.PlayerInRadius(*own))
      return;
    // A capture by the own team is told whoever held the point before. One by another team is told
    // only if nobody held it, which a negative number stands for; a point that passes straight
    // from one team to an enemy stays silent.
    if (point.OwnerTeam == own->team)
      voice->TeamCapturedObjective();
    else if (point.OwnerTeam >= 0 && ownerBefore < 0)
      voice->EnemyCapturedObjective();
  }
};
COMPONENT(AnnouncerCues);
