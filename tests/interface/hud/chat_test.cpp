/*
 * Checks the chat in the HUD: typing a line, choosing its readers, sending it, and showing what
 * others say. Tests strike keys or click as a player would, let the match run briefly so that the
 * HUD catches up, and then read the rows of the chat. Others' lines go straight into their robot's
 * PlayerChat. Much of it concerns keys that mean several things, such as Tab, Return and Escape,
 * whose effect depends on whether a line is open and which screen is up.
 */
#include "hud/chat/chat.h"

#include <doctest/doctest.h>

#include "backend/account/account_manager.h"
#include "base/text.h"
#include "chat/player_chat.h"
#include "core/notices.h"
#include "core/screen_state.h"
#include "hud/hud.h"
#include "input/keybind_mapper.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "robot/player.h"
#include "support/test_garage.h"
#include "support/test_hud.h"
#include "widgets/label.h"

namespace {
// Leaves out the notices of who has joined, so that tests can compare whole lists of what was
// said.
std::vector<std::string> Rows() {
  std::vector<std::string> rows;
  for (Label* label : PanelAt("Chat/Lines/Rows").Object().AllBelow<Label>())
    if (label->text.find("has joined") == std::string::npos)
      rows.push_back(Replaced(label->Shown(), "\u2060", ""));  // what keeps a "<" from opening a tag
  return rows;
}

// Calls the receiving end directly, as if the message had come over the network.
void Hear(Player& robot, const std::string& line, bool teamChat = false) {
  robot.Object().Find<PlayerChat>()->RpcSentChatMessage(line, true, teamChat);
}
}  // namespace

TEST_CASE("T opens a line, Tab chooses who reads it, Return sends it, and its keys drive nothing") {
  HUDMatch match({.bots = 3});
  Player& me = match.Deploy();
  // Markup in a name is dropped when shown, while the <b> typed into the line stays readable as it
  // was written.
  me.profileName = "<b>Ada";
  std::string sent;
  PlayerChat::chatted.Subscribe(me, [&](const ChatMessage& message) {
    sent += Text(message.text, message.teamChat ? " to my side" : " to all", "|");
  });
  CHECK_FALSE(IsOnScreen("Chat/Typing"));
  for (const bool toTeam : {false, true}) {
    Strike(Key::T);
    match.Run(0.1f);
    REQUIRE(IsOnScreen("Chat/Typing/Field"));
    // Tab moves from all to the own side. It would otherwise open the scores, which is checked at
    // the end of the round.
    if (toTeam) Strike(Key::Tab);
    TypeText("push <b>B");
    // W is still held while the stick is read, so a key that leaked through to the robot would
    // show.
    FeedFrame({{InputEvent::KeyDown, Key::W}});
    match.Run(0.2f);
    CHECK(Pilot::Current().Stick().axis == Vector2{});
    FeedFrame({{InputEvent::KeyUp, Key::W}});
    Strike(Key::Return);
    match.Run(0.1f);
    CHECK_FALSE(IsOnScreen("Chat/Typing"));
    CHECK_FALSE(HUD::Instance->ShowsScores());
  }
  CHECK(sent == "push <b>B to all|push <b>B to my side|");
  CHECK(Rows() == std::vector<std::string>{"Ada: push <b>B", "Ada (TEAM): push <b>B"});
}

TEST_CASE("the chat shows what is said for a while, also over the results and the vote") {
  HUDMatch match({.bots = 3});
  Player& me = match.Deploy();
  Player& enemy = HUDMatch::Other(false);
  Hear(enemy, "good < fight");
  match.Run(10);
  Notices::chatLine.Raise("Cannot switch teams: Teams unbalanced");
  match.Run(10);
  CHECK(Rows().front() == enemy.profileName + ": good < fight");
  CHECK(Rows().back() == "Cannot switch teams: Teams unbalanced");
  // The newest line is now 18 seconds old and the list is gone; at 10 seconds it still had its
  // row.
  match.Run(8);
  CHECK_FALSE(IsOnScreen("Chat/Lines"));

  match.End(me.team);
  match.Run(MatchEnd::SecondsToOverlay + 1);
  const Rectangle results = Panel::Of(Chat::Instance->Object()).OnScreen();
  // An empty overlap means that the chat covers nothing of the rank.
  CHECK(results.Within(PanelAt("Results/Rank").OnScreen()).IsEmpty());
  Strike(Key::T);
  match.Run(0.1f);
  TypeText("gg");
  Strike(Key::Return);
  match.Run(0.1f);
  CHECK(Rows().back().ends_with(": gg"));
  // Return has closed the line; a click on its field opens it again.
  Click("Chat/Typing/Field");
  match.Run(0.1f);
  CHECK(Chat::Instance->Chatting());
}

TEST_CASE("who chooses a side or where to drop, or looks at the scores, reads what the others say") {
  HUDMatch match({.bots = 1});
  const auto isRead = [&](const std::string& line) {
    Hear(HUDMatch::Other(false), line);
    match.Run(0.5f);
    return IsOnScreen("Chat/Lines") && Rows().back().ends_with(line);
  };
  // Goes through the three screens in turn, each of which covers the match and must leave room for
  // the chat.
  HUD::Instance->choosesTeam = true;
  match.Run(0.5f);
  REQUIRE(IsOnScreen("ChooseTeam"));
  CHECK(isRead("join us"));
  match.StayOnSide();
  match.Run(0.5f);
  REQUIRE(IsOnScreen("Spawn"));
  CHECK(isRead("go to B"));
  HUD::Instance->ToggleScoreboardVisiblity();
  match.Run(0.5f);
  REQUIRE(IsOnScreen("Scores"));
  CHECK(isRead("who leads?"));
}

TEST_CASE("who is muted on the scoreboard is no longer read") {
  HUDMatch match({.bots = 1});
  match.Deploy();
  Player& enemy = HUDMatch::Other(false);
  Hear(enemy, "one");
  Strike(Key::Tab);
  match.Run(0.1f);
  ClickAt(PixelOf("Board/Right/List", {0.5f, 0.95f}));
  match.Run(0.1f);
  // The button toggles: the first click mutes, so "two" is lost for good, and the second lifts
  // that, so "three" appears.
  for (const char* line : {"two", "three"}) {
    Click("Chosen/Mute");
    Hear(enemy, line);
  }
  Strike(Key::Tab);
  match.Run(0.1f);
  CHECK(Rows() == std::vector<std::string>{enemy.profileName + ": one", enemy.profileName + ": three"});
}

TEST_CASE("one also talks from the pause and the garage, where Escape only leaves the line") {
  HUDMatch match;
  LoadGarage(match);
  match.Deploy();
  // The test runs once for each subcase, so either the pause or the garage is open, not both.
  SUBCASE("pause") {
    Strike(Key::P);
  }
  SUBCASE("garage") {
    CustomizeScreen::SetVisible(true);
  }
  match.Run(0.5f);
  Strike(Key::T);
  match.Run(0.1f);
  TypeText("wait");
  Strike(Key::Return);
  match.Run(0.3f);
  REQUIRE(IsOnScreen("Chat/Lines"));
  CHECK(Rows().back().ends_with(": wait"));
  Strike(Key::T);
  match.Run(0.1f);
  CHECK(IsOnScreen("Chat/Typing/Field"));
  Strike(Key::Escape);
  match.Run(0.1f);
  CHECK_FALSE(Chat::Instance->Chatting());
  // Exactly one of the two is still open: Escape has closed the line and left the screen behind
  // it.
  CHECK(ScreenState::Current().paused != ScreenState::Current().garageVisible);
}

TEST_CASE("who chats with Enter deploys with it, too, and opens no line by that") {
  HUDMatch match;
  LoadGarage(match);
  KeybindMapper::BindKeybind(Controls::Chat, Key::Return);
  match.StayOnSide();
  // True if Return closed the covering screen without also opening a line, although it is bound to
  // both.
  const auto deploys = [&] {
    match.Run(3);
    Strike(Key::Return);
    match.Run(3);
    return !ScreenState::Current().CoversMatch() && !Chat::Instance->Chatting();
  };
  CHECK(deploys());
  CustomizeScreen::SetVisible(true);
  CHECK(deploys());
  // Nothing covers the match any more, so the same key now opens the chat.
  Strike(Key::Return);
  match.Run(0.1f);
  CHECK(Chat::Instance->Chatting());
}

TEST_CASE("who dies behind the pause or the scores has the chat stay where those have room for it") {
  for (const Key key : {Key::P, Key::Tab}) {
    HUDMatch match({.bots = 1});
    Player& robot = match.Deploy();
    Hear(HUDMatch::Other(false), "behind you");
    match.Run(2);
    Strike(key);
    match.Run(0.3f);
    const Vector2 place = PixelOf("Chat/Lines");
    match.Kill(robot, HUDMatch::Other(false));
    // Looks once shortly after the death and once after the respawn delay has passed. Each round
    // says something new, so that the chat doesn't fade before its place is measured.
    for (const float seconds : {1.f, robot.respawnDelayTime + 1}) {
      Hear(HUDMatch::Other(false), "got you");
      match.Run(seconds);
      CHECK(Length(PixelOf("Chat/Lines") - place) < 1);
    }
  }
}

TEST_CASE("on a phone a button opens the line, and the tabs don't close it") {
  HUDMatch match({.gamemode = Gamemode::TeamDeathmatch}, DeviceKind::Phone);
  match.Deploy();
  Click("Corner/Chat");
  match.Run(0.3f);
  // Clicking a tab takes the pointer off the field, which must not count as leaving the line.
  Click("Chat/Tabs/Team");
  match.Run(0.1f);
  TypeText("to my side");
  Click("Typing/Send");
  match.Run(0.1f);
  CHECK(Rows().back().ends_with("(TEAM): to my side"));
  CHECK_FALSE(Chat::Instance->Chatting());
  Click("Corner/Chat");
  match.Run(0.3f);
  Click("Chat/Tabs/All");
  match.Run(0.1f);
  TypeText("to everybody");
  Click("Typing/Send");
  match.Run(0.1f);
  // The check after this one would also accept a line to the team, as that ends in the same words.
  CHECK_FALSE(Rows().back().ends_with("(TEAM): to everybody"));
  CHECK(Rows().back().ends_with(": to everybody"));
  Click("Corner/Pause");
  match.Run(0.3f);
  Click("Pause/Frame/Chat");
  match.Run(0.1f);
  CHECK(Chat::Instance->Chatting());
  Device::kind = DeviceKind::Desktop;
}

TEST_CASE("children don't write, and Escape leaves the line for the pause") {
  HUDMatch match;
  match.Deploy();
  Strike(Key::T);
  match.Run(0.1f);
  // With a line open, P is a letter and must not pause the match.
  Strike(Key::P);
  CHECK_FALSE(ScreenState::Current().paused);
  // In the match itself one Escape does both: it closes the line and opens the pause.
  Strike(Key::Escape);
  match.Run(0.1f);
  CHECK(ScreenState::Current().paused);
  CHECK_FALSE(Chat::Instance->Chatting());
  Strike(Key::Escape);
  match.Run(0.1f);
  REQUIRE_FALSE(ScreenState::Current().paused);

  AccountManager::SetPlayerAge(12);
  Strike(Key::T);
  match.Run(0.1f);
  CHECK_FALSE(IsOnScreen("Chat/Typing"));
}

TEST_CASE("on a phone, children see no buttons for the chat that they may not write in") {
  // A plain TestGame, because the age has to be known before the HUD is built.
  TestGame match;
  AccountManager::SetPlayerAge(12);  // known before the match, as in the game
  Device::kind = DeviceKind::Phone;
  HUD::PlaceEvenUnseen();
  StartMatch(match, {});
  SpawnIn(match);
  match.Run(0.6f);
  // Shows that the corner buttons are there at all, so that the missing chat button means
  // something.
  CHECK(IsOnScreen("Corner/Scores"));
  CHECK_FALSE(IsOnScreen("Corner/Chat"));
  Click("Corner/Pause");
  match.Run(0.3f);
  CHECK(IsOnScreen("Pause/Frame/Arrange"));
  CHECK_FALSE(IsOnScreen("Pause/Frame/Chat"));
  Device::kind = DeviceKind::Desktop;
}
