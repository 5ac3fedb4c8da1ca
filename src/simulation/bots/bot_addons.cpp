/*
 * Goes through a robot's addon slots and uses what pays off right now: mines by the clock, the
 * forcefield after a hit, flares and smoke against guided shots, and the others when some living
 * enemy is well placed for them. Nothing is remembered here between calls, so each call judges the
 * robot and its surroundings afresh.
 */
#include "bots/bot_addons.h"

#include "assembly/addon_on_vehicle.h"
#include "base/clock.h"
#include "bots/bot_lookout.h"
#include "catalogue/addon.h"
#include "robot/player.h"
#include "room/players.h"
#include "weapons/bullets/guided_shots.h"

using enum AddonType;

// They would drive off a cliff with the rest.
bool CanBotUse(AddonType type) {
  constexpr AddonType Known[] = {SonicBoom,   CompactMortar, MineDeploy, QuickBombs, LaserBarrage,
                                 ExtraTurret, BulletBurner,  Forcefield, Flares,     IRSmoke};
  return std::ranges::count(Known, type) > 0;
}

// Whether the enemy will be where something comes down, if it drives on.
static bool MeetsBlast(const Player& enemy, Vector3 place, float seconds) {
  constexpr float Blast = 6;
  return Distance(enemy.centerPosition + enemy.Velocity() * seconds, place) < Blast;
}

static bool IsWorthUsingOn(AddonType type, const Player& robot, const Player& enemy) {
  constexpr float BoomReach = 11, RainReach = 16, GunReach = 80;
  const float distance = Distance(enemy.centerPosition, robot.centerPosition);
  const Vector3 ahead = robot.Object().Ahead();
  if (type == SonicBoom) return distance < BoomReach;
  // The spot lies 10 behind where the robot will be in a second. At 20 a second straight ahead
  // that is 10 in front of it now, so an enemy standing there counts.
  if (type == QuickBombs) return MeetsBlast(enemy, robot.centerPosition + robot.Velocity() - ahead * 10, 1);
  if (type == LaserBarrage) return distance < RainReach;
  // Three seconds pass before it lands: an enemy 75 ahead who comes closer at 10 a second is met
  // at 45.
  if (type == CompactMortar) return MeetsBlast(enemy, robot.centerPosition + ahead * 45, 3);
  return (type == ExtraTurret || type == BulletBurner) && distance < GunReach && robot.shooting;
}

static bool IsWorthUsing(AddonType type, float timeLastUsed, const Player& robot) {
  constexpr float BetweenMines = 20, HurtBelow = 60, JustNow = 1;
  if (type == MineDeploy) return Clock::Since(timeLastUsed) > BetweenMines;
  if (type == Forcefield)
    return Clock::Since(robot.timeLastDamaged) < JustNow && robot.HealthPercentage() < HurtBelow;
  if (type == Flares || type == IRSmoke)
    return std::ranges::any_of(GuidedShots::Current().guidedBullets,
                               [&](const Bullet* missile) { return GuidedShots::IsAimedAt(missile, robot); });
  return std::ranges::any_of(Players::All(), [&](const Player* other) {
    return IsLivingEnemy(robot, *other) && IsWorthUsingOn(type, robot, *other);
  });
}

void UseAddons(Player& robot) {
  // The first null slot ends the walk.
  for (int i = 0; AddonOnVehicle* slot = robot.GetAddonOnSlot(i); i++) {
    const AddonType type = slot->Definition().TypeOfAddon;
    if (slot->HasUses() && CanBotUse(type) && IsWorthUsing(type, slot->timeLastUsed, robot)) slot->Use();
  }
}
