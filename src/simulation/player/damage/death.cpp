// What every machine does when the master says that a robot is destroyed.
#include "assembly/player_customization.h"
#include "backend/account/play_statistics.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "base/random.h"
#include "catalogue/body.h"
#include "effects/decal_manager.h"
#include "effects/sound_player.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "match/points/conquest.h"
#include "matchmaking/network_manager.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

namespace {
// This goes to a bot that kills, whoever its victim is. Other killers are paid through CreditKill.
constexpr int PointsForBots = 150;

// The news set here is what PlayerKilled and AnnounceMissedDeath check to tell a death already
// handled from a new one.
void MarkDead(Player& robot, WeaponType weaponType) {
  constexpr float ShortestWait = 1;
  robot.health = robot.shield = 0;
  robot.news = LifeNews::Death;
  robot.timeLastKilled = Clock::Now();
  // The perk scales the sum of both delays, and the result is held to at least one second: a sum
  // of 4 with a factor of 0.2 gives 0.8, which becomes 1.
  robot.respawnDelayTime =
      std::max(ShortestWait, (GameSettings::General().deathScreenTime + robot.statsChange.respawnDelayAdd) *
                                 GetStatsForPerk(ConquestPerkType::RespawnDelay, robot.team));
  robot.killedPosition = robot.centerPosition;
  robot.killedWeapon = weaponType;
  // This has to be read before TakeOffMap hides the robot, or it would tell nothing about the
  // moment of death.
  robot.visibleOnDeath = robot.renderersShown && robot.inCameraView;
  robot.spottedIn3D = false;
  robot.destroyedBody = nullptr;  // of the last life: who dies before coming in leaves none
  DecalManager::ClearHits(robot);

  robot.assistedDamagers.clear();
  robot.lastDamager = nullptr;
  robot.timeLastDamaged = robot.steering = 0;
  robot.killsInARow = 0;
  for (CarGun* gun : robot.carGuns) gun->timeLastShot = GunTrigger().timeLastShot;
}

void PlayOneOf(const std::vector<std::string>& sounds, Player& robot) {
  // OneOf needs something to choose from, so a body without such sounds stays silent.
  if (sounds.empty()) return;
  SoundPlayer::On(robot.Object()).PlayAudioClip(OneOf(sounds), {.priority = 100});
}

// Practice adds no death to the statistics, but weapon damage and time of use are saved there too.
void RecordLife(const Player& robot) {
  if (!NetworkManager::IsPractice()) PlayStatistics::CountDeath();
  PlayStatistics::SaveTrackedWeaponDamage();
  std::vector<const PlayerCustomizable*> counted;
  for (const CustomizedPart* slot : robot.playerCustomization->Slots()) {
    // The same item in two slots counts once: two equal guns carried for 90 seconds add 90 seconds
    // and not 180.
    if (std::ranges::count(counted, slot->playerCustomizable)) continue;
    counted.push_back(slot->playerCustomizable);
    PlayStatistics::TrackAndSaveTimeUsingCustomizable(*slot->playerCustomizable,
                                                      Clock::Since(robot.timeLastRespawned));
  }
}

void LoseOwnRobot(Player& robot) {
  robot.body->Died(GetStatsForPerk(ConquestPerkType::RespawnDelay, robot.team));
  Pilot::Current().SetActiveControlType(ActiveControlType::Vehicle, true);
  RecordLife(robot);
}

// Runs before the died event, so its listeners no longer find the dead robot among those who hurt
// somebody.
void ForgetWoundsFrom(const Player& dead) {
  for (Player* robot : Players::All())
    std::erase_if(robot->damagesReceived, [&](const DamageReceived& one) { return one.damager == &dead; });
}

// The caller has made sure that there is a killer and that it isn't the victim.
void PayKiller(Player& killer, const Death& death) {
  if (!death.victim.IsBot()) death.victim.playersWhoCanBeRevenged.push_back(killer);
  death.victim.unansweredKills.erase(killer.playerID);
  killer.IsBot() ? killer.SetScore(killer.score + PointsForBots) : killer.CreditKill(death);
}
}  // namespace

// Both checks come before any change, so a dropped message leaves the robot untouched. The killer
// may be null, when no robot has that number: the victim still dies, but nobody is paid.
void Player::PlayerKilled(int killerID, int weaponType, Vector3 playerPosition, bool criticalHit) {
  constexpr float FarthestPlace = 20000;  // from the map's middle
  const std::optional<WeaponType> weapon = EnumeratorOf<WeaponType>(weaponType);
  if (!weapon) return Log::WarnOnce("dropped from the master: a kill with no such weapon");
  // A new master may give health to what the old one has just killed, which is no new life.
  if (news == LifeNews::Death) return Log::WarnOnce("dropped from the master: a second death in one life");
  Player* killer = Players::Find(killerID);
  const Death death{*this, killer, *weapon, Toward({}, playerPosition, FarthestPlace), criticalHit};

  // The state is reset before Ragdoll, since MarkDead clears destroyedBody and would otherwise
  // drop the wreck of this very death.
  MarkDead(*this, *weapon);
  ForgetWoundsFrom(*this);
  // A robot that hasn't yet been moved to its spawn point leaves no wreck.
  if (hasMovedToSpawnPoint) Ragdoll(killer);
  TakeOffMap();
  PlayOneOf(body->deathSound, *this);
  if (isMine) LoseOwnRobot(*this);
  if (killer && killer != this) {
    PlayOneOf(killer->body->gotKillSound, *killer);
    PayKiller(*killer, death);
  }
  // Listeners hear of it when the killer has been paid, and while killstreakBeforeDeathCached
  // still holds its value, which is cleared just after.
  died.Raise(death);
  killstreakBeforeDeathCached = 0;
  // It may change somebody's side, and who was whose enemy has been told by now.
  if (killer && MatchManager::Instance) MatchManager::Instance->PlayerKilled(killer, *this);
}

void Player::TakeOffMap() {
  SetVisible(false);
  carController->SetCarEnabled(false);
  // SetBroken may have started this countdown for a broken core. Left running, it could go off in
  // the next life.
  Cancel(&Player::SelfDestruct);
}
