/*
 * Draws parts for bots again and again and judges the results as a whole: each draw must fit its
 * side and body, the two sides must get their kinds in the right proportion, and the settings must
 * decide which ways of moving turn up. The draws are random, so the tests seed the generator
 * first. The helpers at the top switch kinds on or off for a side and gather the kinds that come
 * out.
 */
#include "bots/bot_loadout.h"

#include <doctest/doctest.h>

#include <array>
#include <map>
#include <set>

#include "base/random.h"
#include "base/value.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "core/session.h"
#include "core/ui_settings.h"
#include "support/test_game.h"
#include "tuning/gamemodes.h"

namespace {
using Kinds = std::set<std::string>;

// A set keeps which kinds came up, not how often. Many draws are needed, as a kind that is missing
// from a few could still be allowed.
Kinds KindsDrawn(int team) {
  Kinds kinds;
  for (int draw = 0; draw < 200; draw++) {
    const RobotParts parts = DrawBotParts(team, MovementKindsForBots(team));
    kinds.insert(PlayerCustomizables::Get(*parts.movementType)
                     .ByKind<std::string>("wheels", "legs", "wings", "rotor"));
  }
  return kinds;
}

// Kinds that aren't named are switched off, so a call replaces the side's whole choice. For side 0
// and LEGS the setting is BOTS_LEGS_0.
void Allow(int side, const Kinds& settings) {
  for (const std::string kind : {"WHEELS", "LEGS", "HELI", "WINGS"})
    REQUIRE(UISettings::Set("BOTS_" + kind + "_" + std::to_string(side), settings.contains(kind)));
}
}  // namespace

TEST_CASE("a bot's parts fit its side and body, and it can handle them") {
  const TestGame game;
  Chance().Seed(1);
  for (int draw = 0; draw < 500; draw++) {
    const int team = draw % 2;
    const RobotParts parts = DrawBotParts(team, {true, true, true, true});
    REQUIRE(PlayerCustomizables::Get(parts.bodyType).SuitsTeam(team));
    REQUIRE(PlayerCustomizables::Get(*parts.movementType).Fits(parts.bodyType, team));
    for (size_t slot = 0; slot < parts.weapons.size(); slot++) {
      const Weapon& gun = PlayerCustomizables::Get(parts.weapons[slot]);
      REQUIRE(gun.Fits(parts.bodyType, team));
      // Slot 0 must hold a primary gun, and no other slot may.
      REQUIRE((gun.equipType == EquipType::Primary) == (slot == 0));
      REQUIRE_FALSE((gun.isNone() || gun.closeRangeDamage || gun.beam || gun.firesLikeMortar));
    }
    for (const AddonType addon : parts.addons)
      REQUIRE_FALSE(
          std::set{AddonType::None, AddonType::FlashGrenade, AddonType::SmokeGrenade}.contains(addon));
  }
}

TEST_CASE(
    "no side's bots come late to every point: they walk and fly as often, and the humans' are lighter") {
  const TestGame game;
  Chance().Seed(1);
  // Body classes and kinds of movement share this table, each with a count for either side. The
  // sides take turns, so both get 2000 draws and their counts can be compared directly.
  std::map<std::string, std::array<int, 2>> drawn;
  for (int draw = 0; draw < 4000; draw++) {
    const RobotParts parts = DrawBotParts(draw % 2, {.wheels = true, .legs = true, .rotors = true});
    drawn[std::string(NameOf(PlayerCustomizables::Get(parts.bodyType).classType))][draw % 2]++;
    drawn[PlayerCustomizables::Get(*parts.movementType).ByKind("wheels", "legs", "wings", "rotor")]
         [draw % 2]++;
  }
  // The humans' are light a little more often, which makes up for their slower wheels.
  const std::map<std::string, float> humansShare{{"Scout", 4 / 3.f}, {"Assault", 5 / 6.f}, {"Tank", 5 / 6.f}};
  for (const auto& [what, times] : drawn) {
    CAPTURE(what);
    const float share = humansShare.contains(what) ? humansShare.at(what) : 1;
    // If side 1 drew 600 Scouts, side 0 should have about 800, give or take a fifth. What has no
    // entry in the shares is expected equally often.
    CHECK(times[0] == doctest::Approx(share * times[1]).epsilon(0.2));
  }
}

TEST_CASE("what bots move on follows each side's settings, unless the match has its own idea") {
  const TestGame game;
  Chance().Seed(1);
  Allow(0, {"LEGS", "WINGS"});
  // With everything switched off a side still has to move, and falls back on wheels.
  Allow(1, {});
  CHECK(KindsDrawn(0) == Kinds{"legs", "wings"});
  CHECK(KindsDrawn(1) == Kinds{"wheels"});

  // The case runs again from the top for each subcase, so each special match is set against the
  // same settings.
  SUBCASE("first games") {
    Session::Current().inFirstOfflineGames = true;
    CHECK(KindsDrawn(1) == Kinds{"wheels", "legs", "wings", "rotor"});
  }
  SUBCASE("tutorial") {
    Session::Current().inTutorial = true;
    CHECK(KindsDrawn(0) == Kinds{"wheels", "legs"});
  }
  SUBCASE("air battles") {
    Gamemodes::SetCurrentGamemode(Gamemode::AirBattles);
    CHECK(KindsDrawn(1) == Kinds{"rotor"});
  }
  SUBCASE("a forced side") {
    // Side 0 is asked for, but both its settings and its bodies now come from side 1.
    PlayerCustomizables::ForceTeam() = 1;
    CHECK(KindsDrawn(0) == Kinds{"wheels"});
    CHECK(PlayerCustomizables::Get(DrawBotParts(0, {}).bodyType).alien);
  }
}
