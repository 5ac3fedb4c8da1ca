/*
 * Keeps a bot's target. It is dropped in any frame once it is no longer worth a fight or has been
 * neither seen nor felt for six seconds, but a new one is chosen only at a look. A look first
 * checks by sight, then lets recent damage turn the bot on whoever dealt it. Both steps share the
 * target, the flag that its place is known and the memory timer, so the second judges by what the
 * first has just found.
 */
#include "bots/bot_lookout.h"

#include "base/easing.h"
#include "bots/bot_skill.h"
#include "match/modes/match_mode.h"
#include "physics/cast.h"
#include "robot/player.h"
#include "room/players.h"
#include "weapons/guns/car_gun.h"

namespace {
constexpr float RememberedSeconds = 6;

float Between(const Player& one, const Player& other) {
  return Distance(one.centerPosition, other.centerPosition);
}

// From the mount, since a muzzle may stick through a wall;
// and not quite to the middle, which a bump can hide.
bool CanSee(const Player& robot, const Player& other) {
  constexpr float Short = 2;
  const Vector3 eye = robot.ActiveCarGun()->Object().Position();
  return IsWayClear(eye, Toward(other.centerPosition, eye, Short));
}

bool WasJustHurtBy(const Player& robot, const Player& other) {
  constexpr float Grudge = 3;
  return robot.lastDamager == &other && Clock::Since(robot.timeLastDamaged) < Grudge;
}

bool IsWorthAFight(const Player& robot, const Player& other) {
  return IsLivingEnemy(robot, other) &&
         (Between(robot, other) <= MatchMode::Current().FightingRange() || WasJustHurtBy(robot, other));
}

Player* NearestInSight(const Player& robot, Vector3 gaze, float fieldOfView) {
  Player* nearest = nullptr;
  for (Player* other : Players::All()) {
    if (!IsWorthAFight(robot, *other)) continue;
    const float distance = Between(robot, *other);
    if (nearest && distance >= Between(robot, *nearest)) continue;
    const bool isAhead = Angle(other->centerPosition - robot.centerPosition, gaze) <= fieldOfView;
    if (isAhead && CanSee(robot, *other)) nearest = other;
  }
  return nearest;
}

// What is far takes longer to make out.
int LooksToMakeOut(float distance) {
  // At 40 m an enemy has to be the nearest in two looks running, at 120 m in four: 1 + ceil(2.4).
  constexpr float MetresPerLook = 50;
  return 1 + static_cast<int>(std::ceil(distance / MetresPerLook));
}
}  // namespace

bool IsLivingEnemy(const Player& robot, const Player& other) {
  return other.IsOnMap() && !robot.SameTeamAs(other);
}

bool BotLookout::Update(Player& robot, Vector3 gaze, const BotSkill& skill) {
  constexpr float SpottingInterval = 1.5f;
  if (!targetPlayer || !IsWorthAFight(robot, *targetPlayer) || !memory.IsRunning()) {
    targetPlayer = nullptr;
    aimingAtPlayer = false;
  }
  // Between looks the last answer stands, so a target that has just hidden still counts as seen
  // until the next one.
  if (!look.Every(skill.lookInterval)) return false;
  CheckAim(robot, gaze, skill);
  Retaliate(robot);
  if (aimingAtPlayer && spotting.Every(SpottingInterval)) targetPlayer->RpcBecameSpotted(robot.playerID);
  return true;
}

void BotLookout::CheckAim(const Player& robot, Vector3 gaze, const BotSkill& skill) {
  Player* seen = NearestInSight(robot, gaze, skill.fieldOfView);
  timesAimingAtSameEnemy = seen == enemyLastAimingAt ? timesAimingAtSameEnemy + 1 : 1;
  enemyLastAimingAt = seen;
  // The present target needs only a clear line, not a place in the field of view, so it isn't lost
  // when the gun turns elsewhere.
  aimingAtPlayer = targetPlayer && (targetPlayer == seen || CanSee(robot, *targetPlayer));
  if (seen && timesAimingAtSameEnemy >= LooksToMakeOut(Between(robot, *seen)) &&
      IsWorthChanging(robot, *seen)) {
    targetPlayer = seen;
    aimingAtPlayer = true;
  }
  if (aimingAtPlayer) memory.Start(RememberedSeconds);
}

// A wounded enemy that is let go heals.
bool BotLookout::IsWorthChanging(const Player& robot, const Player& other) const {
  constexpr float MuchNearer = 0.6f;
  return !aimingAtPlayer || Between(robot, other) < MuchNearer * Between(robot, *targetPlayer);
}

void BotLookout::Retaliate(const Player& robot) {
  constexpr float Reaction = 0.4f;
  Player* damager = robot.lastDamager;
  if (!damager || !WasJustHurtBy(robot, *damager) || !IsLivingEnemy(robot, *damager)) return;
  if (targetPlayer && Between(robot, *targetPlayer) <= Between(robot, *damager)) return;
  // A target in sight at 50 m is kept when the damager is 40 m away, since 40 isn't below 0.6 ×
  // 50. One out of sight is given up for it.
  if (!IsWorthChanging(robot, *damager)) return;
  targetPlayer = damager;
  // Within 0.4 s of the hit it knows whom to fight but not where; a later look can settle that by
  // sight.
  aimingAtPlayer = Clock::Since(robot.timeLastDamaged) > Reaction && CanSee(robot, *damager);
  memory.Start(RememberedSeconds);
}
