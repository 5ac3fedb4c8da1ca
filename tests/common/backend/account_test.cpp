#include "backend/account/account_requests.h"
#include "backend/account/match_report.h"
#include "backend/account/outbox.h"
#include "backend/account/play_statistics.h"
#include "backend/known_backend.h"
#include "base/digest.h"
#include "base/store.h"
#include "catalogue/body.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizables.h"
#include "catalogue/robot_accessory.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/weapon.h"
#include "common/backend/backend_stage.h"
#include "network/server_addresses.h"
#include "objects/game.h"

static std::vector<std::string> RememberedLogin() {
  return SealedStore().Read<std::vector<std::string>>(KnownBackend::Key("login"), {});
}

TEST_CASE_FIXTURE(ScriptedBackend, "a record replaces what it names and keeps the rest") {
  CHECK(AccountManager::Gold() == 100);
  LogInAs("Ada",
          R"({"gold": 7, "xp": 9007199254740993, "hudCustomization": "A,0.5,9,2;A,0,0,1;B,1,1;C,nan,0,1"})");
  LogInAs("Ada", Text(R"({"credits": 8, "gold": "many", "later": 1})", Separator::Account, "more"));
  CHECK(login.text == "Success!");
  CHECK(AccountManager::Gold() == 7);
  CHECK(AccountManager::Credits() == 8);
  CHECK(AccountManager::XP() == 9007199254740993);
  const auto& layout = AccountState::Current().customizableHUDItemsFromAccount;
  REQUIRE(layout.size() == 1);
  CHECK(layout.at("A").anchor == Vector2{0.5f, 1});
  CHECK(Last("get_account_info.php").form ==
        WebForm{{"username", "Ada"}, {"password", Sha256("secret")}, {"timeplayed", "0"}});
}

TEST_CASE_FIXTURE(ScriptedBackend, "a login that fails changes nothing, loses nothing, and says why") {
  AllowDataCollection();
  LogInAs("Ada", R"({"gold": 7})");
  std::set<std::string> reports;
  for (const WebAnswer& answer :
       std::vector<WebAnswer>{{"ERROR: no"},
                              {"<html>Wi-Fi login</html>"},
                              {""},
                              {Text("Bob", Separator::Account, R"({"gold": 9)")},
                              {Text("Bob", Separator::Account, "[]")},
                              {Text("Eve", Separator::Account, "{}")},
                              {Text("Bob", Separator::Account, "{}"), "HTTP 500"}}) {
    CAPTURE(answer.body);
    answers["get_account_info.php"] = answer;
    AccountLogin::TryGetAccountInfo("Bob", "other");
    AccountLogin::RedownloadAccountInfo();
    PlayStatistics::CountKill();  // while the request is under way
    AwaitAnswers();
    reports.insert(Last("get_account_info.php").Field("playID"));
    CHECK(!login.success);
    CHECK(!login.text.empty());
    CHECK(AccountManager::Username() == "Ada");
    CHECK(AccountManager::Gold() == 7);
    CHECK(RememberedLogin() == std::vector<std::string>{"Ada", "secret"});
  }
  answers["get_account_info.php"] = {"new_account"};
  CHECK(reports.size() == 1);  // the backend may have had it, and must not count it twice
  for (const int expected : {0, 7, 0}) {
    AccountLogin::RedownloadAccountInfo();
    AwaitAnswers();
    CHECK(login.success);
    CHECK(Last("get_account_info.php").Field("kills") == Text(expected));
  }
}

TEST_CASE_FIXTURE(ScriptedBackend, "a guest whom the backend refuses for a while is found again later") {
  const auto start = [&](const WebAnswer& toLogin) {
    Game::Close();
    answers["get_account_info.php"] = toLogin;
    AccountLogin::LogInAsRemembered();
    AwaitAnswers();
    return AccountManager::Username();
  };
  const auto record = [](const char* name) { return WebAnswer{Text(name, Separator::Account, "{}")}; };
  answers["register.php"] = record("Guest1");
  CHECK(start({}) == "Guest1");
  answers["register.php"] = record("Guest2");
  CHECK(start({"error: username and password do not match"}) == "Guest2");
  CHECK(start(record("Guest1")) == "Guest1");
}

TEST_CASE_FIXTURE(ScriptedBackend, "a registration that never reached the backend leaves no login behind") {
  AccountLogin::TryRegister("Ada", "", "long enough");
  AwaitAnswers();
  CHECK(login.wasRegister);
  CHECK(!login.success);
  CHECK(RememberedLogin().empty());
}

TEST_CASE_FIXTURE(ScriptedBackend, "a reply that comes after logging out logs nobody in") {
  LogInAs("Ada", R"({"gold": 7})");
  AccountLogin::RedownloadAccountInfo();
  AccountLogin::LogOut();
  AwaitAnswers();
  CHECK(!AccountManager::LoggedIn());
  CHECK(AccountManager::Gold() == 50);
  CHECK(RememberedLogin().empty());
}

TEST_CASE_FIXTURE(ScriptedBackend, "a record that was asked for before a purchase doesn't take that back") {
  LogInAs("Ada", R"({"credits": 500})");
  // The first is lost and asked for again, so that its answer is the last.
  Web::standIn = [asked = 0](const WebRequest&) mutable {
    const char* credits[] = {"", "100", "500"};
    const std::string answer = credits[asked++];
    return answer.empty() ? WebAnswer{.error = "No route"}
                          : WebAnswer{Text("Ada", Separator::Account, R"({"credits": )", answer, "}")};
  };
  for (int twice = 0; twice < 2; twice++) AccountLogin::RedownloadAccountInfo();
  AwaitAnswers();
  CHECK(AccountManager::Credits() == 100);
}

TEST_CASE_FIXTURE(ScriptedBackend, "a HUD that was arranged before anybody was logged in stays as it is") {
  AccountRequests::SavedCustomizeHUD("Minimap,0.5,0.5,1;");
  LogInAs("Ada", R"({"id": 1, "hudCustomization": "Minimap,0.1,0.1,1;"})");
  CHECK(AccountState::Current().customizableHUDItemsFromAccount.at("Minimap").anchor.x == 0.5f);
  CHECK(Last("save_hud.php").Field("hud") == "Minimap,0.5,0.5,1;");
}

TEST_CASE_FIXTURE(ScriptedBackend,
                  "results are sent until the backend says that it has them, for their own account") {
  const auto sentScores = [&] {
    std::vector<std::string> scores;
    for (const WebRequest& request : std::exchange(asked["match_finished.php"], {}))
      scores.push_back(request.Field("score") + (request.Field("resent").empty() ? "" : " again"));
    return scores;
  };
  using Scores = std::vector<std::string>;
  AccountRequests::MatchFinished({.score = 1});  // nobody is logged in yet
  CHECK(sentScores().empty());
  int score = 2;
  for (const WebAnswer& answer : std::vector<WebAnswer>{
           {.error = "No route"}, {"<html>Wi-Fi login</html>"}, {"error: try again later"}}) {
    answers["match_finished.php"] = answer;
    LogInAs("Ada", R"({"id": 1})");
    AccountRequests::MatchFinished({.score = score++});
    AwaitAnswers();
  }
  CHECK(sentScores() ==
        Scores{"1 again", "2", "1 again", "2 again", "3", "1 again", "2 again", "3 again", "4"});

  answers["match_finished.php"] = {"success"};
  for (const char* other : {R"({"id": 2})", R"({"id": 1, "madeAt": 9})"}) {
    LogInAs("Bob", other);
    CHECK(sentScores().empty());
  }
  LogInAs("Ada", R"({"id": 1, "madeAt": 0})");
  CHECK(sentScores() == Scores{"1 again", "2 again", "3 again", "4 again"});
  LogInAs("Ada", R"({"id": 1})");
  CHECK(sentScores().empty());

  Outbox::Keep({ResultEndpoint, WebForm{{"endedAt", Text(std::llround(Clock::Utc()) - 5000)}}});
  LogInAs("Ada", R"({"id": 1})");
  CHECK(NumberIn<int>(Last("match_finished.php").Field("secondsAgo")).value_or(0) ==
        doctest::Approx(5000).epsilon(0.01));
}

TEST_CASE_FIXTURE(ScriptedBackend,
                  "ornaments that were never uploaded wait for the account that they are of") {
  const AccessoryInfo gnome{2, {0.5f, 0, -2}, {0, 90, 0}, 1.25f, CustomizationType::Turret, 0};
  LogInAs("Ada", R"({"id": 1})");
  RobotAccessory::SaveAccessoryInfo(5, 0, gnome);
  RobotAccessory::SetEditedAccessories(true);  // and the game ends in the editor
  LogInAs("Bob", R"({"id": 2, "savedAccessories": []})");
  CHECK(RobotAccessory::GetSavedAccessoryInfo(5, 0) == AccessoryInfo());
  CHECK(!RobotAccessory::editedAccessories());
  CHECK(asked["save_accessories.php"].empty());
  LogInAs("Ada", R"({"id": 1, "savedAccessories": []})");
  CHECK(RobotAccessory::GetSavedAccessoryInfo(5, 0) == gnome);
  CHECK(Last("save_accessories.php").Field("accessories").find(gnome.GetSaveStringForAccount()) !=
        std::string::npos);
}

TEST_CASE_FIXTURE(ScriptedBackend, "every account finds its own robot on a machine that several use") {
  constexpr BodyType Body = BodyType::Buggy;
  const auto gun = [] {
    return WeaponType(SavedLoadout::GetSavedCustomizable(CustomizationType::Weapon, 0, 0, Body));
  };
  const auto fit = [](WeaponType type) {
    SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(type), 0, 0, Body);
  };
  fit(WeaponType::Hammer);  // as an older game left it
  LogInAs("Guest1", R"({"id": 1, "guestAccount": true})");
  CHECK(gun() == WeaponType::Hammer);
  LogInAs("Ada", R"({"id": 2, "guestAccount": false})");
  CHECK(gun() == WeaponType::Hammer);
  fit(WeaponType::P9);
  const auto name = [] { return PlayerCustomizables::Get(Body).LocalSavedBotName("Bob"); };
  PlayerCustomizables::Get(Body).SaveBotName("Mjolnir");
  AccountLogin::LogOut();
  CHECK(gun() == WeaponType::P9);

  LogInAs("Bob", R"({"id": 3})");
  CHECK(gun() == WeaponType::Hammer);  // never Ada's
  CHECK(name() == "Bob's bot");
  fit(WeaponType::PlasmaRifle);
  Game::Close();
  CHECK(gun() == WeaponType::PlasmaRifle);
  LogInAs("Bob", "{}");
  CHECK(gun() == WeaponType::PlasmaRifle);
  LogInAs("Ada", R"({"id": 2})");
  CHECK(gun() == WeaponType::P9);
  CHECK(name() == "Mjolnir");
  LogInAs("Bob", R"({"id": 3})");
  CHECK(gun() == WeaponType::PlasmaRifle);
}

TEST_CASE_FIXTURE(
    ScriptedBackend,
    "an account's first login here begins with the guest's robot, and never with another account's") {
  constexpr BodyType Body = BodyType::StandardV2Small;
  const Weapon& sniper = PlayerCustomizables::Get(WeaponType::Sniper);
  const Customization& perk = *PlayerCustomizables::GetCustomization(CustomizationType::Weapon, 1, 1);
  const auto save = [](WeaponType type, int slot) {
    SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(type), slot, 0, Body);
  };
  const auto robot = [&] {
    const auto gun = [](int slot) {
      const int id = SavedLoadout::GetSavedCustomizable(CustomizationType::Weapon, slot, 0, Body);
      return PlayerCustomizables::Find(CustomizationType::Weapon, id)->name;
    };
    return Text(PlayerCustomizables::Get(SavedLoadout::GetSavedBodyTypeForTeam(0)).name, " ", gun(0), " ",
                gun(1), " ", SavedLoadout::GetSelectedCustomizationID(sniper, 1));
  };
  const std::string standard = robot();
  const std::string guest = R"({"id": 1, "guestAccount": true, "xp": 1000000, "unlockedCustomizables": [")" +
                            sniper.FullIdentifier() + R"("], "unlockedCustomizableCustomizations": [")" +
                            perk.FullIdentifier(sniper) + R"("]})";
  LogInAs("Guest1", guest);
  SavedLoadout::SaveBodyTypeForTeam(0, Body);
  save(WeaponType::Hammer, 0);
  save(WeaponType::Sniper, 1);
  SavedLoadout::SaveAsSelected(perk, sniper);
  const std::string guests = robot();
  CHECK(guests != standard);

  const std::string poor = R"(, "guestAccount": false, "unlockedCustomizables": [],
                              "unlockedCustomizableCustomizations": []})";
  LogInAs("Ada", R"({"id": 2)" + poor);
  CHECK(robot() == "Errand Percussive Maintenance Plan B 0");
  save(WeaponType::P9, 0);
  const std::string adas = robot();
  LogInAs("Guest1", guest);
  CHECK(robot() == guests);
  LogInAs("Bob", R"({"id": 3)" + poor);
  CHECK(robot() != adas);
  CHECK(robot() != standard);
  LogInAs("Ada", R"({"id": 2)" + poor);
  CHECK(robot() == adas);
  LogInAs("Carl", R"({"id": 1)" + poor);  // as whom the guest has registered
  LogInAs("Dora", R"({"id": 4)" + poor);
  CHECK(robot() == standard);
}

TEST_CASE_FIXTURE(ScriptedBackend,
                  "a first login at another's backend begins with the robot from home, and only the first") {
  constexpr BodyType Body = BodyType::Buggy;
  const auto gun = [] {
    return WeaponType(SavedLoadout::GetSavedCustomizable(CustomizationType::Weapon, 0, 0, Body));
  };
  const auto fit = [](WeaponType type) {
    SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(type), 0, 0, Body);
  };
  fit(WeaponType::Hammer);
  isFixedBackendOwn = false;
  LogInAs("Guest1", R"({"id": 1, "guestAccount": true})");
  LogInAs("Ada", R"({"id": 2, "guestAccount": false})");
  CHECK(gun() == WeaponType::Hammer);
  LogInAs("Guest1", R"({"id": 1, "guestAccount": true})");
  isFixedBackendOwn = true;
  fit(WeaponType::PlasmaRifle);
  isFixedBackendOwn = false;
  CHECK_MESSAGE(gun() == WeaponType::PlasmaRifle, "the guest goes on with the robot from home");
  fit(WeaponType::P9);
  LogInAs("Ada", R"({"id": 2, "guestAccount": false})");
  CHECK(gun() == WeaponType::Hammer);
}

TEST_CASE_FIXTURE(ScriptedBackend, "who has registered and changed nothing keeps the standard robot") {
  const auto body = [] { return SavedLoadout::GetSavedBodyTypeForTeam(0); };
  LogInAs("Guest1", R"({"id": 1, "guestAccount": true})");
  const BodyType standard = body();
  LogInAs("Ada", R"({"id": 1, "guestAccount": false})");
  LogInAs("Guest2", R"({"id": 2, "guestAccount": true})");
  SavedLoadout::SaveBodyTypeForTeam(0, BodyType::StandardV2Small);
  LogInAs("Ada", R"({"id": 1, "guestAccount": false})");
  CHECK(body() == standard);
}

TEST_CASE_FIXTURE(ScriptedBackend, "damage and time by part go with the result of their match") {
  const Weapon& gun = PlayerCustomizables::Get(WeaponType::Sniper);
  LogInAs("Ada", "{}");
  PlayStatistics::TrackWeaponDamage(WeaponType::Sniper, 40);
  PlayStatistics::TrackWeaponDamage(WeaponType::Sniper, 2.5f);
  PlayStatistics::SaveTrackedWeaponDamage();
  PlayStatistics::TrackAndSaveTimeUsingCustomizable(gun, 30);
  const auto sent = [&] {
    const WebRequest& request = Last("match_finished.php");
    return Text(request.Field("WeaponDamage_" + gun.name), " ", request.Field("Time_Weapon_" + gun.name));
  };
  AccountRequests::MatchFinished({});
  AwaitAnswers();
  CHECK(sent() == "42.5 30");
  AccountRequests::MatchFinished({});
  CHECK(sent() == " ");
}

TEST_CASE_FIXTURE(
    ScriptedBackend,
    "a purchase that got no answer never reads as a receipt, and a closed screen hears nothing") {
  const Weapon& gun = PlayerCustomizables::Get(WeaponType::Sniper);
  for (const WebAnswer& answer :
       std::vector<WebAnswer>{{.error = "No route"}, {""}, {"<html>Hello</html>"}}) {
    answers["buy_item.php"] = answer;
    std::string shown;
    AccountRequests::BuyCustomizable(gun, nullptr, *this, [&](const std::string& reply) { shown = reply; });
    AccountRequests::BuyCustomizable(gun, nullptr, Trackable(),
                                     [](const std::string&) { FAIL("the screen is gone"); });
    AwaitAnswers();
    CHECK(shown == "Could not reach the shop");
  }
  CHECK(asked["get-pricesV3.php"].empty());
  answers["buy_item.php"] = {PriceHasChanged};
  AccountRequests::BuyCustomizable(gun, nullptr, *this, [](const std::string&) {});
  AwaitAnswers();
  CHECK(!asked["get-pricesV3.php"].empty());
}

TEST_CASE_FIXTURE(ScriptedBackend,
                  "a mail list that marks mail as read with each record comes to rest when that is refused") {
  answers["mail_read.php"] = {"error: no"};
  AccountManager::recordApplied.Subscribe(*this, [] {
    AccountRequests::MailRead();
    AccountRequests::MailRead();
  });
  LogInAs("Ada", R"({"newMail": 0})");
  CHECK(asked["mail_read.php"].empty());
  LogInAs("Ada", R"({"newMail": 2})");
  CHECK(asked["mail_read.php"].size() == 1);
}
