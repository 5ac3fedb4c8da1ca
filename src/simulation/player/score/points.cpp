// Points: the lines that their owner reads at once, and the score, which only the master writes.
#include "backend/account/play_statistics.h"
#include "base/clock.h"
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "catalogue/points_type.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "player/score/kill_bonuses.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/game_text_settings.h"

// Can be called on the owner's machine and on the master's alike: AddScore drops the points where
// the score may not be written, and the tally and the line are left to the owner.
void Player::AwardPoints(const PointsEarned& line) {
  if (MatchManager::IsDecided()) return;
  AddScore(line.points);
  TallyPoints("kills_extra", line.points);
  if (isMine) pointsEarned.Raise(line);
}

// Bots get a flat sum for each kill instead.
void Player::AddScore(int points) {
  // Outside a room there is no master to wait for, so this machine writes the score itself.
  if (!MatchManager::IsDecided() && !IsBot() && (IsMasterClient() || !IsInRoom()))
    PublishScore(score + points);
}

// The count rises with each call, even for 0 points, as when CreditKill finds no bonus.
void Player::TallyPoints(const std::string& category, int points) {
  if (!isMine) return;
  PointsForMatch& tally = pointsForMatch[category];
  tally.count++;
  tally.pointsTotal += points;
}

void Player::SaveUpDamagePoints(float damage) {
  const GameGeneralSettings& general = GameSettings::General();
  if (general.showHitPoints) dmgPointsToAddAtNextTick += damage * general.pointsPerKillPerHP;
}

void Player::CountDamagePoints() {
  constexpr float Interval = 1.5f;
  if (Clock::Since(timeLastDidPointsTick) < Interval) return;
  timeLastDidPointsTick = Clock::Now();
  // The sum is emptied whatever it rounds to, so no remainder is carried over: 3.4 pays 3, and 0.4
  // pays nothing.
  const int points = static_cast<int>(Round(std::exchange(dmgPointsToAddAtNextTick, 0)));
  if (points == 0) return;
  AddScore(points);
  TallyPoints("kills_extra", points);
}

void Player::DamagedPlayer(int damagedPlayerID, float damageOnHealth, float damageOnShield, int weaponType,
                           Vector3 worldHitPoint, bool, int) {
  constexpr float LongestPause = 1.5f, MostDamage = 1e6f;
  Player* victim = Players::Find(damagedPlayerID);
  const std::optional<WeaponType> weapon = EnumeratorOf<WeaponType>(weaponType);
  const float total = damageOnHealth + damageOnShield;
  // These checks stand before the first write, so a call with an unknown victim or weapon, a
  // negative part or too large a total leaves the victim's running total as it was.
  if (!isMine || !victim || victim == this || !weapon) return;
  if (damageOnHealth < 0 || damageOnShield < 0 || total > MostDamage) return;

  // Hits of 20 and 30 a second apart show totals of 20 and 50. A hit of 10 two seconds later
  // begins anew at 10. The exchange restarts the pause at each hit, so steady fire keeps one total
  // going.
  const bool beginsTotal =
      Clock::Now() - std::exchange(victim->timeLastDamagedByLocalPlayer, Clock::Now()) > LongestPause;
  float& runningTotal = victim->lastDamageRoundupFromLocalPlayer;
  runningTotal = total + (beginsTotal ? 0 : runningTotal);
  SaveUpDamagePoints(total);
  if (!RoomClient::IsOffline()) PlayStatistics::TrackWeaponDamage(*weapon, total);
  damageDealt.Raise(
      {*victim, *weapon, worldHitPoint, damageOnHealth, damageOnShield, runningTotal, beginsTotal});
}

// Shows and tallies the assist but leaves the score alone. The points come from this machine's
// settings, not from the call.
void Player::RpcGotKillAssist(int killedPlayerID, float) {
  if (!isMine || !Players::Find(killedPlayerID)) return;
  const int points = PointsForAssist();
  pointsEarned.Raise({Translate(GameSettings::Texts().killAssistText), points, 1, PointsEarned::White,
                      GameSettings::General().pointsFeedKillDelay});
  TallyPoints("assists", points);
}

// Only the line and the tally: what it is worth is the sender's to add to the score.
void Player::RpcGotPoints(int pointsTypeInt, int pointsAmount) {
  constexpr int Most = 1000;
  const std::optional<PointsType> type = EnumeratorOf<PointsType>(pointsTypeInt);
  // Both 0 and 1000 still pass. A type other than the three below is tallied without a line.
  if (!isMine || !type || pointsAmount < 0 || pointsAmount > Most || MatchManager::IsDecided()) return;
  TallyPoints(type == PointsType::TeammateRespawned ? "objective" : "kills_extra", pointsAmount);
  if (type == PointsType::TeammateRespawned)
    pointsEarned.Raise({Translate("TEAMMATE RESPAWNED"), pointsAmount});
  if (type == PointsType::AbilityGiven)
    pointsEarned.Raise(
        {Translate("[x] (TEAMMATE)", Translate(body->bodyClass->abilityName)), pointsAmount, 1});
  if (type == PointsType::AbilitiesNulled)
    pointsEarned.Raise({Translate("ENEMY ABILITIES REMOVED"), pointsAmount, 1});
}
