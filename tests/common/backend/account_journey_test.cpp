// LABELS real_time
// The game's services against the real backend.
#include <signal.h>

#include "backend/account/account_requests.h"
#include "backend/account/match_report.h"
#include "backend/account/play_statistics.h"
#include "backend/analytics/tavik_analytics.h"
#include "backend/known_backend.h"
#include "backend/menu_requests.h"
#include "backend/offers.h"
#include "base/clock.h"
#include "base/digest.h"
#include "base/store.h"
#include "catalogue/ownership.h"
#include "catalogue/player_customizables.h"
#include "catalogue/robot_accessory.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/weapon.h"
#include "common/backend/backend_stage.h"
#include "language/language_manager.h"
#include "network/server_addresses.h"
#include "objects/game.h"
#include "picture/snapshot.h"
#include "support/local_backend.h"

namespace {
// A player's computer together with a backend. The folder holds the game's stores and outlives a
// Restart, as does the backend, so a test can close and start the game and see what was remembered
// on either side.
struct Journey : TemporaryFolder, GameWithManagers {
  // The backend is a member and so has been constructed before this body logs in.
  Journey() { Restart(); }
  ~Journey() { Web::standIn = nullptr; }
  void Restart() {
    BeginRestart();
    AwaitAnswers();
  }
  // Starts the game and its login but doesn't wait for the answer, so that a test can act while
  // the login is under way.
  void BeginRestart() {
    Game::Close();
    Clock::Reset();
    // The same folder each time: this is what makes the login below find the account of the run
    // before.
    OpenStores(path);
    AllowDataCollection();
    Start();
    AccountLogin::LogInAsRemembered();
  }
  // From now on the backend hears each request, but the first answer of each endpoint is lost on the way, and
  // so is every other one after it.
  void LoseAnswers(const std::string& endpoint = "") {
    Web::standIn = [=, this, heard = std::map<std::string, int>()](
                       const WebRequest& request) mutable -> std::optional<WebAnswer> {
      // Counts are kept per address and grow just for addresses that match. The answer is lost at
      // counts 0, 3, 6 and so on.
      const bool isLost = request.address.ends_with(endpoint) && heard[request.address]++ % 3 == 0;
      if (!isLost) return std::nullopt;
      // The request is still carried out, while the game sees a 502. It can't tell this from a
      // request that never arrived, so a repeat must not be booked twice.
      backend.Ask(Split(request.address, BackendFolder).back(), request.form);
      return WebAnswer{.error = "HTTP 502", .status = 502};
    };
  }
  void PlayMatch() {
    // Sets the backend's clock 500 seconds ahead, more than the 480 that the match below claims to
    // have lasted.
    backend.Start({"--time", Text(static_cast<std::int64_t>(Clock::Utc()) + 500)});
    AccountRequests::MatchFinished(
        {.score = 8000, .won = true, .rankedTier = 0, .player = {{{0, 8000, 0}, 9, 2, 480}}});
    AwaitAnswers();
  }
  template <class Reply>
  auto Into(Reply& kept) {
    // Keeps a reference, so the variable must live until the answer has come. Tests call
    // AwaitAnswers before it goes out of scope.
    return [&kept](const Reply& reply) { kept = reply; };
  }
  bool Noted(const char* journal, std::string_view text) const {
    return backend.Command({"read", journal}).find(text) != std::string::npos;
  }
  LocalBackend backend;
};
}  // namespace

TEST_CASE_FIXTURE(Journey, "a guest plays, buys, registers, and finds everything again") {
  const std::string guest = AccountManager::Username();
  REQUIRE(guest.starts_with("Guest"));
  PlayMatch();
  CHECK(AccountManager::Rank() == 4);
  CHECK(AccountManager::Credits() == 620);
  CHECK(AccountManager::Info().GetXPForClassType(1) == 8000);

  const auto guns = PlayerCustomizables::All(CustomizationType::Weapon);
  // Picks a gun that the 620 credits can pay. The catalogue must hold one at exactly 400, since
  // the result is dereferenced.
  const int gunId = (*std::ranges::find_if(guns, [](const auto* gun) {
                      return gun->cost == 400 && gun->enabledForUse;
                    }))->customizationID;
  // Looked up by its id at each use, because Restart closes the game and a pointer from before it
  // may no longer hold.
  const auto gun = [gunId] { return PlayerCustomizables::Find(CustomizationType::Weapon, gunId); };
  CHECK(!Ownership::Unlocked(*gun()));
  AccountRequests::BuyCustomizable(*gun(), nullptr, *this, [](const std::string&) {});
  AwaitAnswers();
  // The new start shows that the guest's login was stored and gets the account from the backend
  // again.
  Restart();
  CHECK(AccountManager::Username() == guest);

  AccountLogin::TryRegister("Ada", "ada@home.example", "long enough");
  AwaitAnswers();
  CHECK(login.wasRegister);
  Restart();
  CHECK(AccountManager::Username() == "Ada");

  AccountLogin::LogOut();
  AccountLogin::TryGetAccountInfo("Ada", "wrong");
  AwaitAnswers();
  CHECK(login.text == "error: username and password do not match");
  // The guns belong to the account, so after logging out the purchase is locked again.
  CHECK(!Ownership::Unlocked(*gun()));
  // Written in lower case on purpose: the name is found whatever its case.
  AccountLogin::TryGetAccountInfo("ada", "long enough");
  AwaitAnswers();
  CHECK(Ownership::Unlocked(*gun()));
  // 620 credits less the 400 for the gun. The purchase has thus survived the registration and the
  // login.
  CHECK(AccountManager::Credits() == 220);
}

TEST_CASE_FIXTURE(Journey, "a guest who has used a friend's account is the guest again afterwards") {
  const std::string guest = AccountManager::Username();
  // Registered directly at the backend, past the game, so the guest stays logged in. The password
  // goes in as its digest, which matches the plain one typed below.
  backend.Ask("register.php", WebForm{{"username", "Ada"}, {"password", Sha256("long enough")}});
  PlayMatch();
  // The guest's own choice and streak, which must be back at the end.
  SavedLoadout::SaveBodyTypeForTeam(0, BodyType::StandardV2Small);
  PlayStatistics::SetHighestStreak(12);
  AccountLogin::TryGetAccountInfo("Ada", "long enough");
  AwaitAnswers();
  AccountLogin::RedownloadAccountInfo();
  AwaitAnswers();
  CHECK(AccountManager::Username() == "Ada");
  CHECK(PlayStatistics::HighestStreak() == 0);
  // A different choice made under Ada's name. It mustn't replace the one that the guest has saved.
  SavedLoadout::SaveBodyTypeForTeam(0, BodyType::StandardV2Big);
  AccountLogin::LogOut();
  // doctest runs the test anew, with a fresh fixture, for each of these subcases, so both ways
  // back begin at the same logout.
  SUBCASE("at once") {
    AccountLogin::LogInAsRemembered();
    AwaitAnswers();
  }
  SUBCASE("at the next start") {
    Restart();
  }
  CHECK(AccountManager::Username() == guest);
  CHECK(PlayStatistics::HighestStreak() == 12);
  CHECK(SavedLoadout::GetSavedBodyTypeForTeam(0) == BodyType::StandardV2Small);
}

TEST_CASE_FIXTURE(Journey, "the longest streak reaches the account also of who shares no play data") {
  // Takes back the consent that BeginRestart gives. A Restart after this line would give it again
  // and spoil the test.
  SealedStore().Write(DataConsent::CollectionKey, false);
  PlayStatistics::SetHighestStreak(12);
  PlayMatch();
  CHECK(AccountManager::Info().highestStreak == 12);
}

TEST_CASE_FIXTURE(Journey, "who closes the game while it registers has the account at the next start") {
  bool isSent = false;
  Web::standIn = [&](const WebRequest& request) -> std::optional<WebAnswer> {
    isSent = request.address.ends_with("register.php");
    // Freezes the backend before the request goes out, so that it is sent but stays unanswered.
    if (isSent) kill(backend.process, SIGSTOP);
    return std::nullopt;
  };
  AccountLogin::TryRegister("Ada", "", "long enough");
  while (!isSent) Run(frameTime);
  Web::standIn = nullptr;
  // Closes the game while the answer is outstanding, so it never learns that the registration
  // worked.
  Game::Close();
  // The backend wakes and handles the waiting request. The loop below asks until the name exists,
  // as an earlier start would find no account yet.
  kill(backend.process, SIGCONT);
  while (!backend.Ask("get_backend_id.php", WebForm{{"username", "Ada"}}).body.ends_with("1")) continue;
  Restart();
  CHECK(AccountManager::Username() == "Ada");
}

TEST_CASE_FIXTURE(Journey, "a guest who registers keeps everything, however badly the line behaves") {
  PlayMatch();
  SUBCASE("while the backend was away at the start") {
    // The game starts with no backend to log in to, and the backend returns just before the
    // registration.
    backend.Kill();
    Restart();
    backend.Start();
  }
  SUBCASE("while the login is under way") {
    // Doesn't wait, so the registration below meets a login that is still under way.
    BeginRestart();
  }
  SUBCASE("after a registration without an answer") {
    LoseAnswers("register.php");
    // Lets the enclosing case run once without the end of the line.
    SUBCASE("") {}
    SUBCASE("and the end of the line") {
      // Kills the backend at the first failed result, so the game can't clear up what became of
      // its registration until a later start.
      AccountLogin::finished.Subscribe(*this, [this](const LoginResult& result) {
        if (!result.success) backend.Kill();
      });
    }
    AccountLogin::TryRegister("Ada", "", "long enough");
    AwaitAnswers();
    // A process of 0 means that the subscription has killed the backend. The game then has to find
    // its account after a new start.
    if (backend.process == 0) {
      backend.Start();
      Restart();
    }
    CHECK(AccountManager::Username() == "Ada");
  }
  // In the cases with a lost answer Ada exists already. Registering once more with the same
  // password must still count as a success and as a registration.
  AccountLogin::TryRegister("Ada", "", "long enough");
  AwaitAnswers();
  CHECK(login.success);
  CHECK(login.wasRegister);
  CHECK(AccountManager::Username() == "Ada");
  // The credits from the guest's match have moved to the registered account.
  CHECK(AccountManager::Credits() == 620);
  Restart();
  CHECK(AccountManager::Username() == "Ada");
}

TEST_CASE_FIXTURE(Journey, "who turns out to be logged in is not told that another name was registered") {
  AccountLogin::TryRegister("Ada", "", "long enough");
  AwaitAnswers();
  BeginRestart();
  // Sent while the login as Ada is under way. It must be reported as failed, not as a success that
  // belongs to Ada.
  AccountLogin::TryRegister("Bob", "", "long enough");
  AwaitAnswers();
  CHECK(!login.success);
  CHECK(AccountManager::Username() == "Ada");
}

// What the account has after each deed of an evening.
static std::vector<std::string> Evening(bool losesAnswers) {
  // A fixture of its own for each evening, so that both begin as a new guest with a fresh backend.
  Journey player;
  const auto ignore = [](const auto&) {};
  const PlayerCustomizable& gun = PlayerCustomizables::Get(WeaponType::Shotgun);
  const std::pair<const char*, std::function<void()>> deeds[] = {
      {"a match", [&] { player.PlayMatch(); }},
      {"a purchase", [&] { AccountRequests::BuyCustomizable(gun, nullptr, player, ignore); }},
      {"a film for credits", [&] { AccountRequests::WatchedAd(false, player, ignore, ignore); }},
      {"a film for experience", [&] { AccountRequests::GetXPMultiplier(player, ignore); }},
      {"the lucky box", [&] { AccountRequests::OpenedLuckyBox(nullptr, 20, 0, player, ignore); }},
      {"the HUD", [] { AccountRequests::SavedCustomizeHUD("Jump,0.25,0.5,1;"); }},
      {"ornaments",
       [] {
         RobotAccessory::SaveAccessoryInfo(5, 0,
                                           {2, {0.5f, 0, -2}, {0, 90, 0}, 1, CustomizationType::Turret});
         AccountRequests::SaveAccessories(RobotAccessory::GetTotalAccountSaveString());
       }},
      {"a registration", [] { AccountLogin::TryRegister("Ada", "", "long enough"); }},
      {"another start", [&] { player.Restart(); }},
  };
  // Set after the constructor has logged in, so the guest exists before answers begin to get lost.
  if (losesAnswers) player.LoseAnswers();
  std::vector<std::string> found;
  for (const auto& [name, act] : deeds) {
    act();
    player.AwaitAnswers();
    // Fetches the account again, so that the line below shows what the backend has booked and not
    // what the game assumes.
    AccountLogin::RedownloadAccountInfo();
    player.AwaitAnswers();
    const AccountInfo& info = AccountManager::Info();
    found.push_back(Text(name, ": ", info.credits, " credits, ", info.gold, " gold, ", info.xp, " xp, ",
                         info.matchesWon, " won, ", info.kills, " kills, ", info.deaths, " deaths, boost ",
                         info.xpMultiplierFactor, ", ", Join(info.unlockedCustomizables, ","), " ",
                         info.hudCustomization, " ", Join(info.savedAccessories, "")));
  }
  // The last deed is a new start, so this also shows that the registered login was stored.
  CHECK(AccountManager::Username() == "Ada");
  return found;
}

TEST_CASE("an evening on a line that loses every other answer leaves the account as a good one does") {
  const std::vector<std::string> expected = Evening(false), found = Evening(true);
  // Compared deed by deed: a booking made twice or lost shows up first at the deed that caused it.
  for (size_t i = 0; i < expected.size(); i++) CHECK(found[i] == expected[i]);
}

TEST_CASE_FIXTURE(Journey,
                  "who visits another backend is a new guest there, and comes home to the old account") {
  const std::string guest = AccountManager::Username(), password = AccountState::Current().password;
  SUBCASE("") {}
  SUBCASE("with the login of an older game") {
    // Replaces the stored login with the two plain keys that an older game wrote, which the next
    // start has to take over.
    SealedStore().Remove(KnownBackend::Key("login"));
    SealedStore().Write("username", guest);
    SealedStore().Write("password", password);
  }
  {
    // From here on the game talks to this second backend, while the first one keeps running with
    // the guest's account.
    const LocalBackend friends;
    Restart();
    CHECK(login.success);
    CHECK(AccountManager::Username() != guest);
    AccountLogin::TryRegister("Ada", "", "long enough");
    AwaitAnswers();
    Restart();
    CHECK(AccountManager::Username() == "Ada");
  }
  // Points the game back to the first backend.
  fixedBackendAddress = backend.address;
  // The first start may still use the old keys, but the second must manage with what the first has
  // stored.
  for (int twice = 0; twice < 2; twice++) {
    Restart();
    CHECK(AccountManager::Username() == guest);
  }
  // The old key must be gone once its login has been taken over.
  CHECK(!SealedStore().Has("password"));
}

TEST_CASE_FIXTURE(Journey, "what is played while the backend is down arrives in a later run") {
  backend.Kill();
  // Nobody can answer, and Restart closes the game right afterwards, so the report must be stored
  // at once to survive.
  AccountRequests::MatchFinished({.player = {{{}, 9, 2, 480}}});
  Restart();
  CHECK(!login.success);
  // Without an answer from the backend the game shows 400 credits, and the match isn't counted
  // yet.
  CHECK(AccountManager::Credits() == 400);
  backend.Start();
  // This start logs in and also delivers the report kept from two runs before.
  Restart();
  CHECK(AccountManager::Info().kills == 9);
  CHECK(AccountManager::Info().deaths == 2);
  CHECK(AccountManager::Info().timeplayed == 480);
}

TEST_CASE_FIXTURE(Journey, "the menu gets all that it shows") {
  backend.Put("languages/germanTranslation.txt", "play==Los geht's");
  backend.Put("backend/House.json", R"({"acceptedVersions": ["1.0"]})");
  // A sale lasts as long as the time between two sales, so there is one on whatever day the test
  // runs.
  backend.Put("backend/Prices.json", R"({"sale": {"everyDays": 10000, "lastsDays": 10000}})");
  backend.Put("backend/StartupRecord.json", R"({"featuredImageURL": "{base}news.png"})");
  Snapshot{2, 1, {{1, 2, 3, 255}, {4, 5, 6, 255}}}.Save(backend.data.path + "/content/backend/news.png");
  LanguageManager::Choose("german");
  AccountLogin::TryRegister("Ada", "", "long enough");
  AwaitAnswers();
  PlayMatch();

  // Starts as outdated, so the check below can pass only if an answer has replaced it.
  VersionVerdict verdict{true};
  Snapshot picture;
  std::vector<LeaderboardRow> leaders;
  std::optional<LobbyChat> chat;
  std::string gift;
  MenuRequests::GetLatestVersion(*this, "1.0", "", Into(verdict));
  // The inner requests begin when this answer arrives, since the picture's address is part of it.
  // AwaitAnswers has to cover them too.
  MenuRequests::GetPrivacyPolicy(*this, [&](const std::optional<StartupRecord>& record) {
    MenuRequests::GetPicture(*this, record.value().featuredImageURL, Into(picture));
    MenuRequests::ClaimFreeGold(*this, Into(gift));
  });
  MenuRequests::GetPrices(*this);
  MenuRequests::GetLeaderboard(*this, Into(leaders));
  MenuRequests::SendLobbyChatMessage(*this, "Grüße & so", Into(chat));
  AwaitAnswers();

  CHECK(!verdict.isOutdated);
  CHECK(picture.width == 2);
  // The same picture, two pixels wide, is refused when 1 is given as the second argument.
  CHECK(!Snapshot::Decode(backend.Ask("news.png", std::nullopt).body, 1));
  CHECK(Translate("Play") == "Los geht's");
  CHECK(Offers::Current().GotPrices);
  const FeaturedSale sale = Offers::Current().sale.value();
  // The reduced price is written into the catalogue part itself, and the sale keeps the former
  // one.
  CHECK(sale.part->cost < sale.originalPrice.cost);
  CHECK(leaders.at(0).name == "Ada");
  CHECK(leaders.at(0).points == 1);
  CHECK(chat.value().messages.back() == "Ada: Grüße & so");
  CHECK(gift == "You have received 50 gold");
  // The 50 from the gift on top of the 50 that the account had.
  CHECK(AccountManager::Gold() == 100);
}

TEST_CASE_FIXTURE(Journey, "rewards, saves, mail and analytics reach the backend in forms that it reads") {
  int reward = 0;
  const auto failed = [](const std::string& why) { CHECK(why == ""); };
  // Sets the backend's clock back by a day. An end time compared across the two clocks would be
  // wrong by 86400 seconds, so the time left on the multiplier below must not depend on them
  // agreeing.
  backend.Start({"--time", Text(static_cast<std::int64_t>(Clock::Utc()) - 24 * 3600)});  // one clock is wrong
  AccountRequests::WatchedAd(false, *this, Into(reward), failed);
  AccountRequests::GetXPMultiplier(*this, failed);
  AccountRequests::OpenedLuckyBox(nullptr, 20, 0, *this, failed);
  AccountRequests::SavedCustomizeHUD("Jump,0.25,0.5,1;");
  AccountRequests::MailRead();
  AccountRequests::ProvideFeedback(4, "More ramps", AccountState::Current(),
                                   [](bool hasArrived) { CHECK(hasArrived); });
  TavikAnalytics::AnalyticsTrackEvent("jumped", {{"rank", 77}});
  AwaitAnswers();
  // Ends the session, which puts an entry into the journal of quits, and loads the account again,
  // so that the checks below see what the backend kept.
  Restart();
  CHECK(reward == 60);
  CHECK(AccountManager::secondsRemainingOnXPMultiplier() > 3000);
  // The 20 from the lucky box on top of 50.
  CHECK(AccountManager::Gold() == 70);
  CHECK(AccountState::Current().customizableHUDItemsFromAccount.contains("Jump"));
  CHECK(AccountManager::Info().newMail == 0);
  CHECK(Noted("feedback", "More ramps"));
  CHECK(Noted("events", R"("rank":77)"));
  CHECK(Noted("quits", R"("TimeIn_Paused":"0")"));
}
