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

static bool IsWorthUsingOn(AddonType type, const Player& robot, const Player& enemy) {
  constexpr float BoomReach = 11, BombReach = 20, RainReach = 25, GunReach = 80;
  constexpr float MortarReach = 40, MortarHeight = 20;
  const Vector3 way = enemy.centerPosition - robot.centerPosition;
  const float distance = Length(way);
  if (type == SonicBoom) return distance < BoomReach;
  if (type == QuickBombs) return distance < BombReach && Dot(way, robot.Object().Ahead()) < 0;
  if (type == LaserBarrage) return distance < RainReach;
  if (type == CompactMortar) return way.y < -MortarHeight && Length(OnPlane(way, Up)) < MortarReach;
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
  for (int i = 0; AddonOnVehicle* slot = robot.GetAddonOnSlot(i); i++) {
    const AddonType type = slot->Definition().TypeOfAddon;
    if (slot->HasUses() && CanBotUse(type) && IsWorthUsing(type, slot->timeLastUsed, robot)) slot->Use();
  }
}
