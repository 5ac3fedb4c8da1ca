/*
 * Flies the shots of the guns that bots can use in small steps against a target on a straight
 * course, to see that the computed lead brings them together.
 */
#include "bots/bot_gunner.h"

#include <doctest/doctest.h>

#include "bots/bot_loadout.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "support/test_game.h"
#include "weapons/bullets/ballistics.h"

TEST_CASE("a shot at the lead point meets a robot that drives across, whatever the gun") {
  const TestGame game;
  constexpr Vector3 Start{0, 0, 40}, Velocity{12, 0, 3};
  constexpr float Step = 0.001f;
  for (const PlayerCustomizable* part : PlayerCustomizables::All(CustomizationType::Weapon)) {
    const Weapon& gun = static_cast<const Weapon&>(*part);
    if (!gun.enabledForUse || !BotsCanHandle(gun) || gun.hitscanInstantRaycast) continue;
    Ballistics shot =
        Ballistics::Launch({}, Unit(LeadPoint(gun, {}, Start, Velocity)) * gun.MuzzleVelocity(), {});
    float miss = INFINITY;
    // Both places are taken at the same age of the shot, so passing through the target's path too
    // early or too late still counts as a miss.
    for (; shot.age < 3; shot.Advance(gun, Step))
      miss = std::min(miss, Distance(shot.position, Start + Velocity * shot.age));
    CAPTURE(gun.name);
    CHECK(miss < 1.2f);
  }
}

TEST_CASE("a gun whose shots don't move is aimed straight") {
  const TestGame game;
  Weapon gun;
  // Rules out that the straight aim is owed to a shot that hits at once.
  gun.hitscanInstantRaycast = false;
  CHECK(LeadPoint(gun, {}, Forward, Right) == Forward);
}
