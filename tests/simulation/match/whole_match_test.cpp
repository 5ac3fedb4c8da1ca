/*
 * Plays matches of several modes from start to end and checks who wins, what is paid and reported,
 * and what comes next. Most tests bring the local player onto the human side, then set scores,
 * time or positions directly and run frames until the rules react. A listener made early on
 * gathers results, leads and texts, which are compared with what the room holds. Long matches run
 * with coarse frames of a tenth of a second.
 */
#include "backend/account/account_state.h"
#include "backend/account/outbox.h"
#include "base/clock.h"
#include "base/store.h"
#include "bots/offline_player.h"
#include "core/session.h"
#include "input/pilot.h"
#include "network/rooms/room_client.h"
#include "network/web/web.h"
#include "objects/game.h"
#include "refereed.h"
#include "room/players.h"
#include "support/bot_match.h"
#include "support/logged_warnings.h"
#include "support/test_menu.h"
#include "wrecks/wreck.h"

using doctest::Approx;
constexpr float FastFrame = 0.1f;

TEST_CASE("a deathmatch runs from the countdown through overtime and the vote into the next match") {
  TestGame game;
  BareMenu menu(game);
  MatchNews heard;
  StartMatch(game, {.map = "Rift", .bots = 1});
  // The enemy is looked up second for a reason: bringing in the player may turn the sides round.
  Player &own = SpawnAsHuman(game, Countdown::Kept), &enemy = *Team(AlienTeam)[0];
  game.frameTime = FastFrame;
  CHECK(MatchManager::FreezeMovement());
  CHECK(!MatchManager::MatchInProgress());
  // Who comes to a map before the master still sees how the last match ended.
  for (const float points : {9.f, 0.f}) {
    // An old score appears and is then cleared. Neither may count as a change of lead, which the
    // list of leaders below would show.
    RoomState::Set(&RoomState::TeamOneKills, points);
    game.Run(FastFrame);
  }
  REQUIRE(game.RunUntil(MatchManager::MatchInProgress, 10));
  game.Run(20);
  CHECK(heard.roundsStarted == 1);
  // Ten minutes less the 20 seconds just played, to within about 0.6 seconds. The room's copy may
  // be further off.
  CHECK(Match().timeRemaining == Approx(580).epsilon(0.001));
  CHECK(std::fabs(RoomState::Current().TimeRemaining - 580) < 1.3f);

  const int goal = RoomState::Current().PointsToWin;
  Match().AddPoints(AlienTeam, goal - 1.f);
  game.Run(0.2f);
  // The kill that follows brings this side to one point short as well, and two sides that close
  // call for overtime.
  Match().AddPoints(HumanTeam, goal - 2.f);
  Kill(own, enemy);
  game.Run(0.2f);
  const int extended = RoomState::Current().PointsToWin;
  CHECK(extended > goal);
  CHECK(heard.Said("Tiebreaker"));
  // Stops one short of the new goal. If 50 had become 62, twelve kills would lead from 49 to 61.
  for (int i = goal; i < extended; i++) Kill(own, enemy);
  CHECK(!heard.AwaitEnd(game, 1));
  // The old goal has been passed without an end, and the lead has changed hands once.
  CHECK(heard.leaders == std::vector{AlienTeam, HumanTeam});
  Kill(own, enemy);
  REQUIRE(heard.AwaitEnd(game, 1));
  CHECK(heard.results[0].won);
  CHECK(MatchManager::ShootingDisabled());
  // A kill after the end no longer scores.
  Kill(enemy, own);
  CHECK(RoomState::Current().TeamOneKills == goal - 1);

  // Set so that the check on the next map can show it is cleared along with kills and score.
  own.mostSpinsPaid = 2;
  const std::vector<std::string> offered = Match().mapsToVoteFor;
  REQUIRE(offered.size() == 3);
  // Place 7 doesn't exist and is ignored; of the other two votes the first one stands.
  for (const int vote : {7, 2, 1}) Match().VoteForMap(vote);
  CHECK(MatchManager::OwnVote() == 2);
  game.Run(22);
  CHECK(!Match().goingToLoadNextMap);
  // Between two maps there may be no manager, so it is looked for before it is asked.
  REQUIRE(game.RunUntil([] { return MatchManager::Instance && MatchManager::FreezeMovement(); }, 6));
  game.Run(3);
  CHECK(BareMenu::IsOnMap(offered[2]));
  // Overtime raised the goal for one match only.
  CHECK(RoomState::Current().PointsToWin == goal);
  CHECK(RoomState::Current().TeamZeroKills == 0);
  CHECK(own.kills + own.score + own.mostSpinsPaid == 0);
  SpawnAsHuman(game, Countdown::Kept);
  CHECK(game.RunUntil(MatchManager::MatchInProgress, 10));
  // The next match has begun without a second result for the first.
  CHECK(heard.results.size() == 1);
  // The pieces of the first map's wrecks went with it.
  const SceneObject* wreck = BuildWreck(*Team(AlienTeam)[0], {});
  CHECK((wreck && wreck->IsActiveInScene()));
}

TEST_CASE("the end pays the winner, and the backend hears of it once") {
  struct Row {
    float own, other;
    std::string won, score;
    bool isTie;
  };
  for (const Row& row :
       {Row{3, 2, "True", "2500", false}, {2, 3, "False", "500", false}, {2, 2, "False", "500", true}}) {
    OfflineMatch match({.bots = 1});
    std::vector<WebRequest> reports;
    AccountState::Current().loggedInUsername = "Ada";
    // Keeps the reports of a finished match and answers every request with a failure, so nothing
    // leaves the test. It refers to local variables and must be taken away before they go.
    Web::standIn = [&](const WebRequest& request) {
      if (request.address.ends_with("match_finished.php")) reports.push_back(request);
      return WebAnswer{.error = "down"};
    };
    MatchNews heard;
    // 500 points earned in play. A win adds 2000, while a loss or a tie leaves them at 500.
    SpawnAsHuman(match).PublishScore(500);
    Match().myXPFactorThisRound = 2;
    Match().AddPoints(HumanTeam, row.own);
    Match().AddPoints(AlienTeam, row.other);
    RoomState::Set(&RoomState::TimeRemaining, 4);
    REQUIRE(heard.AwaitEnd(match, 5));
    // The end comes a second time, and then the player leaves; neither may lead to another report.
    Match().CallAll<&MatchManager::RpcMatchFinished>(HumanTeam, Match().mapsToVoteFor);
    NetworkManager::LeaveRoomSafe();
    match.Run(0.1f);
    Web::standIn = nullptr;
    CHECK(heard.results[0].IsTie() == row.isTie);
    // The factor of 2 applies to the bonus as well: a win gives 5000.
    CHECK(heard.results[0].xpEarned == 2 * std::stoi(row.score));
    REQUIRE(reports.size() == 1);
    CHECK(reports[0].Field("won") == row.won);
    CHECK((reports[0].Field("tied") == "True") == row.isTie);
    CHECK(reports[0].Field("score") == row.score);
    CHECK(std::stof(reports[0].Field("timeinmatch")) > 4);
  }
}

TEST_CASE("who closes the game in a match has earned what they would have by leaving") {
  // Leaving first and closing at once must each book the match exactly once, with the same score
  // and marked as left.
  for (const bool isLeft : {true, false}) {
    OfflineMatch match({.bots = 1});
    SpawnAsHuman(match).PublishScore(500);
    if (isLeft) NetworkManager::LeaveRoomSafe();
    Game::Close();
    const std::vector<WebRequest> booked = Outbox::OfPlayer();
    REQUIRE(booked.size() == 1);
    CHECK(booked[0].Field("score") == "500");
    CHECK(booked[0].Field("left") == "true");
  }
}

TEST_CASE("who came too late for a life, and has only watched, doesn't lose the match") {
  // No life at all, a life before the last change of map, or a life in this match. Only the last
  // makes leaving a loss; the others are booked as a tie.
  enum Life { None, OnLastMap, Here };
  for (const Life life : {None, OnLastMap, Here}) {
    OfflineMatch match({.gamemode = Gamemode::Elimination, .bots = 1});
    if (life != None) SpawnAsHuman(match);
    // Raised after the life, this stands for coming to another map, so that the life belongs to
    // the one before.
    if (life == OnLastMap) NetworkManager::enteredMatch.Raise();
    // Who has not come in may have no side yet, and the match must be one they could have lost.
    Player::LocalPlayer->team = HumanTeam;
    RoomState::Set(&RoomState::MatchInProgress, true);
    NetworkManager::LeaveRoomSafe();
    const std::vector<WebRequest> booked = Outbox::OfPlayer();
    REQUIRE(booked.size() == 1);
    CHECK((booked[0].Field("tied") == "True") == (life != Here));
  }
}

TEST_CASE("a match that a brain plays in the person's place earns nothing") {
  OfflineMatch match({.bots = 1});
  SpawnAsHuman(match).PublishScore(500);
  // The brain takes over only after the score was made, and still nothing is booked.
  Player::LocalPlayer->Object().Add<OfflinePlayer>();
  NetworkManager::LeaveRoomSafe();
  CHECK(Outbox::OfPlayer().empty());
}

TEST_CASE("a free-for-all lasts its eight minutes and goes to the most kills") {
  OfflineMatch match({.gamemode = Gamemode::FFA, .bots = 2});
  MatchNews heard;
  // The player has number 1 and the bots 2 and 3, so the winner is a bot.
  Player &own = SpawnAsHuman(match), &best = *Players::Find(3);
  match.frameTime = FastFrame;
  Kill(own, *Players::Find(2));
  // Two kills against one decide it once time is up.
  for (int i = 0; i < 2; i++) Kill(best, own);
  REQUIRE(heard.AwaitEnd(match, 500));
  // 480 seconds, give or take about one.
  CHECK(MatchManager::TimeSinceMatchStart() == Approx(480).epsilon(0.002));
  CHECK(heard.results[0].winnerPlayer.Get() == &best);
  CHECK(!heard.results[0].won);
  // A lead between teams means nothing here and must not be announced.
  CHECK(heard.leaders.empty());
}

TEST_CASE("elimination waits for players, and goes to the side that wins five rounds") {
  OfflineMatch match({.gamemode = Gamemode::Elimination, .bots = 3});
  MatchNews heard;
  // Side 0 wins five of these six rounds and side 1 the second.
  for (const int loser : {1, 0, 1, 1, 1, 1}) {
    REQUIRE(match.RunUntil(MatchManager::Warmup, 6));
    CHECK(std::ranges::none_of(Players::All(), &Player::IsAlive));
    SpawnAsHuman(match, Countdown::Kept);
    // Past the first seconds, in which a round can't be decided because robots are still coming
    // in.
    REQUIRE(match.RunUntil([] { return MatchManager::TimeSinceMatchStart() > 4; }, 7));
    CHECK(std::ranges::all_of(Players::All(), &Player::IsAlive));
    // The list is a copy, so it stays whole while its robots fall one after another.
    for (Player* robot : Team(loser)) Kill(*Team(1 - loser)[0], *robot);
    match.Run(0.5f);
  }
  REQUIRE(heard.results.size() == 1);
  CHECK(heard.results[0].won);
  // Five entries for six rounds: the last one ends the match and is not announced as a round.
  CHECK(heard.roundWinners == std::vector{0, 1, 0, 0, 0});
  CHECK((heard.Said("ROUND WON") && heard.Said("ROUND LOST")));
  CHECK(RoomState::Current().TeamZeroKills == 5);
  CHECK(RoomState::Current().TeamOneKills == 1);

  // With no next map, the same one begins anew rather than at round seven.
  Match().mapsToVoteFor.clear();
  // Long waits are run with coarse frames; the rounds above needed finer ones.
  match.frameTime = FastFrame;
  REQUIRE(match.RunUntil(MatchManager::Warmup, 31));
  match.Run(0.2f);
  CHECK(!Match().matchFinished);
  CHECK(RoomState::Current().TeamZeroKills == 0);
  CHECK(Player::LocalPlayer->kills == 0);
}

TEST_CASE("a conquest with every point held ends in a little over three minutes") {
  OfflineMatch match({.gamemode = Gamemode::Conquest, .bots = 1});
  MatchNews heard;
  SpawnAsHuman(match);
  match.frameTime = FastFrame;
  for (int id = 0; id < 5; id++) {
    // One robot goes from point to point, and what it has taken must stay its side's when it moves
    // on.
    PutInPoint(*Team(AlienTeam)[0], id);
    REQUIRE(match.RunUntil([&] { return Match().PointsHeldBy(AlienTeam) > id; }, 7));
  }
  REQUIRE(heard.AwaitEnd(match, 330));
  // Counted from the start of the match, so the time for taking the points is included; about six
  // seconds either way are allowed.
  CHECK(MatchManager::TimeSinceMatchStart() == Approx(196).epsilon(0.03));
  CHECK(heard.results[0].winner == AlienTeam);
  // A side that holds nothing gets no points.
  CHECK(RoomState::Current().TeamZeroKills == 0);
}

TEST_CASE("in attack and defend a side scores what its players earn, and a taken point stays taken") {
  OfflineMatch match({.gamemode = Gamemode::AttackDefend, .bots = 1});
  MatchNews heard;
  Player& own = SpawnAsHuman(match);
  PutInPoint(own, 0);
  match.Run(7);
  // The player steps out of the point, so that the enemy has it to itself for 12 seconds and still
  // can't take it.
  PutInPoint(own, 0, 30);
  PutInPoint(*Team(AlienTeam)[0], 0);
  match.Run(12);
  CHECK(Match().conquestPoints[0]->OwnerTeam == HumanTeam);
  CHECK(own.score > 200);
  // The player is alone on its side, so the side's score must equal its own.
  CHECK(RoomState::Current().TeamZeroKills == own.score);
  // Enough to reach the goal at once, through a player's score and not through the team's.
  own.PublishScore(20000);
  REQUIRE(heard.AwaitEnd(match, 1));
  CHECK(RoomState::Current().TeamZeroKills == 20000);  // without the bonus
}

TEST_CASE("a battle royale goes to the last robot, also on a map without a border") {
  const LoggedWarnings warnings;
  OfflineMatch match({.gamemode = Gamemode::BattleRoyale, .bots = 2});
  MatchNews heard;
  Player& own = SpawnAsHuman(match, Countdown::Kept);
  REQUIRE(match.RunUntil(MatchManager::MatchInProgress, 3));
  // Two robots are left, so the match must go on. All three have to be in before this, or the
  // first death could end it.
  Kill(*Players::Find(2), *Players::Find(3));
  CHECK(!heard.AwaitEnd(match, 5));
  Kill(own, *Players::Find(2));
  REQUIRE(heard.AwaitEnd(match, 1));
  CHECK(heard.results[0].won);
  CHECK(!MatchManager::MayComeIn());  // the fallen stay out during the vote
  CHECK(warnings.Name("no border"));
}

TEST_CASE("a newcomer's first match is counted, and leads to the menu instead of a vote") {
  TestGame game;
  BareMenu menu(game);
  MatchNews heard;
  Session::Current().inFirstOfflineGames = true;
  StartMatch(game, {.map = "Rift"});
  // Five minutes, where an ordinary deathmatch has ten.
  CHECK(Match().timeRemaining == 300);
  SpawnAsHuman(game);
  RoomState::Set(&RoomState::TimeRemaining, 0.5f);
  REQUIRE(heard.AwaitEnd(game, 1));
  // Counted at the end of the match, before the menu is reached.
  CHECK(SealedStore().Read("FirstOfflineGamesPlayed", 0) == 1);
  CHECK(game.RunUntil(BareMenu::IsShown, 16));
  // One match is enough to end the newcomer's time.
  CHECK(!Session::Current().inFirstOfflineGames);
}

TEST_CASE("a win pays whoever had a part in it, and nobody who left it to the bots") {
  for (const int points : {0, 10}) {
    OfflineMatch match({.bots = 1});
    MatchNews heard;
    SpawnAsHuman(match).PublishScore(points);
    REQUIRE(match.RunUntil(MatchManager::MatchInProgress, 15));
    // Far beyond the goal in one step, so the win owes nothing to the player's own score.
    Match().AddPoints(Player::LocalPlayer->team, 1e5f);
    REQUIRE(heard.AwaitEnd(match, 5));
    CHECK(heard.results[0].won);
    // With 0 points a win pays nothing at all; with 10 it pays them and the whole bonus.
    CHECK(heard.results[0].xpEarned == (points ? points + MatchResult::WinBonus : 0));
  }
}

TEST_CASE("a win leaves the table's order as it was, also among bots") {
  OfflineMatch match({.bots = 3});
  MatchNews heard;
  Player& own = SpawnAsHuman(match);
  own.PublishScore(500);
  std::vector<Player*> mates = Team(HumanTeam);
  // Without the player in it, the first of the list is a bot.
  std::erase(mates, &own);
  REQUIRE(!mates.empty());
  mates[0]->SetScore(900);
  Match().AddPoints(HumanTeam, 1e5f);
  REQUIRE(heard.AwaitEnd(match, 5));
  CHECK(own.score == 500 + MatchResult::WinBonus);
  // 900 and 500 become 2900 and 2500: if only the player were paid, it would pass the bot.
  CHECK(mates[0]->score == 900 + MatchResult::WinBonus);
}

TEST_CASE("a side that leads by three loses the weakest of its dead") {
  OfflineMatch match({.bots = 6});
  SpawnAsHuman(match);
  // Seven robots make four against three. These lists are taken before anyone is moved, so they
  // still name the same robots afterwards.
  Player& alien = *Team(AlienTeam)[0];
  const std::vector<Player*> humans = Team(HumanTeam);
  REQUIRE(humans.size() == 4);
  // Makes this one the better of the two that will be dead, so the other is the one to go.
  humans[1]->PublishScore(50);
  Kill(alien, *humans[2]);
  // At four against three even two dead robots move nobody.
  Kill(*humans[1], *humans[1]);
  CHECK(Team(HumanTeam).size() == 4);
  CHECK(RoomState::Current().TeamZeroKills == 0);  // a suicide

  // Now it is five against two, but the move waits for the next death.
  Team(AlienTeam)[1]->PublishTeam(HumanTeam);
  Kill(alien, *humans[1]);
  CHECK(humans[2]->team == AlienTeam);
  // One has gone over, which leaves four against three again.
  CHECK(Team(HumanTeam).size() == 4);
  // Both kills by the enemy count, and the suicide gave it nothing.
  CHECK(RoomState::Current().TeamOneKills == 2);
}

TEST_CASE("a bot takes the place of a player who chooses the other side") {
  BotMatch match({.gamemode = Gamemode::Conquest, .bots = 3}, {.hasStandIn = false});
  match.Run(2);
  REQUIRE(Pilot::Current().TrySwitchTeams());
  match.Run(7);
  // Two on each side before and after: the player has left, and a bot has come over in exchange.
  CHECK(Team(HumanTeam).size() == 2);
  for (const Player* bot : Players::All()) {
    if (bot->isMine) continue;
    CHECK(bot->IsAlive());
    // Humans come in at negative z and the others at positive, so a bot that changed sides must
    // also stand at its new end.
    CHECK((bot->Object().Position().z < 0) == (bot->team == HumanTeam));
  }
}

TEST_CASE("with no enemy to face, a robot comes in facing the field") {
  OfflineMatch match({.map = "Blackstair", .gamemode = Gamemode::Conquest});
  // The side is chosen only after the room has given one, or that would overwrite it.
  REQUIRE(match.RunUntil([] { return Team(NoTeam).empty(); }, 1));
  Player::LocalPlayer->PublishTeam(AlienTeam);
  // This side comes in at positive z, so the field lies towards negative z. The limit of 0.9
  // allows a turn of about 25 degrees.
  CHECK((SpawnIn(match).Object().WorldRotation() * Forward).z < -0.9f);
}
