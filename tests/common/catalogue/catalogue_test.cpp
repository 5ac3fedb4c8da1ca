/*
 * Exercises the catalogue of parts from its JSON text to its use in play. Some tests run the
 * content checks on damaged text and compare the first fault reported; others read loaded parts
 * through PlayerCustomizables and let price replies, random draws for bots and ownership rules
 * work on them. Parts are fetched by reference and changed in place, by the tests as well as by
 * ApplyReply, so a reference taken early shows later changes.
 */
#include <doctest/doctest.h>

#include "backend/account/account_manager.h"
#include "base/content.h"
#include "base/store.h"
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "catalogue/cosmetics.h"
#include "catalogue/customization.h"
#include "catalogue/ownership.h"
#include "catalogue/player_customizables.h"
#include "catalogue/prices.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "objects/scene.h"
#include "support/logged_warnings.h"
#include "support/test_game.h"
#include "tuning/camera_recoil.h"

using Kind = CustomizationType;

// Runs the check of the kind whose folder matches and returns the first note's text, or an empty
// string when nothing was noted. An unknown folder also gives an empty string, because no check
// runs at all.
static std::string FaultsOf(const std::string& file, const Json& json) {
  JsonNotes notes;
  for (const ContentKind& kind : ContentKind::All())
    if (kind.folder == file) kind.check(json, notes);
  return notes.All().empty() ? "" : notes.All().front().text;
}

TEST_CASE_FIXTURE(TestGame, "the bake names a part or an option that is missing") {
  for (const auto& [file, fault] :
       {std::pair<std::string, std::string>{"catalogue/turrets", "wants the Turret Heavy here"},
        {"catalogue/body_options", "wants the option LubedAxles here"}}) {
    const Json whole = *Content::Find(file);
    std::vector<Json> entries(whole.begin(), whole.end());
    entries.erase(entries.begin() + 1);
    CHECK(FaultsOf(file, Json::List(entries)) == fault);
  }
}

TEST_CASE_FIXTURE(TestGame, "the bake names what is misspelt, and what could never be found") {
  const std::tuple<std::string, std::string, std::string> rows[] = {
      {"templates", R"({"Particles": {"effect": "Campfyre"}})", "effect is not there: \"Campfyre\""},
      {"tuning/Gamemodes", R"({"campaignMapsArray": ["FirstLight", "Nowhere"]})", "has no scene"},
      {"tuning/UISettings", R"([{"settingName": "FOV", "page": "Pictures"}])",
       "\"Pictures\" is not one of the names known here"},
      {"catalogue/camos", R"([{"TypeOfCamo": "None", "camoTexture": "camo_playd"}])",
       "is not there: \"camo_playd\""},
      {"catalogue/accessories", R"([{"prefab": "accessory_gnom"}])", "is not there: \"accessory_gnom\""},
      {"bad_words", R"(["go away"])", "is not one word: \"go away\""}};
  for (const auto& [file, content, fault] : rows) CHECK(FaultsOf(file, *Json::Parse(content)) == fault);
}

TEST_CASE_FIXTURE(EmptyGame,
                  "a part is like one above it in all that it leaves out, but never withdrawn with it") {
  // The array stays open after its comma, so that each case below can add its own second entry and
  // the closing bracket.
  const std::string mini =
      R"([{"TypeOfTurret": "Mini", "enabledForUse": false, "weight": 10, "ammoMultiplier": 2},)";
  Put("catalogue/turrets", mini + R"({"TypeOfTurret": "Heavy", "like": "Mini", "weight": 32}])");
  const Turret& heavy = PlayerCustomizables::Get(TurretType::Heavy);
  CHECK((heavy.TypeOfTurret == TurretType::Heavy && heavy.weight == 32 && heavy.ammoMultiplier == 2));
  CHECK(heavy.enabledForUse);
  // An entry may only be like one that stands before it, so its own name fails just as an unknown
  // one does.
  for (const std::string wrong : {"Heavy", "Square", "Nonsense"})
    CHECK(FaultsOf("catalogue/turrets",
                   *Json::Parse(mini + R"({"TypeOfTurret": "Heavy", "like": ")" + wrong + "\"}]")) ==
          "names no Turret above this one: \"" + wrong + "\"");
}

TEST_CASE_FIXTURE(TestGame, "records find what they name") {
  for (const WeaponType id : Enumerators<WeaponType>())
    CHECK(CameraRecoil::Named(PlayerCustomizables::Get(id).recoilScriptable));
  const BodyClass* tank = PlayerCustomizables::Get(BodyType::Mammoth).bodyClass;
  REQUIRE(tank);
  CHECK(tank->classType == ClassType::Tank);
  CHECK(&tank->GetAbilityAtLevel(99) == &tank->abilityLevels.back());
  CHECK(PlayerCustomizables::GetCustomization(BodyClassCustomizationType::Perk2, 1001)->name == "Springs");
  CHECK(PlayerCustomizables::GetCustomization(WeaponCustomizationType::Sight, 10)->name == "Telescope ");
}

TEST_CASE("stats combine: factors multiply, additions add") {
  StatsChange robot{.jumpMultiplier = 2, .maxHealthAdd = 10};
  robot.Multiply({.jumpMultiplier = 3, .maxHealthAdd = 5});
  CHECK(robot.jumpMultiplier == 6);
  CHECK(robot.maxHealthAdd == 15);
}

TEST_CASE_FIXTURE(EmptyGame,
                  "a recoil pattern comes from the text, without its bad lines, or else from the template") {
  Put("templates/Marks", R"({"children": [{"position": [2, 5, 7]}]})");
  Weapon gun;
  gun.recoilPatternPrefab = "Marks";
  gun.BuildRecoilPattern();
  // A template child gives its negated y as x and its x as y, and z is dropped: (2, 5, 7) becomes
  // (-5, 2, 0).
  CHECK(gun.recoilPattern == std::vector<Vector3>{{-5, 2, 0}});
  // The text wins over the template that is still set. The empty line, 7 and x,1 lack two readable
  // leading numbers and are dropped, whereas 40,2,abc keeps its first two and gets 0 for z.
  gun.recoilPatternString = "3.5f, -1.25f\r\n\n7\nx,1\n1,2,0.5f\n40,2,abc";
  gun.BuildRecoilPattern();
  CHECK(gun.recoilPattern == std::vector<Vector3>{{3.5f, -1.25f, 0}, {1, 2, 0.5f}, {40, 2, 0}});
}

TEST_CASE_FIXTURE(TestGame, "bots draw only what suits their side and body, and can handle it") {
  // ForceTeam returns a reference, and the 1 makes the draws come from the alien side until -1 is
  // written back below.
  PlayerCustomizables::ForceTeam() = 1;
  std::set<const Weapon*> drawn;
  for (int i = 0; i < 200; i++) {
    const Body& body = PlayerCustomizables::GetRandomBody(0);
    const auto& gun = static_cast<const Weapon&>(
        PlayerCustomizables::GetRandomCustomizableOfType(Kind::Weapon, body.TypeOfBody, false, 0));
    REQUIRE((body.alien && gun.alien && gun.enabledForUse && !gun.isNone() && !gun.beam &&
             !gun.closeRangeDamage));
    REQUIRE(std::ranges::count(gun.supportedClasses, body.classType) == 1);
    drawn.insert(&gun);
  }
  // Two hundred draws must yield at least nine different guns, otherwise a draw that returned the
  // same suitable gun each time would pass.
  CHECK(drawn.size() > 8);
  PlayerCustomizables::ForceTeam() = -1;
  CHECK(PlayerCustomizables::GetRandomCustomizableOfType(Kind::Weapon, BodyType::Bot, false, 7).isNone());
}

TEST_CASE_FIXTURE(TestGame, "prices that name nothing or no cost are skipped, and the others count") {
  const LoggedWarnings warnings;
  const int shotgunCost = PlayerCustomizables::Get(WeaponType::Shotgun).cost;
  // Two JSON objects joined by !_SEP_!: prices first, then a tuning value. Of the first list only
  // the last entry counts; the others have a type or id outside the catalogue or a cost that is
  // not a number.
  CustomizablePrices::ApplyReply(
      R"({"prices": [{"type": -1, "id": 0, "cost": 1}, {"type": 0, "id": -1, "cost": 1},
    {"type": 11, "id": 0, "cost": 1}, {"type": 0, "id": 3, "cost": "x"}, {"type": 0, "id": 5, "cost": 9, "costsGold": true}],
    "customizableCustomizationPrices": [{"customizationType": 4, "cost": 1},
    {"customizationType": 3, "customizableCustomizationType": 1, "customizableCustomizationID": 2001, "cost": 8}]}
    !_SEP_!{"muzzleVelocityMultiplier": 2})");
  const Weapon& sniper = PlayerCustomizables::Get(WeaponType::Sniper);
  CHECK((sniper.cost == 9 && sniper.costsGold));
  CHECK(PlayerCustomizables::Get(WeaponType::Shotgun).cost == shotgunCost);
  CHECK(PlayerCustomizables::GetCustomization(Kind::Body, 1, 2001)->cost == 8);
  CHECK(warnings.Name("\"type\":11"));

  // A reply cut off in mid-entry changes nothing, so the cost of 9 and the doubled velocity from
  // the first reply stay. The multiplier acts inside MuzzleVelocity() and leaves the field as it
  // was.
  CustomizablePrices::ApplyReply(R"({"prices": [{"type": 0, "id": 5, "co)");
  CHECK(sniper.cost == 9);
  CHECK(sniper.MuzzleVelocity() == 2 * sniper.muzzleVelocity);
}

TEST_CASE_FIXTURE(TestGame, "a part is owned by purchase or by kills, and only from its level on") {
  AccountInfo& account = AccountState::Current().accountInfo;
  Weapon& gun = PlayerCustomizables::Get(WeaponType::Sniper);
  gun.minLevel = 1;
  CHECK_FALSE(Ownership::Unlocked(gun));
  account.unlockedCustomizables = {"type_Weapon_id_5"};
  CHECK(Ownership::Unlocked(gun));
  // Purchase alone does not suffice: the level is checked too, and the million experience points
  // written below lift it far enough without a reload.
  gun.minLevel = 2;
  CHECK_FALSE(Ownership::Unlocked(gun));
  SealedStore().Write("xp", std::int64_t{1'000'000});
  CHECK(Ownership::Unlocked(gun));

  Weapon& free = PlayerCustomizables::Get(WeaponType::MachineGun);
  // [x] stands for the amount needed and [c] for the count so far, and the two characters \n in
  // the text turn into a line break.
  free.unlockRequirements = {{UnlockStatType::Kills, 100, "[x] kills\\n([c])"}};
  account.kills = 40;
  CHECK_FALSE(Ownership::Unlocked(free));
  CHECK(Ownership::UnlockRequirementsString(free) == "100 kills\n(40)\n");
  account.kills = 100;
  CHECK(Ownership::Unlocked(free));
}

TEST_CASE_FIXTURE(TestGame, "a trail comes with its camo, and a sight is bought for one gun") {
  AccountInfo& account = AccountState::Current().accountInfo;
  SealedStore().Write("xp", std::int64_t{100'000'000});
  const Trail& trail = PlayerCustomizables::Get(TrailType::CyanLight);
  CHECK_FALSE(Ownership::Unlocked(trail));
  account.unlockedCustomizables = {PlayerCustomizables::Get(CamoType::NeonFighter).FullIdentifier()};
  CHECK(Ownership::Unlocked(trail));

  const Customization& sight = *PlayerCustomizables::GetCustomization(WeaponCustomizationType::Sight, 1);
  // The identifier holds the kind, the gun's id 5, the customization type 0 and its id 1, so it
  // opens this sight for the Sniper but not for the MachineGun.
  account.unlockedCustomizableCustomizations = {"Weapon_5_0_1"};
  CHECK(Ownership::Unlocked(sight, PlayerCustomizables::Get(WeaponType::Sniper)));
  CHECK_FALSE(Ownership::Unlocked(sight, PlayerCustomizables::Get(WeaponType::MachineGun)));
}
