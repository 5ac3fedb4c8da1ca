/*
 * Three rules are checked on plain values, without a match: how much a hit is worth, how it is
 * split between shield and health, and which bonuses a kill earns. Each has a table whose rows
 * change a few facts and give the whole result. The rules can therefore be followed with pen and
 * paper, and a change of tuning inside them shows as a row that no longer adds up.
 */
#include <doctest/doctest.h>

#include "catalogue/weapon.h"
#include "player/damage/damage_formula.h"
#include "player/score/kill_bonuses.h"
#include "support/test_game.h"

TEST_CASE_FIXTURE(TestGame, "what a hit is worth, by report, robots and weapon") {
  Weapon rifle, rocket, saw;
  // A straight line from 20 down to 10 over 100 m, so 80 m gives 12. Half the dropoff loses 4
  // instead of 8 and gives 16, and the multiplier against aircraft doubles that to 32.
  rifle.damageCurve = rocket.damageCurve = saw.damageCurve = Curve(std::vector<Vector2>{{0, 20}, {100, 10}});
  rifle.antiAirDamageDropoff = 0.5f;
  rifle.antiAirDamageMultiplier = 2;
  rocket.explosive = saw.closeRangeDamage = true;
  rocket.directHitDamage = 200;

  // The normal looks back at the shooter by default, a square hit; Up stands at a right angle to
  // the shot, a graze. The weapon type is the same throughout, so what sets the rows apart comes
  // from the Weapon.
  const auto at = [](float distance, float amount = 0, Vector3 normal = -Forward) {
    return HitReport{.weaponType = WeaponType::MachineGun,
                     .worldHitPoint = Forward * distance,
                     .worldHitNormal = normal,
                     .explosiveOrHitDamage = amount};
  };
  const Attacker strong{.damageMultiplier = 2, .nonExplosiveMultiplier = 1.5f, .explosiveMultiplier = 0.5f};
  // The strong robot's bullet makes 12 * 2 * 1.5 * 0.5 = 18, the last factor being the part's. Saw
  // and rocket leave out the 2: 10 * 1.5 = 15 for the blow, 40 * 0.5 = 20 for the splash, 200 *
  // 1.5 = 300 for the direct hit. Sparing takes 12 down to 3.6, but 200 down to 35 and not to 60.
  const struct {
    std::string what;
    float damage;
    const Weapon& weapon;
    HitReport hit;
    Attacker attacker{};
    Target target{};
    DamageRules rules{};
  } rows[] = {
      {"by distance", 12, rifle, at(80)},
      {"half the dropoff", 16, rifle, at(80), {}, {}, {.dropoff = 0.5f}},
      {"an aircraft", 32, rifle, at(80), {}, {.isAircraft = true}},
      {"a graze", 6, rifle, at(80, 0, Up)},
      {"a graze, where the angle is all", 0, rifle, at(80, 0, Up), {}, {}, {.angleSignificance = 1}},
      {"a strong robot on armour", 18, rifle, at(80), strong, {.partMultiplier = 0.5f}},
      {"a bullet that claims more", 12, rifle, at(80, 500)},
      {"a blow has no angle, and ignores the class", 15, saw, at(2, 10, {}), strong},
      {"a splash", 20, rocket, at(80, 40, Up), strong},
      {"a direct hit is no blast", 300, rocket, at(80, 200), strong},
      {"a direct hit that glances off", 100, rocket, at(80, 200, Up)},
      {"the pupil", 3.6f, rifle, at(80), {}, {.isSpared = true}},
      {"the pupil under a rocket", 35, rocket, at(80, 200), {}, {.isSpared = true}},
  };
  for (const auto& row : rows) {
    CAPTURE(row.what);
    CHECK(DamageOf(row.hit, row.weapon, row.attacker, row.target, row.rules).damage ==
          doctest::Approx(row.damage));
  }
}

TEST_CASE("the shield goes first, and healing mends health first") {
  // Unless the damage goes through, what exceeds the shield is lost: 50 on a shield of 30 leaves
  // health at 100. Healing behaves alike, as 15 on a health of 90 fills it to 100 and passes
  // nothing on. The share on health is reported uncapped (25 on a health of 10), that on the
  // shield only as far as it held.
  const struct {
    float health, shield, damage;
    bool goesThrough;
    float healthAfter, shieldAfter, onHealth, onShield;
  } rows[] = {
      {100, 30, 10, true, 100, 20, 0, 10},    {100, 30, 50, false, 100, 0, 0, 30},
      {100, 30, 50, true, 80, 0, 20, 30},     {10, 0, 25, false, 0, 0, 25, 0},
      {130, 0, 5, false, 125, 0, 5, 0},       {90, 10, -15, false, 100, 10, -15, 0},
      {100, 10, -15, false, 100, 25, 0, -15}, {100, 50, -15, false, 100, 50, 0, 0},
  };
  for (const auto& row : rows) {
    CAPTURE(&row - rows);
    Vitals vitals{.health = row.health, .shield = row.shield, .maxShieldCached = 50};
    const LandedDamage landed = Inflict(vitals, row.damage, row.goesThrough);
    CHECK(vitals.health == row.healthAfter);
    CHECK(vitals.shield == row.shieldAfter);
    CHECK(landed.onHealth == row.onHealth);
    CHECK(landed.onShield == row.onShield);
  }
}

TEST_CASE_FIXTURE(TestGame, "the bonuses of a kill begin at their thresholds") {
  // The first row stays below every threshold it touches and earns nothing. The lines are compared
  // as one string, so their order counts too.
  const std::pair<KillFacts, std::string> rows[] = {
      {{.distance = 400, .killsOfThisVictim = 2, .airKills = 3, .tracksKills = 3, .victimStreak = 3}, ""},
      {{.distance = 500, .isRevenge = true}, "REVENGE 50;LONGSHOT (500m) 100;"},
      {{.killsInARow = 2, .airKills = 4}, "AIR DEFENDER 50;DOUBLE KILL 50;"},
      {{.killsInARow = 5, .victimStreak = 4}, "KILLING SPREE (5) 50;KILLSTREAK STOPPED(4) 50;"},
      {{.victimName = "Rex", .killsOfThisVictim = 3, .isUpsideDown = true},
       "DOMINATING Rex 100;UPSIDE-DOWN KILL 150;"},
  };
  for (const auto& [kill, expected] : rows) {
    std::string lines;
    for (const PointsEarned& line : BonusesFor(kill))
      lines += line.reason + " " + std::to_string(line.points) + ";";
    CHECK(lines == expected);
  }
}
