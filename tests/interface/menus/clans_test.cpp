// LABELS real_time
#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "backend/backend_protocol.h"
#include "base/digest.h"
#include "core/session.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "support/full_menu.h"
#include "support/local_backend.h"

namespace {
// Starts a menu against a local backend on which two other players, Bob and Cem, are registered.
// What the player does goes through the page, while the others act by direct requests, so the page
// learns of their deeds only when it next loads.
struct ClansPage : TestGame {
  LocalBackend backend;
  const std::string password = Sha256("correct horse");

  ClansPage() {
    for (const char* name : {"Bob", "Cem"}) Ask(name, "register.php", {{"email", ""}, {"guest", "False"}});
    Open();
  }
  // Serves for the first visit and for later ones. The privacy window is accepted only if it is
  // there, since a later visit may come without it.
  void Open() {
    OpenMainMenu(*this);
    if (IsOnScreen("Privacy/Window/Accept")) AcceptPrivacy();
    AwaitAnswers();
    Run(0.05f);
    Press("Places/Clans");
  }
  void Press(std::string_view path) {
    Click(path);
    for (int round = 0; round < 3; round++) {  // what is answered shows in the next frame, and asks for more
      AwaitAnswers();
      Run(0.05f);
    }
  }
  // Sends a request in the name of any player. Name and password are added to each form here, the
  // registration included, so one password fits both Bob and Cem.
  std::string Ask(const std::string& who, const std::string& endpoint, WebForm form) const {
    form.insert(form.end(), {{"username", who}, {"password", password}});
    return backend.Ask(endpoint, form).body;
  }
  void Found() {
    TypeInto("Find/Name", "Iron Convoy");
    // Return moves on from the name to the tag, which is why the next text is typed without naming
    // a field.
    Strike(Key::Return);
    TypeText("IRON");
    Press("Find/Create");
  }
};
}  // namespace

TEST_CASE_FIXTURE(ClansPage, "a player founds a clan, lets others in, throws them out, and wears its tag") {
  // A refused name must leave the player without a clan, so that the founding right after it can
  // succeed.
  TypeInto("Find/Name", "shit");
  Press("Find/Create");
  CHECK(TextAt("Find/Message") == "Clan name not allowed");
  Found();
  CHECK(TextAt("Clan/Name") == "Iron Convoy");
  CHECK(TextAt("ClanRow/Count") == "1");
  CHECK(!IsOnScreen("Requests/Badge"));
  NetworkManager::RefreshNickName();
  CHECK(RoomClient::OwnName() == "[IRON]" + AccountManager::Username());

  Ask("Bob", "join_clan.php", {{"clanID", "1"}});
  Press("Doors/Own");
  CHECK(TextAt("Requests/Badge") == "1");
  // Cem asks after the page has last loaded. The badge goes from 1 to 2 only because opening the
  // requests loads them again.
  Ask("Cem", "join_clan.php", {{"clanID", "1"}});
  Press("Ours/Requests");
  CHECK(TextAt("Requests/Badge") == "2");
  CHECK(TextAt("Asker/Name") == "Bob");
  Press("Asker/Accept");
  CHECK(TextAt("About/Count") == "Members: 2");
  // Two had asked and one was let in, so Cem's request is still waiting.
  CHECK(TextAt("Requests/Badge") == "1");

  OpenMainMenu(*this);  // as after a match
  CHECK(TextAt("Places/Clans/Badge") == "1");
  int asked = 0;
  // Counts the requests for a member's details without answering them: the empty result lets each
  // go on to the backend.
  Web::standIn = [&](const WebRequest& request) -> std::optional<WebAnswer> {
    asked += request.address.ends_with("get_user_info.php");
    return std::nullopt;
  };
  Open();
  Press("Doors/Own");
  CHECK(asked == 2);  // once for each member
  // The function refers to the local counter, so it has to be taken away before the test ends.
  Web::standIn = {};
  // The second cell is Bob's, as the first belongs to the founder.
  ClickAt(Panel::Of(*PanelAt("Members/Cells").Object().Children().at(1)).OnScreen().Middle());
  CHECK(TextAt("Member/Name") == "Bob");
  Run(0.5f);
  const Panel& row = Panel::Of(*PanelAt("Members/Cells").Object().Children().at(1));
  // Heights grow upwards, so this says that the top edge of the opened box touches the bottom edge
  // of Bob's row.
  CHECK(PanelAt("Clan/Member").OnScreen().high.y == doctest::Approx(row.OnScreen().low.y));
  Press("Doors/Own");  // loads the same members once more
  Press("Member/Kick");
  CHECK(TextAt("Question/Window/Text") == "Bob");
  Press("Question/Window/Agree");
  CHECK(TextAt("About/Count") == "Members: 1");
  Press("Ours/Leave");
  Press("Question/Window/Agree");
  CHECK(Session::Current().clanTag.empty());
  CHECK(!IsOnScreen("Clans/Frame/Clan"));
}

// The two subcases run the whole test once each, with the first answer lost or the first two,
// counted for each address.
TEST_CASE_FIXTURE(ClansPage, "a clan is founded and left also where the answers are lost") {
  int lost = 0;
  SUBCASE("once") {
    lost = 1;
  }
  SUBCASE("and the second ones too") {
    lost = 2;
  }
  // The request is carried out by the backend and only its answer is replaced by an error, so the
  // game must cope with a deed that is done but looks failed. With lost = 1, the first request to
  // an address finds a count of 0 and loses its answer; the second finds 1 and passes. The counts
  // live in the function itself, hence mutable.
  Web::standIn = [=, this, heard = std::map<std::string, int>()](
                     const WebRequest& request) mutable -> std::optional<WebAnswer> {
    if (!request.address.ends_with("_clan.php") || heard[request.address]++ >= lost) return std::nullopt;
    backend.Ask(Split(request.address, BackendFolder).back(), request.form);
    return WebAnswer{.error = "HTTP 502", .status = 502};
  };
  Found();
  CHECK(TextAt("Clan/Name") == "Iron Convoy");
  Press("Ours/Leave");
  Press("Question/Window/Agree");
  CHECK(Session::Current().clanTag.empty());
}

TEST_CASE_FIXTURE(ClansPage, "who was let into a clan meanwhile finds it to be the own one") {
  Ask("Bob", "create_clan.php", {{"clanName", "Iron Convoy"}, {"clanTag", "IRON"}});
  Open();
  Press("Rows/ClanRow");
  Press("Theirs/Join");
  CHECK(TextAt("Find/Message") == "Request sent.");
  // Bob accepts behind the page's back, so at this point the page still knows only that a request
  // was sent.
  Ask("Bob", "accept_clan_join_request.php", {{"userID", Text(AccountManager::Info().id)}});
  SUBCASE("on the next visit") {
    Open();
    Press("Rows/ClanRow");
  }
  SUBCASE("when asking again") {
    Press("Theirs/Join");
  }
  // Only a member can leave, so the button shows that the clan is now taken for the own one,
  // whichever way led here.
  CHECK(IsOnScreen("Ours/Leave"));
}

TEST_CASE_FIXTURE(ClansPage, "back from a match, a player wears the clan's tag before the clan has loaded") {
  Found();
  // With the clan's details failing from here on, the tag in the name can't come from them.
  Web::standIn = [](const WebRequest& request) -> std::optional<WebAnswer> {
    if (!request.address.ends_with("get_clan_info.php")) return std::nullopt;
    return WebAnswer{.error = "HTTP 502", .status = 502};
  };
  OpenMainMenu(*this);
  NetworkManager::RefreshNickName();
  CHECK(RoomClient::OwnName() == "[IRON]" + AccountManager::Username());
}

TEST_CASE_FIXTURE(ClansPage, "a search whose answer comes late doesn't take the place of the next one") {
  Ask("Bob", "create_clan.php", {{"clanName", "Iron Convoy"}, {"clanTag", "IRON"}});
  // The first search for "I" fails, the one for "Ix" gets an empty answer, and a repeated search
  // for "I" would reach the backend and find Bob's clan. The exchange is evaluated only for "I",
  // so other requests don't use up the one failure.
  Web::standIn = [lost = false](const WebRequest& request) mutable -> std::optional<WebAnswer> {
    const std::string searched = request.Field("searchText");
    if (searched == "Ix") return WebAnswer{.status = 200};
    if (searched != "I" || std::exchange(lost, true)) return std::nullopt;
    return WebAnswer{.error = "HTTP 502", .status = 502};
  };
  TypeInto("Find/Search", "I");
  // Typed before the first answer is awaited, so both searches are under way together. A row on
  // the screen at the end could only come from the older one.
  TypeText("x");
  AwaitAnswers();
  Run(0.05f);
  CHECK(!IsOnScreen("Rows/ClanRow"));
}
