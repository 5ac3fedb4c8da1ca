// LABELS real_time
#include <unistd.h>

#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/account/data_consent.h"
#include "backend/account/match_report.h"
#include "backend/account/outbox.h"
#include "backend/account/play_statistics.h"
#include "backend/menu_requests.h"
#include "backend/offers.h"
#include "base/clock.h"
#include "base/store.h"
#include "core/passwords.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "device/device.h"
#include "hud/hud.h"
#include "language/language_manager.h"
#include "menus/main/menu_pages.h"
#include "network/rooms/room_client.h"
#include "network/server/room_server.h"
#include "network/udp_station.h"
#include "objects/game.h"
#include "objects/scene.h"
#include "picture/display.h"
#include "robot/player.h"
#include "support/full_menu.h"
#include "support/local_backend.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "widgets/controls/choice.h"
#include "widgets/label.h"

namespace {
struct FirstStart : TestGame {
  LocalBackend backend;
  FirstStart() { OpenMainMenu(*this); }

  void Press(std::string_view path) {
    Click(path);
    AwaitAnswers();
    Run(0.05f);
  }
  void Accept() {
    AcceptPrivacy();
    AwaitAnswers();
    Run(0.05f);
  }
};

struct Guest : FirstStart {
  Guest() { Accept(); }

  void Register(const std::string& name, const std::string& password = "long enough") {
    if (!IsOnScreen("Login")) Click("Places/Account");
    Click("Tabs/Register");
    TypeInto("Register/Name/Field", name);
    TypeInto("Register/Mail/Field", "ada@example.org");
    TypeInto("Register/Password/Field", password);
    Press("Register/Go");
  }

  void LogIn(const std::string& name, const std::string& password) {
    Click("Tabs/LogIn");
    TypeInto("LogIn/Name/Field", name);
    TypeInto("LogIn/Password/Field", password);
    Press("LogIn/Go");
  }

  // As a new run finds it: only the stores remember.
  void Restart() {
    AccountState::Current().loggedInUsername.clear();
    AccountState::Current().accountInfo = {};
    OpenMainMenu(*this);
  }
};
}  // namespace

TEST_CASE("Play leads a newcomer into a match against bots, and the pause menu back, also with no server") {
  TestGame game;
  HUD::PlaceEvenUnseen();
  OpenMainMenu(game);
  Click("Ways/Play");
  REQUIRE(game.RunUntil([] { return BareMenu::IsOnMap("NEWMARS"); }, 5));
  CHECK(RoomClient::IsOffline());
  CHECK(Session::Current().inFirstOfflineGames);
  CHECK(!ScreenState::Current().mainMenuVisible);

  game.Run(0.5f);
  Strike(Key::Escape);
  CHECK(ScreenState::Current().paused);
  Click("Pause/Frame/Leave");
  Click("Question/Window/Agree");
  REQUIRE(game.RunUntil(BareMenu::IsShown, 5));
  game.Run(0.1f);
  CHECK(IsOnScreen("Ways/Play"));
  CHECK(ScreenState::Current().mainMenuVisible);
  CHECK(!ScreenState::Current().paused);
}

TEST_CASE_FIXTURE(Guest, "a guest registers, claims gold, and has both after a restart") {
  CHECK(TextAt("Who/Name").starts_with("Guest"));
  CHECK(TextAt("Credits/Amount") == "400");
  CHECK(IsOnScreen("Offers/GuestGold"));

  Register("Ada", "1234567");
  CHECK(TextAt("Register/Status") == "Password must be at least 8 characters long");
  Register("<b>Ada");
  CHECK(TextAt("Register/Status").starts_with("A username has"));
  Register("Ada");
  CHECK(TextAt("Who/Name") == "Ada");

  backend.Kill();
  Press("Offers/FreeGold");
  CHECK(TextAt("Notice/Window/Text") == "No connection to the server.");
  Click("Notice/Window/OK");
  backend.Start();
  Press("Offers/FreeGold");
  CHECK(TextAt("Notice/Window/Text") == "You have received 50 gold");
  Click("Notice/Window/OK");
  Restart();
  CHECK(!IsOnScreen("Popups/Privacy"));
  CHECK(TextAt("Who/Name") == "Ada");
  CHECK(TextAt("Gold/Amount") == "100");
  CHECK(!IsOnScreen("Offers/FreeGold"));
}

TEST_CASE_FIXTURE(Guest, "a guest whom the backend has forgotten under the running game can still register") {
  backend.Command({"remove", TextAt("Who/Name")});
  Register("Ada");
  CHECK(TextAt("Who/Name") == "Ada");
}

TEST_CASE_FIXTURE(Guest, "a menu that has stood open past the end of an offer claims the next one") {
  Register("Ada");
  Offers::Current().record.freeGoldID = "last week's";
  Press("Offers/FreeGold");
  CHECK(TextAt("Notice/Window/Text") == "That offer has ended.");
  Click("Notice/Window/OK");
  Press("Offers/FreeGold");
  CHECK(TextAt("Notice/Window/Text") == "You have received 50 gold");
}

TEST_CASE("a menu that opens while no server can be reached catches up once one can") {
  TestGame game;
  LocalBackend backend;
  backend.Kill();
  OpenMainMenu(game);
  CHECK(!IsOnScreen("Popups/Privacy"));
  backend.Start();
  game.Run(11);
  game.AwaitAnswers();
  game.Run(0.05f);
  AcceptPrivacy();
  CHECK(TextAt("Who/Name").starts_with("Guest"));
  CHECK(Offers::Current().GotPrices);

  // As back from a match whose result the backend has not heard of.
  backend.Kill();
  AccountRequests::MatchFinished({.score = 1});
  OpenMainMenu(game);
  CHECK(!Outbox::OfPlayer().empty());
  backend.Start();
  game.Run(11);
  game.AwaitAnswers();
  CHECK(Outbox::OfPlayer().empty());
}

TEST_CASE_FIXTURE(Guest, "logging out and in again; a wrong password and a dead server are told") {
  Register("Ada");
  Click("Places/Account");
  Press("Side/LogOut");
  CHECK(!AccountManager::LoggedIn());
  CHECK(IsOnScreen("LogIn/Go"));

  LogIn("Ada", "wrong password");
  CHECK(TextAt("LogIn/Status") == "Username and password do not match");
  Click("Tabs/Reset");
  Press("Reset/Go");
  CHECK(TextAt("Reset/Status") == "Please type your account username");

  LogIn("Ada", "long enough");
  CHECK(TextAt("Who/Name") == "Ada");

  backend.Kill();
  Restart();
  CHECK(TextAt("Credits/Amount") == "400");
  Click("Places/Account");
  LogIn("Ada", "long enough");
  CHECK(TextAt("LogIn/Status") == "No connection to the server.");
  backend.Start();
  Restart();
  CHECK(TextAt("Who/Name") == "Ada");
}

TEST_CASE_FIXTURE(Guest,
                  "whose account is gone is a guest and told so once; a refresh doesn't answer for a form") {
  Register("Ada");
  backend.Command({"remove", "Ada"});
  Restart();
  CHECK(TextAt("Who/Name").starts_with("Guest"));
  CHECK(TextAt("Notice/Window/Text") == "Ada: Username and password do not match");
  Strike(Key::Return);

  Click("Places/Account");
  TypeInto("LogIn/Name/Field", "Ada");
  TypeInto("LogIn/Password/Field", "long enough");
  Click("LogIn/Go");
  AccountLogin::RedownloadAccountInfo();
  AwaitAnswers();
  CHECK(TextAt("LogIn/Status") == "Username and password do not match");

  Register("Ada");
  CHECK(TextAt("Who/Name") == "Ada");
  CHECK(!IsOnScreen("Notice/Window"));
}

TEST_CASE_FIXTURE(FirstStart, "data is shared only once that was allowed and accepted, and never a child's") {
  Click("Privacy/Window/Share");
  CHECK(!DataConsent::CollectDeviceData());
  Accept();
  CHECK(DataConsent::CollectDeviceData());

  Click("Links/Data");
  SUBCASE("asked again, also in the next run, and declined") {
    Click("Window/Region");
    CHECK(!DataConsent::CollectDeviceData());
    OpenMainMenu(*this);
    Click("OptOut/Window/Decline");
    CHECK(IsOnScreen("Safe/Lobby"));
    Click("Links/Data");
    Click("Window/Region");  // after all not there
  }
  SUBCASE("a child") {
    TypeInto("Age/Field", "12");
    Click("Window/Share");
    CHECK(!IsOnScreen("Safe/Lobby"));
  }
  CHECK(!DataConsent::CollectDeviceData());
}

TEST_CASE_FIXTURE(Guest,
                  "the account page counts what was played on another machine while the menu was open") {
  Register("Ada");
  backend.Ask("match_finished.php", WebForm{{"username", "Ada"},
                                            {"password", PasswordHash("long enough")},
                                            {"resent", "True"},
                                            {"timeinmatch", "480"},
                                            {"score", "900"},
                                            {"rankedTier", "-1"},
                                            {"kills", "9"},
                                            {"deaths", "2"}});
  Press("Places/Account");
  CHECK(TextAt("Kills/Value") == "9");
}

TEST_CASE_FIXTURE(Guest, "each server asks by itself what may be done with the player's data") {
  Click("Links/Data");
  Click("Window/Share");
  Accept();
  const LocalBackend friends;
  isFixedBackendOwn = false;
  Restart();
  CHECK(!DataConsent::CollectDeviceData());
  Accept();
  CHECK(!DataConsent::CollectDeviceData());
  OpenMainMenu(*this);
  CHECK(!IsOnScreen("Popups/Privacy"));
  isFixedBackendOwn = true;
  fixedBackendAddress = backend.address;
  Restart();
  CHECK(!IsOnScreen("Popups/Privacy"));
  CHECK(DataConsent::CollectDeviceData());
}

TEST_CASE_FIXTURE(Guest,
                  "a match that starts without the menu reports what was played, if that was allowed") {
  std::string expected = "";
  SUBCASE("not allowed") {}
  SUBCASE("allowed") {
    Click("Links/Data");
    Click("Window/Share");
    expected = "1";
  }
  PlayStatistics::CountKill();
  Game::Close();
  std::string sent = "nothing";
  Web::standIn = [&](const WebRequest& request) -> std::optional<WebAnswer> {
    if (request.address.ends_with("get_account_info.php")) sent = request.Field("kills");
    return std::nullopt;
  };
  StartMatch(*this, {});
  AwaitAnswers();
  AccountLogin::RedownloadAccountInfo();
  AwaitAnswers();
  CHECK(sent == expected);
}

TEST_CASE_FIXTURE(Guest,
                  "the lobby shows what was said, without its tags; what can't be sent is given back") {
  const auto lastLine = [] {
    return PanelAt("Lobby/Lines/Rows").Object().Children().back()->Find<Label>()->text;
  };
  TypeInto("Lobby/Say", "<size=90>anyone?");
  Run(0.05f);
  CHECK(ScreenState::Current().typing);
  Press("Lobby/Send");
  CHECK(lastLine().ends_with("anyone?"));
  CHECK(lastLine().find("<size") == std::string::npos);

  // A changed client sends its words as they are.
  const Trackable listener;
  MenuRequests::SendLobbyChatMessage(listener, "what shit", [](const auto&) {});
  AwaitAnswers();
  Run(2.5f);
  AwaitAnswers();
  CHECK(lastLine().ends_with("what ****"));

  backend.Kill();
  Run(1);
  TypeText("still there?");  // the field waits for the next line
  Press("Lobby/Send");
  CHECK(TextAt("Lobby/Say/Frame") == "still there?");
}

TEST_CASE_FIXTURE(Guest, "a text that has rolled into view follows the language") {
  const std::string english = "Your first matches are against bots.";
  Run(1);
  CHECK(TextAt("Ways/FirstMatch") == english);
  LanguageManager::Choose("german");
  Run(0.1f);
  CHECK(TextAt("Ways/FirstMatch") == Translate(english));
  CHECK(TextAt("Ways/FirstMatch") != english);
}

TEST_CASE_FIXTURE(Guest, "mail is counted until it is read, and the player's own is marked") {
  CHECK(TextAt("Mail/Badge") == "1");
  Press("Safe/Mail");
  CHECK(TextAt("Letter/From") == "Pit Crew");
  TypeInto("Box/Write", "More maps, please");
  Press("Box/Send");
  const auto labels = PanelAt("Box/List").Object().AllBelow<Label>();
  CHECK(std::ranges::any_of(labels, [](Label* label) { return label->Shown().ends_with("(YOU)"); }));
  Strike(Key::Escape);
  CHECK(IsOnScreen("Safe/Mail"));
  CHECK(!IsOnScreen("Mail/Badge"));
}

TEST_CASE_FIXTURE(Guest, "a mail that does not arrive is given back") {
  Press("Safe/Mail");
  backend.Kill();
  TypeInto("Box/Write", "More maps, please");
  Press("Box/Send");
  CHECK(TextAt("Notice/Window/Text") == "The message could not be sent.");
  CHECK(TextAt("Box/Write/Frame") == "More maps, please");
}

TEST_CASE_FIXTURE(Guest, "a registered player has to log out to stop sharing data") {
  Register("Ada");
  Click("Links/Data");
  Click("Window/Share");
  Click("Window/Share");
  const std::string reason = "You must log out first to disable data collection";
  CHECK(TextAt("Side/Status") == reason);
  CHECK(DataConsent::CollectDeviceData());

  PlainStore().Write("privacy_policy_accepted_1", 0);  // as if there were a new one
  Restart();
  Run(0.3f);  // a double click would be over
  Click("Privacy/Window/Share");
  CHECK(TextAt("Notice/Window/Text") == reason);
  Click("Notice/Window/OK");
  Run(0.05f);
  Click("Privacy/Window/Accept");
}

TEST_CASE_FIXTURE(
    Guest, "a registered player may decline in the region's question, and stays where that was asked") {
  Register("Ada");
  Click("Links/Data");
  Click("Window/Region");
  Click("OptOut/Window/Decline");
  Run(0.05f);
  CHECK(!DataConsent::CollectDeviceData());
  CHECK(!IsOnScreen("Side/LogOut"));
}

TEST_CASE_FIXTURE(Guest, "who has played enough is asked for a rating once") {
  GameSettings::General().minKillsForRate = 0;
  Run(0.05f);
  Strike(Key::Escape);
  Run(0.05f);
  Click("Stars/4");
  std::string sent;
  Web::standIn = [&](const WebRequest& request) -> std::optional<WebAnswer> {
    if (!request.Field("stars").empty()) sent += request.Field("stars") + request.Field("feedback") + ";";
    return std::nullopt;
  };
  Press("Rating/Window/Send");
  TypeInto("Feedback/Window/More", "More ramps");
  Press("Feedback/Window/Send");
  Web::standIn = {};
  CHECK(sent == "4;4More ramps;");
  Restart();
  GameSettings::General().minKillsForRate = 0;
  Run(0.05f);
  CHECK(!IsOnScreen("Popups/Rating"));
}

TEST_CASE_FIXTURE(Guest, "who is banned, or has to register, is kept from playing online and told why") {
  AccountInfo& account = AccountState::Current().accountInfo;
  account.kills = 1;
  SUBCASE("banned") {
    account.banReason = "ramming";
    Click("Ways/Play");
    CHECK(TextAt("Notice/Window/Text") == "You are banned! Reason: ramming");
    AwaitAnswers();
    CHECK_MESSAGE(!AccountManager::Banned(), "a pardon counts from the next try");
  }
  SUBCASE("a guest for too long") {
    for (const std::string_view key : {DataConsent::SeenKey, DataConsent::CollectionKey})
      SealedStore().Write(key, true);
    account.matchesWon = GameSettings::General().matchesCompleteBeforeRegistrationRequired;
    SUBCASE("but who is alone finds bots") {
      isFixedRoomServerOwn = true;
      Click("Ways/Play");
      CHECK(!IsOnScreen("Popups/ForceRegister"));
      CHECK(NetworkManager::Instance->visit.stage == Visit::Stage::Search);
      return;
    }
    Click("Ways/Play");
    Click("ForceRegister/Window/Go");
    CHECK(IsOnScreen("Register/Go"));
  }
  CHECK(!NetworkManager::Instance->IsPending(&NetworkManager::TryJoinRoom));
}

TEST_CASE_FIXTURE(Guest,
                  "who is thrown out of a match reads why until they close it, with no offer over it") {
  PlayStatistics::SetGotFirstKill();
  std::optional<RoomServer> server(std::in_place, RoomServerOptions{.port = 0});
  fixedRoomsAddress = Text("127.0.0.1:", server->Port());
  beforeFrame = [&] { server ? server->Serve(0.001f) : void(usleep(1000)); };
  RoomClient::Disconnect();
  NetworkManager::Instance->PlayGame();
  REQUIRE(RunUntil([] { return Player::LocalPlayer.Get() != nullptr; }, 60));
  server.reset();
  REQUIRE(RunUntil(BareMenu::IsShown, 300));
  AwaitAnswers();
  Run(3);
  CHECK(TextAt("Notice/Window/Text") == "Disconnected from server! ");
  CHECK(!IsOnScreen("Popups/Offer"));
}

TEST_CASE_FIXTURE(Guest, "a room server of another version is named as such, and left alone for a while") {
  UdpStation server(UdpAddress{}, {}, 10);
  int calls = 0;
  beforeFrame = [&] {
    for (const UdpStation::News& news : server.Receive())
      if (news.kind == UdpStation::News::Connected) {
        calls++;
        server.Disconnect(news.peer, static_cast<std::uint32_t>(Disconnection::WrongVersion));
      }
    usleep(1000);
  };
  fixedRoomsAddress = Text("127.0.0.1:", server.Port());
  RoomClient::Disconnect();
  NetworkManager::Instance->PlayGame();
  CHECK(RunUntil([&] { return TextAt("Status") == "The server has another version of the game."; }, 30));
  Run(5);
  CHECK(calls == 1);
  CHECK(TextAt("Status") == "The server has another version of the game.");
  CHECK(!NetworkManager::Instance->IsPending(&NetworkManager::TryJoinRoom));
}

TEST_CASE_FIXTURE(
    Guest, "a room server's address that leads nowhere is tried every few seconds, not in every frame") {
  const Trackable listener;
  int failures = 0;
  RoomClient::disconnected.Subscribe(
      listener, [&](Disconnection reason) { failures += reason == Disconnection::Unreachable; });
  beforeFrame = [] { usleep(1000); };
  fixedRoomsAddress = "https://host";
  RoomClient::Disconnect();
  Run(12);
  CHECK(failures >= 2);
  CHECK(failures <= 4);
}

TEST_CASE_FIXTURE(Guest,
                  "who has another version than the server can update only where there is an address") {
  backend.Put("backend/House.json", R"({"acceptedVersions": ["0.9"]})");
  Restart();
  CHECK(TextAt("Notice/Window/Text") == "The server has another version of the game.");
  CHECK(!IsOnScreen("Popups/Update"));
  backend.Put("backend/House.json",
              R"({"acceptedVersions": ["9"], "updateAddress": "https://a.example/new"})");
  Restart();
  CHECK(IsOnScreen("Popups/Update"));
}

TEST_CASE_FIXTURE(Guest, "the account's figures and a running boost") {
  Register("Ada");
  backend.Kill();  // whose record would take the place of this one
  AccountInfo& account = AccountState::Current().accountInfo;
  account.kills = 12;
  account.timeplayed = 3725;
  account.rankedPoints = 7;
  account.credits = 18420;
  account.xpMultiplierFactor = 1.5f;
  account.xpMultiplierEndTime = static_cast<std::int64_t>(Clock::Utc()) + 2 * 3600 + 5 * 60 + 50;
  AccountManager::ApplyAccountInfoToGame();
  CHECK(TextAt("Offers/Boost").starts_with("1.5x EXP 2h 5m "));
  Click("Places/Account");
  CHECK(TextAt("Ratio/Value") == "12.00");
  CHECK(TextAt("Hours/Value") == "01h:02m");
  CHECK(TextAt("Ranked/Percentage") == "40%");
  CHECK(TextAt("Credits/Amount") == "18\u00A0420");
}

TEST_CASE("whatever the backend answers, the menu stays usable and opens nothing but web addresses") {
  const std::string badLinks = "1%s%file:///etc/passwd%s%%s%%s%%s%javascript:x";
  for (const std::string& reply :
       {std::string(), std::string("<html>502</html>"), std::string("1%s%ht"), badLinks}) {
    CAPTURE(reply);
    TestGame game;
    Web::standIn = [&](const WebRequest&) { return WebAnswer{reply, "", 200}; };
    const Trackable listener;
    Device::openedAddress.Subscribe(listener, [](const std::string& address) { FAIL_CHECK(address); });
    OpenMainMenu(game);
    if (IsOnScreen("Popups/Notice")) Click("Notice/Window/OK");
    if (IsOnScreen("Popups/Privacy")) AcceptPrivacy();
    Click("Links/Privacy");
    CHECK(!IsOnScreen("Links/Community"));
    Click("Ways/Rooms");
    CHECK(IsOnScreen("NewRoom/Create"));
  }
}

TEST_CASE_FIXTURE(Guest, "on phones of any shape a finger reaches each control of the menu") {
  const Vector2 before = Display::Size();
  Device::kind = DeviceKind::Phone;
  for (const auto& [width, height] : {std::pair(2400, 1080), {1920, 1080}, {1440, 1080}}) {
    CAPTURE(width);
    Display::Resize(width, height);
    Restart();
    for (const auto& page : PanelAt("Menu/Pages").Object().Children()) {
      Scenes::AllOf<MenuPages>().front()->Show(page->name);
      Run(0.3f);
      CAPTURE(page->name);
      CHECK(ControlsOutOfReach() == "");
    }
  }
  Display::Resize(int(before.x), int(before.y));
}
