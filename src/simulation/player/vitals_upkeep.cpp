// Health that comes back with time, and fire that takes it. Every
// machine regenerates its own copies between the master's words.
#include "base/clock.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "core/session.h"
#include "match/points/conquest.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

namespace {
constexpr float RegenTick = 0.2f, UsualRegenASecond = 12;

bool MayRegenerate(const Player& player) {
  return player.IsOnMap() && (Gamemodes::CurrentGamemode().regeneratesHealth || player.countOfRegen > 0) &&
         (!Session::Current().inTutorial || player.isMine);
}

float RegenASecond(const Player& player) {
  return UsualRegenASecond * player.bodyClassCustomizationStatsChange.healthRegenSpeedMultiplier *
         player.body->healthRegenSpeedVsTime.At(Clock::Since(player.timeStartedRegen)) *
         player.movement->healthRegenSpeedMultiplier * player.statsChange.healthRegenSpeedMultiplier *
         GetStatsForPerk(ConquestPerkType::HealthRegenSpeed, player.team);
}

bool LacksShield(const Vitals& vitals) {
  return vitals.shield < vitals.maxShieldCached;
}

float RegenDelay(const Player& player) {
  const StatsChange& stats = player.statsChange;
  return player.timeUntilRegen * stats.healthRegenDelayMultiplier *
         (LacksShield(player) ? stats.shieldRegenDelayMultiplier : 1) *
         GetStatsForPerk(ConquestPerkType::HealthRegenDelay, player.team);
}

// The shield first. Says whether there was anything to mend.
bool Mend(Player& robot, float amount) {
  if (LacksShield(robot))
    robot.shield =
        std::min(robot.shield + amount * robot.statsChange.shieldRegenMultiplier, robot.maxShieldCached);
  else if (robot.health >= robot.maxHealthCached)
    return false;
  else if (GameSettings::General().healthRegen)
    robot.health = std::min(robot.health + amount, robot.maxHealthCached);
  return true;
}
}  // namespace

void Player::Regenerate() {
  const float now = Clock::Now(), seconds = now - timeLastRegenTick;
  if (seconds < RegenTick) return;
  timeLastRegenTick = now;
  const bool didBefore = std::exchange(didRegenAtLastChance, false);
  if (!MayRegenerate(*this) || now - timeLastDamaged <= RegenDelay(*this)) return;
  // A scratch just as the wait ends prolongs it on one machine by seconds, and on the next by nothing.
  if (!IsMasterClient() && !hasGrown) return;
  if (std::exchange(timeUntilRegen, 0) > 0) timeStartedRegen = now;
  didRegenAtLastChance = Mend(*this, seconds * RegenASecond(*this));
  if (didRegenAtLastChance) assistedDamagers.clear();
  // Others wait longer after a hit that the master refused, and newcomers know only what was published.
  const bool isSecondOver = int(now - timeStartedRegen) != int(now - seconds - timeStartedRegen);
  if (didRegenAtLastChance != didBefore || (didRegenAtLastChance && isSecondOver)) PublishVitals();
}

void Player::Burn() {
  constexpr float Interval = 0.3f;
  if (!IsBurning()) return;
  const float now = Clock::Now();
  Player* burner = Players::Find(burnerPlayerID);
  if (now - timeLastBurned > timeToBurn || !burner || SameTeamAs(*burner) || !IsAlive())
    return PublishBurner(-1);
  if (now - timeLastDidBurnDamage <= Interval) return;
  timeLastDidBurnDamage = now;
  const Vector3 place = Object().Position();
  GotHit(*burner, {.weaponType = WeaponType::VehicleFire,
                   .worldHitPoint = place,
                   .worldHitNormal = Up,
                   .bulletStartPosition = place,
                   .damageAroundPart = true});
}
