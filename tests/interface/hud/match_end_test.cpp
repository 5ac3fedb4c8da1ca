/*
 * Plays whole matches to their end and reads the score board and the screens that follow as a
 * player would see them. Each test builds an HUDMatch, sets scores, names or results directly on
 * the robots and managers, feeds input with Strike, Click or Drag, and lets time pass with Run or
 * RunUntil before it looks. Panels are found by path, so the tests depend on object names such as
 * "Board/Left" and "XP/Added". The waits matter: the screens come one after another, and a check
 * made too early or too late meets a different one.
 */
#include <doctest/doctest.h>

#include "backend/account/account_manager.h"
#include "backend/account/rank_tables.h"
#include "base/store.h"
#include "base/text.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "picture/display.h"
#include "robot/player.h"
#include "room/players.h"
#include "support/test_hud.h"
#include "widgets/bar_gauge.h"
#include "widgets/label.h"

namespace {
// Keeps the order in which the labels lie below the list, so comparing the result also checks the
// sorting. Shown gives the text as displayed, which is why markup in a profile name doesn't turn
// up here.
std::vector<std::string> NamesIn(const std::string& column) {
  std::vector<std::string> names;
  for (Label* label : PanelAt(column + "/List").Object().AllBelow<Label>())
    if (label->Object().name == "Name") names.push_back(label->Shown());
  return names;
}
}  // namespace

TEST_CASE("the scores list each side by score, and follow the match while they are open") {
  HUDMatch match({.bots = 3});
  Player &robot = match.Deploy(), &mate = HUDMatch::Other(true), &enemy = HUDMatch::Other(false);
  robot.profileName = "Me";
  mate.profileName = "<size=300>Mate";
  // The markup has to be gone on the board, where plain "Mate" is expected.
  mate.score = 100;
  Strike(Key::Tab);
  CHECK(NamesIn("Board/Left") == std::vector<std::string>{"Mate", "Me"});
  CHECK(NamesIn("Board/Right").size() == 2);

  // 200 against the mate's 100 turns the order round while the board stays open; no second press
  // of Tab comes before the check.
  robot.score = 200;
  Players::Unregister(enemy);
  FeedFrame({});
  CHECK(NamesIn("Board/Left") == std::vector<std::string>{"Me", "Mate"});
  CHECK(NamesIn("Board/Right").size() == 1);
  Strike(Key::Tab);
  CHECK(!IsOnScreen("Board"));
}

TEST_CASE("without teams the scores go by kills, and on into the second column") {
  HUDMatch match({.gamemode = Gamemode::FFA, .bots = 11});
  Player& robot = *Player::LocalPlayer;
  // The kills differ from robot to robot and say nothing of the score. The 9000 points below would
  // put the local player first if the score decided, yet the name has to come last.
  for (Player* other : Players::All()) other->kills = other->playerID;
  robot.score = 9000;
  Strike(Key::Tab);
  // Eleven bots and the player make twelve rows: ten fill the left column and the rest go on into
  // the right one.
  CHECK(NamesIn("Board/Left").size() == 10);
  CHECK(NamesIn("Board/Right").back() == robot.profileName);
}

TEST_CASE("who leaves after the match keeps a place in its result") {
  HUDMatch match({.bots = 3});
  match.Deploy();
  match.End(HumanTeam);
  REQUIRE(match.RunUntil([] { return IsOnScreen("Board"); }, 15));
  match.Run(0.5f);
  REQUIRE(NamesIn("Board/Right").size() == 2);
  // In the running match a robot that is unregistered drops off the board; here the match is over,
  // so its row has to stay and the count remains 2.
  Players::Unregister(HUDMatch::Other(false));
  match.Run(0.1f);
  CHECK(NamesIn("Board/Right").size() == 2);
}

TEST_CASE("on a phone the results open where the own row is, and a finger scrolls on to the others") {
  HUDMatch match({.bots = 19}, DeviceKind::Phone);
  Display::Resize(1600, 720);
  Player& robot = match.Deploy();
  robot.profileName = "Me";
  // With 9000 points for everyone else the own row sinks to the bottom of its side, so it is seen
  // at first only if the list opens scrolled to it.
  for (Player* other : Players::All())
    if (!other->isMine) other->score = 9000;
  // Teams are 0 and 1, so this names the other side as winner.
  match.End(1 - robot.team);
  REQUIRE(match.RunUntil([] { return IsOnScreen("Board"); }, 15));
  match.Run(0.5f);

  // A row counts as seen when the middle of its name lies within the list's rectangle. The label
  // exists even when scrolled out, so finding it wouldn't be enough.
  const auto isOwnRowSeen = [] {
    const Rectangle list = PanelAt("Board/Left/List").OnScreen();
    for (Label* label : PanelAt("Board/Left/List").Object().AllBelow<Label>())
      if (label->Shown() == "Me") return list.Holds(label->OwnPanel().OnScreen().Middle());
    return false;
  };
  CHECK(isOwnRowSeen());
  // The finger travels 1.9 heights of the list, from 0.9 to -1, enough to push the own row out of
  // view.
  Drag(PixelOf("Board/Left/List", {0.5f, 0.9f}), PixelOf("Board/Left/List", {0.5f, -1}));
  match.Run(0.5f);
  CHECK(!isOwnRowSeen());
}

TEST_CASE("the title tells how it went for this player") {
  // Gone stands for a winner whose ID belongs to nobody in the match; Nobody is a tie.
  enum Winner { Own, Other, Nobody, Gone };
  const struct {
    Gamemode mode;
    Winner winner;
    std::string title;
  } rows[] = {{Gamemode::TeamDeathmatch, Own, "VICTORY"},
              {Gamemode::TeamDeathmatch, Other, "DEFEAT"},
              {Gamemode::TeamDeathmatch, Nobody, "TIE"},
              {Gamemode::FFA, Other, "Vrex won!"},
              {Gamemode::FFA, Nobody, "TIE"},
              {Gamemode::FFA, Gone, "You lost!"}};
  for (const auto& row : rows) {
    HUDMatch match({.gamemode = row.mode, .bots = 1});
    Player &robot = match.Deploy(), &other = HUDMatch::Other(false);
    other.profileName = "<b>Vrex";
    // For Nobody and Gone this also refers to the other robot, but the choice below doesn't read
    // it then.
    const Player& winner = row.winner == Own ? robot : other;
    Strike(Key::Tab);  // the scores make way for it
    // End takes a player ID in FFA and a team otherwise, with -1 for a tie. 77 is an ID that
    // neither of the two robots has, so no name can be shown and the title falls back to "You
    // lost!".
    match.End(row.winner == Nobody        ? -1
              : row.winner == Gone        ? 77
              : row.mode == Gamemode::FFA ? winner.playerID
                                          : winner.team);
    CHECK(TextAt("OverView/Centre") == row.title);
  }
}

TEST_CASE("the results of a quick win show what was paid for it") {
  HUDMatch match({.bots = 1});
  Player& robot = match.Deploy();
  robot.PublishScore(1500);
  match.Run(1);
  match.End(robot.team);
  // The stored value has to be there before the event is raised. 2100 less the 1500 scored leaves
  // 600, which the last check expects as the points for the win.
  SealedStore().Write("xp", 2100);
  AccountManager::recordApplied.Raise();
  match.Run(12);
  CHECK(TextAt("XP/Added") == "+2100 XP");
  CHECK(robot.pointsForMatch["win"].pointsTotal == 600);
}

TEST_CASE("after a match the experience is counted in, and then the player votes once") {
  HUDMatch match({.bots = 1});
  Player& robot = match.Deploy();
  robot.PublishScore(1500);
  Pilot::Current().ToggleAiming();
  match.Run(1);
  REQUIRE(robot.aiming);
  match.End(robot.team);
  // Lowering the credits from before the match by 45 makes the difference read as a gain of 45.
  MatchManager::Instance->result.creditsBefore -= 45;
  // Four seconds after the end the aim is dropped and the vitals are gone, but the results haven't
  // come yet; eight more bring them with the countdown at 3.
  match.Run(4);
  CHECK(!robot.aiming);
  CHECK(!IsOnScreen("Results"));
  CHECK(!IsOnScreen("Vitals"));
  match.Run(8);
  CHECK(ScreenState::Current().matchEndVisible);
  CHECK(TextAt("XP/Added") == "+3500 XP");
  CHECK(TextAt("XP/Credits") == "+45 CREDITS");
  CHECK(TextAt("Continue/Countdown") == "3");
  const int rank = RankTables::GetRankForXP(3500);
  CHECK(TextAt("XP/Rank") == "RANK " + RankTables::GetRankName(rank));
  // The distance is taken from the threshold of the next rank, less the 3500 now held.
  CHECK(TextAt("XP/Until") == Text(RankTables::XPForRank(rank + 1) - 3500, " XP UNTIL NEXT RANK"));

  // Outlasts the 3 seconds left on the countdown, so the vote is open. Tab must not bring the
  // board back over it.
  match.Run(3.5f);
  Strike(Key::Tab);
  CHECK(!IsOnScreen("Board"));
  // Only the first click counts: the second map keeps its vote and the first stays at 0.
  Click("Maps/Second");
  Click("Maps/First");
  CHECK(IsOnScreen("Second/Voted"));
  CHECK(TextAt("Second/Count") == "1 vote");
  CHECK(TextAt("First/Count") == "0 votes");

  // doctest runs the whole case anew for each subcase, so each begins with the vote just cast.
  SUBCASE("the next map begins with the choice of a side") {
    REQUIRE(match.RunUntil([] { return IsOnScreen("ChooseTeam"); }, 30));
    CHECK(MatchManager::Instance->ThisScene == "Rift");
    CHECK(!ScreenState::Current().matchEndVisible);
  }
  SUBCASE("a room that stays on its map asks for no vote") {
    // Three equal names leave nothing to choose, so one map remains and the countdown speaks of
    // the start instead.
    MatchManager::Instance->mapsToVoteFor = {"Rift", "Rift", "Rift"};
    match.Run(1.1f);
    CHECK(IsOnScreen("Maps/First"));
    CHECK(!IsOnScreen("Maps/Second"));
    CHECK(TextAt("Vote/Countdown").starts_with("The match starts in"));
  }
  SUBCASE("a match that starts anew takes the screens away") {
    MatchManager::Instance->matchFinished = false;
    match.Run(0.1f);
    CHECK(!ScreenState::Current().CoversMatch());
  }
}

TEST_CASE("a newcomer sees the result, also from the pause, goes on to the menu, and is asked for no map") {
  HUDMatch match({.bots = 1});
  Session::Current().inFirstOfflineGames = true;
  const int own = match.Deploy().team;
  // The pause is open when the match ends, and the results must still get through to the player.
  Strike(Key::Escape);
  match.Run(0.2f);
  REQUIRE(IsOnScreen("Pause"));
  match.End(own);
  REQUIRE(match.RunUntil([] { return IsOnScreen("Continue"); }, 12));
  Click("Continue");
  CHECK(!IsOnScreen("Vote"));
  CHECK(!Session::Current().inFirstOfflineGames);
}

TEST_CASE("at the highest rank the bar is full, and no next is promised") {
  HUDMatch match({.bots = 1});
  match.End(match.Deploy().team);
  // Far above what the highest rank needs. The cast comes before the shift because 50 places don't
  // fit a 32-bit int.
  MatchManager::Instance->result.xpBeforeIncrease = std::int64_t(1) << 50;
  match.Run(10);
  CHECK(TextAt("XP/NextRank") == "RANK MAX");
  CHECK(WidgetAt<BarGauge>("XP/Now").share == 1);
  CHECK(TextAt("XP/Until") == "");
}
