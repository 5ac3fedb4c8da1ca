#include "menus/garage/part_stats.h"

#include <algorithm>

#include "assembly/player_customization.h"
#include "catalogue/body.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/global_config.h"
#include "weapons/guns/car_gun.h"

namespace {
using enum PartStat::Form;

float ShotsAMinute(const Weapon& weapon) {
  return weapon.RPM * weapon.shotsPerBurst;
}

float SpreadOfShot(const Weapon& weapon, const WeaponStats& options, int shot) {
  const std::vector<Vector3>& pattern = weapon.recoilPattern;
  if (pattern.empty())
    return weapon.minSpread + shot * weapon.spreadIncreasePerShot * options.spreadIncreaseMultiplier;
  const float first = pattern[0].z, reached = pattern[std::clamp(shot - 1, 0, int(pattern.size()) - 1)].z;
  return first + options.spreadIncreaseMultiplier * (reached - first);
}

float MeanKick(const Weapon& weapon) {
  if (weapon.recoilPattern.empty()) return weapon.muzzleClimb;
  float way = 0;
  Vector2 last;
  for (const Vector3 point : weapon.recoilPattern) {
    way += Length(Vector2{point.x, point.y} - last);
    last = {point.x, point.y};
  }
  return way / weapon.recoilPattern.size();
}

PartStats OfWeapon(const CarGun& gun) {
  constexpr float FullDamage = 100;
  const Weapon& weapon = *gun.weapon;
  const WeaponStats options = gun.CustomizationStatsChange();
  const float damage = (weapon.explosive ? weapon.directHitDamage : weapon.damageCurve.At(0)) / FullDamage *
                       weapon.projectilesPerShot;
  const PartStat air{"Against air", Bar, damage * weapon.antiAirDamageMultiplier};
  const PartStat ground{"Against ground", Bar, damage * weapon.antiGroundDamageMultiplier};
  if (weapon.UsesGuidedBullets()) return {air, ground};
  return {{"Accuracy", Bar, Accuracy(weapon, options)},
          {"Stability", Bar, Stability(weapon, options)},
          air,
          ground,
          {"RPM", Number, Round(ShotsAMinute(weapon) * options.rpmMultiplier)}};
}

// Without its speed, which shots don't wait for.
PartStats OfTurret(const Turret& turret) {
  return {{"Ammo", Bar, turret.ammoMultiplier * 0.5f},
          {"Reload Speed", Bar, 0.5f / turret.reloadTimeMultiplier - 0.25f * turret.reloadTimeAdd},
          {"Recoil", Drawback, turret.recoilMultiplier * 0.6f}};
}

float TopSpeedShare(const Player& robot, bool hasTurbo) {
  const float full = GameSettings::General().topSpeedUI * GlobalConfig::Current().topSpeedMultiplier;
  return full > 0 ? robot.playerCustomization->TopSpeed(hasTurbo) / full : 0;
}

PartStats OwnStatsOf(const CustomizedPart& slot) {
  const Player& robot = *slot.player;
  switch (slot.customizationType) {
    case CustomizationType::Weapon:
      return OfWeapon(static_cast<const CarGun&>(slot));
    case CustomizationType::Turret:
      return OfTurret(*robot.turret);
    case CustomizationType::Body:
      return {{"Health", Number, std::ceil(robot.maxHealthCached + robot.maxShieldCached)},
              {"Optimal Weight", Capacity, robot.body->optimalWeight}};
    default:
      return {};
  }
}
}  // namespace

// Over a second of fire at most: the magazine of a gun
// that overheats is endless, and would make it look blind.
float Accuracy(const Weapon& weapon, const WeaponStats& options) {
  constexpr float WorstSpread = 0.95f;
  const int shots = std::max(std::min(weapon.shotsPerCharge, int(ShotsAMinute(weapon) / 60)), 1);
  float sum = 0;
  for (int shot = 0; shot < shots; shot++) sum += SpreadOfShot(weapon, options, shot);
  return 1 - std::min(sum / shots, WorstSpread);
}

float Stability(const Weapon& weapon, const WeaponStats& options) {
  return 0.05f / (0.01f + MeanKick(weapon) * options.recoilMultiplier);
}

PartStats StatsOf(const CustomizedPart& slot) {
  const CustomizationType kind = slot.customizationType;
  if (slot.customizationGroup == CustomizationGroup::Aesthetics && kind != CustomizationType::Camo) return {};
  const Player& robot = *slot.player;
  PartStats stats = OwnStatsOf(slot);
  if (kind != CustomizationType::Body) stats.push_back({"Weight", Weight, slot.playerCustomizable->weight});
  if (kind != CustomizationType::Turret)
    stats.push_back({BotWeight, Weight, robot.playerCustomization->CalculatedTotalWeight()});
  stats.push_back({"Top Speed", Bar, TopSpeedShare(robot, false)});
  stats.push_back({"Top Speed Turbo", Bar, TopSpeedShare(robot, true)});
  return stats;
}

PartStats ComparedWith(PartStats now, const PartStats& before) {
  for (PartStat& stat : now)
    if (const auto old = std::ranges::find(before, stat.name, &PartStat::name); old != before.end())
      stat.difference = stat.value - old->value;
  return now;
}
