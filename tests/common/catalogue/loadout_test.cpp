/*
 * Follows a player's choice of parts from saving to reading back: by side, body and slot, at the
 * player's own backend and at another's, and through the text sent to peers and to the account.
 * SavedLoadout keeps ids under keys such as those LoadoutKeys builds, and a read answers with a
 * default when the saved id cannot be used. The tests work on shared state, namely the stores, the
 * current account and the global isFixedBackendOwn, so the order of their steps matters. Changes
 * to the account are followed by ApplyAccountInfoToGame before their effect is checked.
 */
#include <doctest/doctest.h>

#include "backend/account/account_manager.h"
#include "base/store.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/customization.h"
#include "catalogue/loadout_keys.h"
#include "catalogue/ownership.h"
#include "catalogue/player_customizables.h"
#include "catalogue/robot_accessory.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/weapon.h"
#include "core/screen_state.h"
#include "network/server_addresses.h"
#include "support/logged_warnings.h"
#include "support/temporary_folder.h"
#include "support/test_game.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

using Kind = CustomizationType;

TEST_CASE_FIXTURE(TestGame, "every side, body and kind has a default that may be used") {
  constexpr int SlotsOfAKind = 3;
  for (const int team : {0, 1}) {
    const Body& first = PlayerCustomizables::Get(SavedLoadout::GetSavedBodyTypeForTeam(team));
    CHECK((first.Fits(first.TypeOfBody, team) && Ownership::Unlocked(first)));
    for (const BodyType body : Enumerators<BodyType>()) {
      if (!PlayerCustomizables::Get(body).Fits(body, team)) continue;
      for (const Kind kind : Enumerators<Kind>())
        for (int slot = 0; slot < SlotsOfAKind && kind != Kind::Body; slot++) {
          const PlayerCustomizable* part =
              PlayerCustomizables::Find(kind, SavedLoadout::GetSavedCustomizable(kind, slot, team, body));
          REQUIRE(part);
          INFO(team, " ", std::string(NameOf(body)), ": ", part->ToString());
          CHECK((part->Fits(body, team) && Ownership::Unlocked(*part)));
        }
    }
  }
}

TEST_CASE_FIXTURE(TestGame, "a loadout is saved for each side and body") {
  const auto saved = [](int team, BodyType body) {
    return SavedLoadout::GetSavedCustomizable(Kind::Addon, 1, team, body);
  };
  SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(AddonType::Propeller), 1, 1, BodyType::Buggy);
  // The key holds kind 01, side 1, body 12 and slot 01; the value is the part's id.
  CHECK(PlainStore().Read("customization_01_1_12_01", 0) == 29);
  CHECK(saved(1, BodyType::Buggy) == 29);
  CHECK(saved(0, BodyType::Buggy) != 29);
  CHECK(saved(1, BodyType::BTR) != 29);
  // Without separate saves the side in the key becomes 0, so both sides share one loadout.
  GameSettings::General().separateLoadoutSavesByTeam = false;
  CHECK(LoadoutKeys::GetIdentifierKeyWithSlot(Kind::Addon, 1, 1, BodyType::Buggy) ==
        "customization_01_0_12_01");

  SavedLoadout::SaveBodyTypeForTeam(1, BodyType::MiniBot);
  // 99 names no body, so side 0 falls back to StandardV2. Sides out of range go to the nearest
  // valid one: 5 reads side 1 and -2 reads side 0.
  PlainStore().Write("savedbody_0", 99);
  CHECK(SavedLoadout::GetSavedBodyTypeForTeam(5) == BodyType::MiniBot);
  CHECK(SavedLoadout::GetSavedBodyTypeForTeam(-2) == BodyType::StandardV2);
}

TEST_CASE_FIXTURE(TestGame, "a body keeps its colour from one start to the next") {
  const TemporaryFolder folder;
  // Opening the stores again from the folder stands in for a restart, so the second result can
  // match only if the colours were kept on disk or are derived the same way each time.
  const auto paints = [&] {
    OpenStores(folder.path);
    return std::pair(SavedLoadout::PaintOf(BodyType::BTR), SavedLoadout::PaintOf(BodyType::Buggy));
  };
  const auto first = paints();
  CHECK(first.first != first.second);
  CHECK(paints() == first);
  CHECK(SavedLoadout::PaintOf(BodyType::StandardV2) == Color());
  OpenStores("");
}

TEST_CASE_FIXTURE(TestGame, "what is fitted at another's backend leaves the robot at home as it was") {
  const auto gun = [] { return SavedLoadout::GetSavedCustomizable(Kind::Weapon, 0, 0, BodyType::Buggy); };
  const auto fit = [](WeaponType type) {
    SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(type), 0, 0, BodyType::Buggy);
  };
  fit(WeaponType::Sniper);
  SavedLoadout::SaveBodyTypeForTeam(0, BodyType::Buggy);

  // From here saves go to a separate set. Until something is saved there, reads fall through to
  // the choice made at home.
  isFixedBackendOwn = false;
  CHECK(gun() == int(WeaponType::Sniper));
  fit(WeaponType::MachineGun);
  SavedLoadout::SaveBodyTypeForTeam(0, BodyType::StandardV2);
  CHECK(gun() == int(WeaponType::MachineGun));
  CHECK(SavedLoadout::GetSavedBodyTypeForTeam(0) == BodyType::StandardV2);

  isFixedBackendOwn = true;
  CHECK(gun() == int(WeaponType::Sniper));
  CHECK(SavedLoadout::GetSavedBodyTypeForTeam(0) == BodyType::Buggy);
}

TEST_CASE_FIXTURE(TestGame, "only what is owned at another's backend comes along from home") {
  const Weapon& gun = PlayerCustomizables::Get(WeaponType::Sniper);
  const Customization& perk = *PlayerCustomizables::GetCustomization(Kind::Weapon, 1, 1);
  SavedLoadout::SaveCustomizable(gun, 0, 0, BodyType::StandardV2);
  SavedLoadout::SaveAsSelected(perk, gun);
  isFixedBackendOwn = false;
  const auto brought = [] {
    return SavedLoadout::GetSavedCustomizable(Kind::Weapon, 0, 0, BodyType::StandardV2);
  };
  const auto perkBrought = [&] { return SavedLoadout::GetSelectedCustomizationID(gun, 1); };
  CHECK(brought() == gun.customizationID);
  CHECK(perkBrought() == perk.customizationID);  // while nobody can say what is owned

  AccountInfo& account = AccountState::Current().accountInfo;
  // Once the account is applied, ownership is known, and the unowned gun and perk give way to the
  // default and to 0. The experience is high enough that level does not decide the outcome.
  account.id = 1;
  account.xp = 1'000'000;
  AccountManager::ApplyAccountInfoToGame();
  const int standard = SavedLoadout::GetDefaultCustomizable(Kind::Weapon, 0, BodyType::StandardV2);
  CHECK(brought() == standard);
  CHECK(perkBrought() == 0);
  SavedLoadout::SaveCustomizable(gun, 0, 0, BodyType::StandardV2);
  CHECK_MESSAGE(brought() == standard, "whoever edits the settings would have every gun for nothing");

  account.unlockedCustomizables = {gun.FullIdentifier()};
  account.unlockedCustomizableCustomizations = {perk.FullIdentifier(gun)};
  AccountManager::ApplyAccountInfoToGame();
  CHECK(brought() == gun.customizationID);
  CHECK(perkBrought() == perk.customizationID);
}

TEST_CASE_FIXTURE(TestGame, "a sight is remembered for its gun, and the garage may try another on") {
  const Weapon& gun = PlayerCustomizables::Get(WeaponType::Sniper);
  CHECK(SavedLoadout::GetSelectedCustomizationID(gun, 0) == 0);
  SavedLoadout::SaveAsSelected(*PlayerCustomizables::GetCustomization(Kind::Weapon, 0, 4), gun);
  // The key ends in customization type 0, the sight, after the gun's kind and id, so another gun
  // such as the P9 is not affected.
  CHECK(SealedStore().Read("customizable_customization_type_Weapon_id_5_0", 0) == 4);
  CHECK(SavedLoadout::GetSelectedCustomizationID(PlayerCustomizables::Get(WeaponType::P9), 0) == 0);

  // A part tried on is remembered at once but counts only while the garage is visible. Passing
  // true asks for the saved choice regardless, and type 1 is untouched by trying on a type 0.
  SavedLoadout::TryOn(Kind::Weapon, PlayerCustomizables::GetCustomization(Kind::Weapon, 0, 7));
  CHECK(SavedLoadout::GetSelectedCustomizationID(gun, 0) == 4);
  ScreenState::Current().garageVisible = true;
  CHECK(SavedLoadout::GetSelectedCustomizationID(gun, 0) == 7);
  CHECK(SavedLoadout::GetSelectedCustomizationID(gun, 0, true) == 4);
  CHECK(SavedLoadout::GetSelectedCustomizationID(gun, 1) == 0);
}

TEST_CASE_FIXTURE(TestGame, "what a peer publishes names a real entry or nothing") {
  int slot = -1;
  // The prefix is matched without regard to case; 03 is the kind, 02 the slot, and 12 the id of
  // the Buggy.
  CHECK(LoadoutKeys::GetCustomizableFromIdentifier("CUSTOMIZATION_03_02", 12, slot) ==
        &PlayerCustomizables::Get(BodyType::Buggy));
  CHECK(slot == 2);
  CHECK(
      LoadoutKeys::FromMultiplayerIdentifier(LoadoutKeys::MultiplayerIdentifier(Kind::Weapon, 1, 2), 3, slot)
          ->name == "Library Voice");
  CHECK(slot == 1);

  // Each pair goes through both readers. Some have the wrong shape, others are well formed but
  // name a kind, slot or id that does not exist, and 99999999999 does not fit a 32-bit int.
  const std::pair<std::string, int> hostile[] = {{"", 0},
                                                 {"customization_x", 0},
                                                 {"customization_00_00_hp", 1},
                                                 {"customization_11_00", 0},
                                                 {"customization_-1_00", 0},
                                                 {"customization_00_99", 1},
                                                 {"customization_00_-1", 1},
                                                 {"customization_00_00", 9999},
                                                 {"customization_00_00", -1},
                                                 {"customization_0_0", 1},
                                                 {"somethingelse_00_00", 1},
                                                 {"__", 0},
                                                 {"0_1_9", 0},
                                                 {"0_-1_0", 0},
                                                 {"4_0_0", 0},
                                                 {"0_0_0", 11},
                                                 {"99999999999_0_0", 0}};
  for (const auto& [key, id] : hostile) {
    INFO(key, " ", id);
    CHECK_FALSE(LoadoutKeys::GetCustomizableFromIdentifier(key, id, slot));
    CHECK_FALSE(LoadoutKeys::FromMultiplayerIdentifier(key, id, slot));
    CHECK(slot == 0);
  }
}

TEST_CASE("accessories travel through the account into the same slots") {
  const AccessoryInfo gnome{2, {0.5f, 1e-7f, -2}, {0, 90, 0}, 1.25f, Kind::Turret, 0};
  std::string sent;
  {
    // The first game ends with this block, so the accessory can reach the second only through the
    // string.
    TestGame game;
    RobotAccessory::SaveAccessoryInfo(5, 9, gnome);
    sent = RobotAccessory::GetTotalAccountSaveString();
  }
  TestGame game;
  const LoggedWarnings warnings;
  // A broken element goes first: it must be named in a warning without stopping the ones after it.
  AccountState::Current().accountInfo.savedAccessories = Split("boat%SEP%%_ELEMENT_%" + sent, "%_ELEMENT_%");
  AccountManager::ApplyAccountInfoToGame();
  CHECK(warnings.Name("boat"));
  CHECK(RobotAccessory::GetSavedAccessoryInfo(5, 9) == gnome);
  CHECK(RobotAccessory::GetSavedAccessoryInfo(5, 8).accessoryID == 0);
  CHECK(gnome.Accessory()->accessoryName == "Garden Gnome");
}

TEST_CASE_FIXTURE(TestGame, "an accessory that is not sound reads as an empty slot") {
  // Fields in order: id, position, angles, scale, type and slot.
  const std::string sound = "3_0.5,1,-2_0,90,0_1.25_10_0";
  const AccessoryInfo info = AccessoryInfo::FromAccountSaveString(sound);
  CHECK(info.GetSaveStringForAccount() == sound);
  CHECK(info.ScaleTypeSlot() == Vector3{1.25f, 10, 0});
  CHECK(AccessoryInfo::FromProperties(3, info.position, info.eulerAngles, info.ScaleTypeSlot()) == info);

  // Wrong in turn: a field missing, one too many, a position of two numbers, a NaN, a scale of 9,
  // a position 40 away and type 11.
  for (const std::string text :
       {"3_0,0,0_0,0,0_1_10", "3_0,0,0_0,0,0_1_10_x", "3_0,0_0,0,0_1_10_0", "3_nan,0,0_0,0,0_1_10_0",
        "3_0,0,0_0,0,0_9_10_0", "3_0,40,0_0,0,0_1_10_0", "3_0,0,0_0,0,0_1_11_0"})
    CHECK(AccessoryInfo::FromAccountSaveString(text) == AccessoryInfo());
  // NaN and 1e20 cannot be converted to an int with a defined result, so they have to be refused
  // before the type and slot are read from the floats.
  CHECK(AccessoryInfo::FromProperties(3, {}, {}, {1, NAN, 1e20f}) == AccessoryInfo());

  // Body 5 receives twelve accessories but has slots 0 to 9, so the last two are dropped.
  RobotAccessory::LoadSaveStringsFromAccount({"5%SEP%" + Join(std::vector<std::string>(12, sound), "%SEP%")});
  CHECK(SealedStore().Has("accessory_5_9"));
  CHECK_FALSE(SealedStore().Has("accessory_5_10"));
}
