#include "player/network/fire_limits.h"

#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/weapon.h"
#include "player/network/lag_allowance.h"
#include "player/player.h"
#include "weapons/guns/car_gun.h"

static constexpr std::pair<WeaponType, AddonType> WeaponsOfAddons[] = {
    {WeaponType::Spinner, AddonType::Spinner},
    {WeaponType::Shredder, AddonType::Shredder},
    {WeaponType::Melee, AddonType::Claw},
    {WeaponType::Melee, AddonType::Jaw},
    {WeaponType::Melee, AddonType::Shovel},
    {WeaponType::Mine, AddonType::MineDeploy},
    {WeaponType::SonicBoom, AddonType::SonicBoom},
    {WeaponType::ExtraTurret, AddonType::ExtraTurret},
    {WeaponType::CompactMortar, AddonType::CompactMortar},
    {WeaponType::SelfDestruct, AddonType::SelfDestruct},
    {WeaponType::RobotExplosion, AddonType::SelfDestruct},
    {WeaponType::LaserBarrage, AddonType::LaserBarrage},
    {WeaponType::QuickBombs, AddonType::QuickBombs},
};

bool HasAsGun(const Player& robot, WeaponType type) {
  return std::ranges::any_of(robot.carGuns, [&](const CarGun* gun) { return gun->weaponType == type; });
}

// Its last shots may still be in the air.
static bool HadJustNow(const Player& robot, WeaponType type) {
  constexpr float LongestFlight = 8;
  const auto found = robot.laidAside.find(type);
  return found != robot.laidAside.end() && Clock::Since(found->second) < LongestFlight;
}

bool Carries(const Player& robot, WeaponType type) {
  return HasAsGun(robot, type) || HadJustNow(robot, type) ||
         std::ranges::any_of(WeaponsOfAddons, [&](const auto& row) {
           return row.first == type && robot.GetAddon(row.second);
         });
}

// Reports come in bunches, and perks and twin addons fire faster than the catalogue says.
bool KeepsRateOfFire(double& firingUntil, const Weapon& weapon, float shots, float leniency, float age) {
  constexpr float LongestBunch = 1.5f;
  const float shotsASecond = weapon.RPM / 60 * weapon.shotsPerBurst * leniency;
  // By the watch, since game time falls behind on a slow machine. What it reads now may have waited a frame.
  const double now = Clock::Unscaled() - Clamp(age, 0, LongestLag);
  firingUntil = std::max(firingUntil, now - Clock::UnscaledFrameTime());
  if (firingUntil - now > LongestBunch) return false;
  firingUntil += shots / (shotsASecond * std::max(Clock::timeScale, 1.f));
  return true;
}
