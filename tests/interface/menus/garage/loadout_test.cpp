#include <doctest/doctest.h>

#include <set>

#include "base/store.h"
#include "base/text.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/cosmetics.h"
#include "catalogue/customization.h"
#include "catalogue/loadout_keys.h"
#include "catalogue/movement.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "menus/garage/garage_texts.h"
#include "menus/garage/loadout_rules.h"
#include "support/test_garage.h"

using doctest::Approx;
using Kind = CustomizationType;

namespace {
constexpr BodyType Assault = BodyType::StandardV2, Tank = BodyType::StandardV2Big;

std::string Names(const PartList& parts, size_t most = 99) {
  std::vector<std::string> names;
  for (const PlayerCustomizable* part : parts)
    if (names.size() < most) names.push_back(part->name);
  return Join(names, ", ");
}

std::string Saved(Kind kind, int slot, BodyType body) {
  return PlayerCustomizables::Find(kind, SavedLoadout::GetSavedCustomizable(kind, slot, 0, body))->name;
}

template <class Id>
void Fit(Id id, int slot = 0) {
  const PlayerCustomizable& part = PlayerCustomizables::Get(id);
  const CustomizeScreen& garage = *CustomizeScreen::Instance;
  garage.Editor().SetCustomization(*garage.Robot().playerCustomization->Slot(part.customizationType, slot),
                                   part);
}
}  // namespace

TEST_CASE("A saved part that can't be driven is replaced, on the robot and in the save") {
  struct Row {
    std::string why;
    Kind kind;
    int slot, id;
    std::string becomes;
  };
  for (const Row& row :
       std::vector<Row>{{"legal", Kind::Weapon, 0, int(WeaponType::MG44), "Overtime"},
                        {"an empty addon is legal", Kind::Addon, 0, 0, "Empty Slot"},
                        {"gone", Kind::Weapon, 0, 9999, "Workhorse"},
                        {"negative", Kind::Movement, 0, -3, "Ordinary Wheels"},
                        {"locked", Kind::Weapon, 1, int(WeaponType::RPG), "Plan B"},
                        {"of another class", Kind::Weapon, 0, int(WeaponType::Sniper), "Workhorse"},
                        {"of the other side", Kind::Weapon, 0, int(WeaponType::PlasmaRifle), "Workhorse"},
                        {"a main gun on a side mount", Kind::Weapon, 1, int(WeaponType::Hammer), "Plan B"},
                        {"no gun", Kind::Weapon, 0, 0, "Workhorse"},
                        {"barred from this body", Kind::Addon, 0, int(AddonType::Flares), "Second Wind"},
                        {"a locked turret", Kind::Turret, 0, int(TurretType::Heavy), "Desk"},
                        {"a mount that isn't there", Kind::Weapon, 2, int(WeaponType::P9), "Bare Mount"}}) {
    CAPTURE(row.why);
    TestGame game;
    Own(WeaponType::MG44, WeaponType::Sniper);
    PlayerCustomizables::Get(AddonType::Flares).disabledForBodies = {Tank};
    SavedLoadout::SaveBodyTypeForTeam(0, Tank);
    PlainStore().Write(LoadoutKeys::GetIdentifierKeyWithSlot(row.kind, row.slot, 0, Tank), row.id);
    OpenGarage(game);
    CHECK(Worn(row.kind, row.slot) == row.becomes);
    CHECK(Saved(row.kind, row.slot, Tank) == row.becomes);
  }
}

TEST_CASE_FIXTURE(TestGame, "Nobody has to buy the sight that a gun comes with") {
  constexpr auto Sight = WeaponCustomizationType::Sight;
  for (const PlayerCustomizable* part : PlayerCustomizables::All(Kind::Weapon)) {
    const int ownSight = int(static_cast<const Weapon*>(part)->scopeType);
    const Customization* sight = PlayerCustomizables::GetCustomization(Sight, ownSight);
    CAPTURE(part->name);
    CHECK((!sight || IsAvailable(*sight, *part, ClassType::Assault)));
  }
  const Customization& bought = *PlayerCustomizables::GetCustomization(Sight, int(SightType::Sniper));
  CHECK(!IsAvailable(bought, PlayerCustomizables::Get(WeaponType::P9), ClassType::Assault));
}

TEST_CASE_FIXTURE(TestGame, "Guns are offered the perks that do something for them") {
  struct Row {
    WeaponType gun;
    std::string perks;
  };
  for (const Row& row :
       {Row{WeaponType::MachineGun, "Big Spoonfuls, Counterweight, Short Fuse, Elbow Room, Deep Breath"},
        {WeaponType::PlasmaRifle, "Big Spoonfuls, Counterweight, Short Fuse, Elbow Room, Deep Breath"},
        {WeaponType::RPG, "Counterweight"},
        {WeaponType::CrackL2, "Big Spoonfuls, Counterweight, Short Fuse"},
        {WeaponType::HealingBeamHuman, "Big Spoonfuls, Short Fuse"},
        {WeaponType::Puncher, "Short Fuse"}}) {
    CAPTURE(NameOf(row.gun));
    std::vector<std::string> names;
    for (const int kind : {1, 2})
      for (const Customization* option : OptionsFor(PlayerCustomizables::Get(row.gun), kind))
        if (option->customizationID != 0 && option->name != "Library Voice") names.push_back(option->name);
    CHECK(Join(names, ", ") == row.perks);
  }
}

TEST_CASE_FIXTURE(TestGame, "A perk that was bought with one hull works on all of them") {
  const Weapon& gun = PlayerCustomizables::Get(WeaponType::MachineGun);
  const Customization& perk =
      *PlayerCustomizables::GetCustomization(WeaponCustomizationType::Perk1, int(AccessoryType::Overclock));
  CHECK(!IsAvailable(perk, gun, ClassType::Tank));
  AccountState::Current().accountInfo.unlockedCustomizableCustomizations.push_back(perk.FullIdentifier(gun));
  CHECK(IsAvailable(perk, gun, ClassType::Tank));
}

TEST_CASE("What was bought stays saved until the account says that it isn't owned") {
  TestGame game;
  ReachRank(12);
  SavedLoadout::SaveBodyTypeForTeam(0, Tank);
  SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(WeaponType::MG44), 0, 0, Tank);
  SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(TurretType::Heavy), 0, 0, Tank);
  OpenGarage(game);
  CustomizeScreen::Instance->SelectTeam(1);
  CustomizeScreen::Instance->SelectTeam(0);
  CHECK(Worn(Kind::Weapon) == "Overtime");
  CHECK(Saved(Kind::Turret, 0, Tank) == "Penthouse");

  Own(WeaponType::MG44);
  CustomizeScreen::Instance->SelectTeam(0);
  CHECK(Saved(Kind::Weapon, 0, Tank) == "Overtime");
  CHECK(Saved(Kind::Turret, 0, Tank) == "Desk");
}

TEST_CASE("A saved body that is gone or of the other side gives way to one that isn't") {
  for (const int id : {777, int(BodyType::Bot02)}) {
    TestGame game;
    PlainStore().Write(LoadoutKeys::IdentifierSavedBody(0), id);
    OpenGarage(game);
    const Body& body = CustomizeScreen::Instance->SavedBody();
    CHECK((body.cost == 0 && body.human));
    CHECK(Worn(Kind::Body) == body.name);
  }
}

TEST_CASE("Where nothing at all is owned, the robot still stands") {
  TestGame game;
  Own();
  for (const Kind kind : {Kind::Body, Kind::Turret, Kind::Movement, Kind::Weapon})
    for (PlayerCustomizable* part : PlayerCustomizables::All(kind)) part->cost = 100;
  OpenGarage(game);
  CustomizeScreen::Instance->Randomize();
  game.Run(0.1f);
  CHECK(Worn(Kind::Body) == "Foreman");
  CHECK(Worn(Kind::Turret) == "Desk");
  CHECK(Worn(Kind::Weapon) == "Bare Mount");
}

TEST_CASE("A third mount gets a gun, and trying on another turret doesn't take it away") {
  TestGame game;
  Own(TurretType::Heavy, WeaponType::RPG);
  OpenGarage(game);
  Fit(Tank);
  Fit(TurretType::Heavy);
  CHECK(Saved(Kind::Weapon, 2, Tank) == "Strong Letter");
  Fit(TurretType::Armored);
  CHECK(Worn(Kind::Weapon, 2) == "Bare Mount");
  CHECK(Saved(Kind::Weapon, 2, Tank) == "Strong Letter");
  CHECK(Saved(Kind::Turret, 0, Tank) == "Penthouse");
  CHECK(Saved(Kind::Turret, 0, Assault) == "Desk");
}

TEST_CASE("A camo brings its effect, which is saved only with the camo") {
  TestGame game;
  PlayerCustomizables::Get(CamoType::Green).effectType = EffectType::CyanOrb;
  PlayerCustomizables::Get(EffectType::CyanOrb).cost = 0;
  OpenGarage(game);
  Fit(CamoType::Green);
  CHECK(Worn(Kind::Effects) == "Pet Light");
  CHECK(Saved(Kind::Effects, 0, Assault) == "Nothing Extra");
  Own(CamoType::Green);
  Fit(CamoType::Green);
  CHECK(Saved(Kind::Effects, 0, Assault) == "Pet Light");
  // It goes with the camo, but what the player has chosen stays.
  Own(CamoType::Nature);
  Fit(CamoType::Nature);
  CHECK(Worn(Kind::Effects) == "Nothing Extra");
  CHECK(Saved(Kind::Effects, 0, Assault) == "Nothing Extra");
  Fit(EffectType::CyanOrb);
  Fit(CamoType::None);
  CHECK(Worn(Kind::Effects) == "Pet Light");
  CHECK(Saved(Kind::Effects, 0, Assault) == "Pet Light");
}

TEST_CASE("Random loadouts vary, and need no repair") {
  TestGame game;
  Own(WeaponType::PK14, WeaponType::MG44, TurretType::ZovozeHeavy, AddonType::Jaw);
  OpenGarage(game);
  CustomizeScreen& garage = *CustomizeScreen::Instance;
  garage.SelectTeam(1);
  std::set<std::string> guns;
  for (int i = 0; i < 60; i++) {
    garage.Randomize();
    guns.insert(Worn(Kind::Weapon));
    for (const CustomizedPart* slot : garage.Robot().playerCustomization->Slots()) {
      if (!slot->enabledForUse) continue;
      const Fitting fitting = garage.Editor().FittingOf(*slot);
      REQUIRE((fitting.IsLegal(*slot->playerCustomizable) && fitting.HasRoomFor(*slot->playerCustomizable)));
      REQUIRE(garage.Editor().SavedIn(*slot) == slot->playerCustomizable);
    }
  }
  CHECK(guns.size() >= 4);
  CHECK(guns.contains("Stutter"));
}

TEST_CASE("Lists begin with what can be kept") {
  TestGame game;
  Own(TurretType::Armored, TurretType::Heavy, WeaponType::MP14);
  CHECK(Names(Fitting{Kind::Turret, 0, Assault, 0}.Listed()) ==
        "Lazy Susan, Helmet, Desk, Penthouse, Pantry");
  CHECK(Names(Fitting{Kind::Turret, 0, Tank, 0}.Listed()) == "Lazy Susan, Penthouse, Helmet, Desk, Pantry");
  CHECK(Names(Fitting{Kind::Turret, 0, Assault, 1}.Listed(), 3) == "Lazy Susan, Eyelid, Radiator");
  CHECK(Names(Fitting{Kind::Weapon, 1, Assault, 0}.Listed(), 3) == "Plan B, Sewing Machine, Strong Letter");
  CHECK(Names(Fitting{Kind::Movement, 0, Assault, 0, {}, true}.Listed()) == "Food Mixer, Borrowed Wings");

  const Fitting addon{Kind::Addon, 0, Assault, 0};
  const PartList attack = addon.Listed(CategoryType::Addon_Attack);
  CHECK(attack.front()->isNone());
  CHECK(std::ranges::count(attack, CategoryType::Addon_Attack, &PlayerCustomizable::category) ==
        attack.size() - 1);
  CHECK(addon.Categories().size() == 4);

  for (PlayerCustomizable* camo : PlayerCustomizables::All(Kind::Camo))
    static_cast<Camo*>(camo)->priority = PriorityInUI::Low;
  PlayerCustomizables::Get(CamoType::Nature).priority = PriorityInUI::Top;
  PlayerCustomizables::Get(CamoType::Frost).priority = PriorityInUI::High;
  CHECK(Names(Fitting{Kind::Camo, 0, Assault, 0}.Listed(), 4) == "Bare Paint, Picnic, First Snow, Cabbage");
}

TEST_CASE("Accuracy and stability, with and without a recoil pattern") {
  Weapon gun;
  gun.shotsPerCharge = 3;
  gun.RPM = 600;
  gun.minSpread = 0.2f;
  gun.spreadIncreasePerShot = 0.1f;
  gun.muzzleClimb = 0.09f;
  const WeaponStats steady{.recoilMultiplier = 0.5f, .spreadIncreaseMultiplier = 0.5f};
  CHECK(Accuracy(gun, {}) == Approx(0.7));
  CHECK(Accuracy(gun, steady) == Approx(0.75));
  CHECK(Stability(gun, {}) == Approx(0.5));
  gun.shotsPerCharge = 9999;
  gun.RPM = 180;
  CHECK(Accuracy(gun, {}) == Approx(0.7));

  gun.recoilPattern = {{0, 0.3f, 0.1f}, {0.4f, 0.6f, 0.4f}};
  CHECK(Accuracy(gun, {}) == Approx(0.8));
  CHECK(Stability(gun, steady) == Approx(0.05 / 0.21));
  gun.recoilPattern[0].z = 9;
  CHECK(Accuracy(gun, {}) == Approx(0.05));
}

TEST_CASE("The garage's texts") {
  TestGame game;
  ReachRank(3);
  for (const auto& [written, wanted] : std::vector<std::pair<std::string, std::string>>{
           {CategoryName(CategoryType::Weapon_HeatSeeking), "Heat Seeking"},
           {CategoryName(CategoryType::All), "All"},
           {RespawnCountdown(61.4f), "01:02"},
           {RespawnCountdown(59.4f), "01:00"},
           {RespawnCountdown(0), ""},
           {SaleCountdown(8049), "ENDS IN 2h 14m 9s"},
           {SaleCountdown(86405), "ENDS IN 1d 0h 0m 5s"},
           {WhyNotForSale(PlayerCustomizables::Get(WeaponType::HeavyMachineGun)),
            "REQUIRES RANK 5\nYOUR RANK: 4"},
           {WhyNotForSale(PlayerCustomizables::Get(WeaponType::MG44)), ""}})
    CHECK(written == wanted);
}
