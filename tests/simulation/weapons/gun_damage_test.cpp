/*
 * Fires each enabled weapon in an offline match and compares the health that its target loses with
 * bounds drawn from the weapon's own values. The subscriber to gotHit adds to the bounds while the
 * match runs, and the loop clears them before it pulls the trigger. Beams go to the teammate
 * instead of the enemy, and a gain in health counts as a negative loss.
 */
#include <doctest/doctest.h>

#include "assembly/player_part_collider.h"
#include "support/gun_range.h"
#include "support/staging.h"
#include "support/test_fight.h"

TEST_CASE("in a match, every gun takes or gives the health that the catalogue says") {
  OfflineMatch match({.bots = 3});
  Player& me = SpawnForFight(match);
  Player &enemy = HUDMatch::Other(false), &mate = HUDMatch::Other(true);
  Chance().Seed(1);
  ShotLog log;
  // Armour and glancing have tests of their own.
  float least = 0, most = 0;
  Player::gotHit.Subscribe(log, [&](const RobotHit& blow) {
    const Weapon& gun = *me.ActiveWeapon();
    const float direct = gun.explosive ? gun.directHitDamage : gun.damageCurve.At(0);
    const PartType struck = blow.victim.playerPartColliders.at(blow.hit.hitIndex)->partType;
    const float ofPart = PlayerPartStats::Current().GetPartInfo(struck).damageMultiplier * blow.partFactor;
    const float share = blow.victim.isMine ? 0 : ofPart * blow.angleFactor;
    // Splash lies anywhere between two values, so it widens the bounds, while a direct hit adds
    // the same to both.
    least += share * (blow.isSplash ? gun.minExplosiveDamage : direct);
    most += share * (blow.isSplash ? gun.maxExplosiveDamage : direct);
  });

  for (const PlayerCustomizable* part : PlayerCustomizables::All(CustomizationType::Weapon)) {
    if (!part->enabledForUse) continue;
    const Weapon& gun = static_cast<const Weapon&>(*part);
    CAPTURE(NameOf(gun.weaponType()));
    Player& target = gun.beam ? mate : enemy;
    PutOnGround(me, {});
    PutOnGround(gun.beam ? enemy : mate, Right * 100);
    // Nearer than any gun loses strength, and beyond the own blast.
    PutOnGround(target, Forward * (gun.punch ? 5 : gun.explosive ? 30 : 11));
    me.ActiveCarGun()->SetWeaponType(gun.weaponType());
    match.Run(.7f);
    AimAt(match, target.centerPosition + Up * .2f);
    match.Run(1.2f);
    AimAt(match, target.centerPosition + Up * .2f);  // the camera has settled by now

    // A teammate at full health would have no room for the gain.
    const float before = target.maxHealthCached * (gun.beam ? .5f : 1);
    target.health = before;
    for (const auto& [index, struck] : target.playerPartColliders)
      target.TakePartHealth(index, struck->startHealth);
    target.shield = 0;
    // Longer than the waits below, at most 23.5 together, so that nothing grows back into the
    // measured loss.
    target.timeUntilRegen = target.timeUntilShieldRegen = 100;
    least = most = 0;
    log.shots.clear();
    Pilot::Current().SetShooting(true);
    REQUIRE(match.RunUntil([&] { return !log.shots.empty(); }, 3));
    Pilot::Current().SetShooting(false);
    REQUIRE(match.RunUntil([&] { return target.health != before; }, 20));
    match.Run(.5f);

    const float lost = before - target.health;
    // A loss within the bounds is compared with itself and passes. With bounds of 40 and 60, a
    // loss of 70 is compared with 60 and fails.
    CHECK(lost == doctest::Approx(Clamp(lost, least, most)).epsilon(.01));
  }
}
