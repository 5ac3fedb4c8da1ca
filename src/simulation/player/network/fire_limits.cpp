#include "player/network/fire_limits.h"

#include <map>
#include <optional>

#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/weapon.h"
#include "objects/per_game.h"
#include "player/network/lag_allowance.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"

namespace {
// Some hurt as long as they are worn, others only so many seconds after each use. What has been fired or laid
// outlasts both the addon and its robot.
struct AddonWeapon {
  WeaponType weapon;
  AddonType addon;
  std::optional<float> hurtsFor{};
};
constexpr float AtOnce = 3, Salvo = 15, ForEver = 1e6f;

constexpr AddonWeapon WeaponsOfAddons[] = {
    {WeaponType::Spinner, AddonType::Spinner},
    {WeaponType::Shredder, AddonType::Shredder},
    {WeaponType::Melee, AddonType::Claw},
    {WeaponType::Melee, AddonType::Jaw},
    {WeaponType::Melee, AddonType::Shovel},
    {WeaponType::Mine, AddonType::MineDeploy},
    {WeaponType::Mine, AddonType::MineDeploy, ForEver},
    {WeaponType::SonicBoom, AddonType::SonicBoom, AtOnce},
    {WeaponType::ExtraTurret, AddonType::ExtraTurret, Salvo},
    {WeaponType::CompactMortar, AddonType::CompactMortar, Salvo},
    {WeaponType::SelfDestruct, AddonType::SelfDestruct, AtOnce},
    {WeaponType::LaserBarrage, AddonType::LaserBarrage, Salvo},
    {WeaponType::QuickBombs, AddonType::QuickBombs, Salvo},
};

struct AddonUse {
  float lastAt = 0;
  int left = 0;  // to throw, lay or fire
};

struct AddonUses {
  std::map<std::pair<int, AddonType>, AddonUse> all;  // by playerID and addon
};

bool Hurts(const Player& robot, const AddonWeapon& row) {
  if (!row.hurtsFor) return robot.GetAddon(row.addon);
  const auto& uses = PerGame<AddonUses>().all;
  const auto use = uses.find({robot.playerID, row.addon});
  return use != uses.end() && Clock::Since(use->second.lastAt) < *row.hurtsFor;
}
}  // namespace

void NoteAddonUse(const Player& robot, AddonType type, int yield) {
  AddonUse& use = PerGame<AddonUses>().all[{robot.playerID, type}];
  use = {Clock::Now(), std::min(use.left, yield) + yield};  // twin addons may be used at once
}

bool SpendAddonUse(const Player& robot, AddonType type) {
  int& left = PerGame<AddonUses>().all[{robot.playerID, type}].left;
  return left > 0 && left--;
}

bool SpendShot(const Player& robot, WeaponType type) {
  const auto fits = [&](const AddonWeapon& row) { return row.weapon == type && row.hurtsFor; };
  const auto row = std::ranges::find_if(WeaponsOfAddons, fits);
  return row == std::end(WeaponsOfAddons) || SpendAddonUse(robot, row->addon);
}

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
         std::ranges::any_of(WeaponsOfAddons,
                             [&](const AddonWeapon& row) { return row.weapon == type && Hurts(robot, row); });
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
