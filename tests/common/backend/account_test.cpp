#include "backend/account/account_requests.h"
#include "backend/account/match_report.h"
#include "backend/account/play_statistics.h"
#include "base/digest.h"
#include "base/store.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "common/backend/backend_stage.h"
#include "core/session.h"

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
  Session::Current().collectDeviceData = true;
  LogInAs("Ada", R"({"gold": 7})");
  int kills = 0;
  for (const WebAnswer& answer :
       std::vector<WebAnswer>{{"ERROR: no"},
                              {"<html>Wi-Fi login</html>"},
                              {""},
                              {Text("Bob", Separator::Account, R"({"gold": 9)")},
                              {Text("Bob", Separator::Account, "[]")},
                              {Text("Bob", Separator::Account, "{}"), "HTTP 500"}}) {
    CAPTURE(answer.body);
    answers["get_account_info.php"] = answer;
    AccountLogin::LogIn("Bob", "other");
    CHECK(Last("get_account_info.php").Field("kills") == Text(kills++));
    PlayStatistics::CountKill();  // while the request is under way
    AwaitAnswers();
    CHECK(!login.success);
    CHECK(!login.text.empty());
    CHECK(AccountManager::Username() == "Ada");
    CHECK(AccountManager::Gold() == 7);
    CHECK(SealedStore().Read("password", "") == "secret");
  }
  answers["get_account_info.php"] = {"new_account"};
  for (const int expected : {kills, 0}) {
    AccountLogin::RedownloadAccountInfo();
    AwaitAnswers();
    CHECK(login.success);
    CHECK(Last("get_account_info.php").Field("kills") == Text(expected));
  }
}

TEST_CASE_FIXTURE(ScriptedBackend, "a reply that comes after logging out logs nobody in") {
  LogInAs("Ada", R"({"gold": 7})");
  AccountLogin::RedownloadAccountInfo();
  AccountLogin::LogOut();
  AwaitAnswers();
  CHECK(!AccountManager::LoggedIn());
  CHECK(AccountManager::Gold() == 50);
  CHECK(!SealedStore().Has("password"));
}

TEST_CASE_FIXTURE(ScriptedBackend, "a result that reached no server is sent again, for its own account") {
  LogInAs("Ada", R"({"id": 1})");
  answers["match_finished.php"] = {.error = "No route"};
  AccountRequests::MatchFinished({.score = 700});
  AwaitAnswers();
  const std::string lostID = Last("match_finished.php").Field("resultID");
  answers["match_finished.php"] = {"success"};
  LogInAs("Bob", R"({"id": 2})");
  AccountRequests::MatchFinished({.score = 5});
  AwaitAnswers();
  CHECK(Last("match_finished.php").Field("score") == "5");
  LogInAs("Ada", R"({"id": 1})");
  CHECK(Last("match_finished.php").Field("resultID") == lostID);
  CHECK(Last("match_finished.php").Field("score") == "700");
  CHECK(Last("match_finished.php").Field("resent") == "True");
  AccountRequests::MatchFinished({.score = 6});
  LogInAs("Ada", R"({"id": 1})");
  CHECK(Last("match_finished.php").Field("score") == "6");
}

TEST_CASE_FIXTURE(ScriptedBackend, "damage and time by part go with match results until one is taken") {
  const Weapon& gun = PlayerCustomizables::Get(WeaponType::Sniper);
  PlayStatistics::TrackWeaponDamage(WeaponType::Sniper, 40);
  PlayStatistics::TrackWeaponDamage(WeaponType::Sniper, 2.5f);
  PlayStatistics::SaveTrackedWeaponDamage();
  PlayStatistics::TrackAndSaveTimeUsingCustomizable(gun, 30);
  const auto report = [&](WebAnswer answer) {
    answers["match_finished.php"] = answer;
    AccountRequests::MatchFinished({});
    AwaitAnswers();
    const WebRequest& sent = Last("match_finished.php");
    return Text(sent.Field("WeaponDamage_" + gun.name), " ", sent.Field("Time_Weapon_" + gun.name));
  };
  CHECK(report({.error = "No route"}) == "42.5 30");
  CHECK(report({"error: no"}) == "42.5 30");
  CHECK(report({"success"}) == "42.5 30");
  CHECK(report({"success"}) == " ");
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
