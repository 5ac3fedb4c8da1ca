/*
 * Checks how robots standing in a point change its owner, and what a capture brings. The rule is
 * first tried alone, one step of Advanced for each row of a table. Offline matches then place
 * robots in points, let time run, and compare stage, owner, score, perks and places to come in.
 * The last cases cover a map without points and the wording of perks.
 */
#include "match/points/conquest.h"

#include "catalogue/body.h"
#include "match/points/capturing.h"
#include "refereed.h"
#include "support/logged_warnings.h"
#include "support/test_menu.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

using doctest::Approx;

TEST_CASE("a point moves with those who stand in it") {
  GameGeneralSettings tuning;
  // Speed per second by how many more robots one side has in the point: one more gives 0.1, two
  // more give 0.2.
  tuning.conquestCaptureSpeedVsPlayersCurve = Curve({{1, 0.1f}, {2, 0.2f}});
  struct Row {
    std::string what;
    // The value runs from 0, wholly team zero's, to 1, wholly team one's. An owner of -1 means
    // nobody.
    CaptureState before;
    int teamZero, teamOne;
    CaptureState after;
  };
  // Each step lasts one second. Three against one is a lead of two, so 0.5 goes to 0.7. One robot
  // of team zero moves 0.65 to 0.55 and team one still owns the point; the next step to 0.45
  // crosses the middle and leaves it without an owner. Owners mend at one and a half times the
  // speed, from 0.3 to 0.15. With nobody there, a held point drifts back to its owner by 0.05, and
  // one without an owner settles at 0.5.
  for (const Row& row : std::vector<Row>{
           {"as many of both", {0.7f, 1}, 2, 2, {0.7f, 1}},
           {"three against one", {0.5f, -1}, 1, 3, {0.7f, -1}},
           {"the end is reached", {0.05f, -1}, 1, 0, {0, 0}},
           {"held up to the middle", {0.65f, 1}, 1, 0, {0.55f, 1}},
           {"and no further", {0.55f, 1}, 1, 0, {0.45f, -1}},
           {"its owners mend it faster", {0.3f, 0}, 1, 0, {0.15f, 0}},
           {"left held", {0.7f, 1}, 0, 0, {0.75f, 1}},
           {"left half taken", {0.53f, -1}, 0, 0, {0.5f, -1}},
       }) {
    INFO(row.what);
    const CaptureState after = Advanced(row.before, row.teamZero, row.teamOne, 1, tuning);
    CHECK(after.ownerTeamValue == Approx(row.after.ownerTeamValue));
    CHECK(after.OwnerTeam == row.after.OwnerTeam);
  }
}

TEST_CASE("taking a point pays as it goes and once at the end, and gives a perk and a place to come in") {
  OfflineMatch match({.gamemode = Gamemode::Conquest, .bots = 1});
  Player &own = SpawnAsHuman(match), &enemy = *Team(AlienTeam)[0];
  const ConquestPoint& point = *Match().conquestPoints[1];
  int ticks = 0, captures = 0;
  const Trackable feed;
  Capturing::tickEarned.Subscribe(feed, [&](int, int) { ticks++; });
  Capturing::captureEarned.Subscribe(feed, [&](int) { captures++; });

  PutInPoint(own, 1);
  PutInPoint(enemy, 1, 8);
  match.Run(2);
  CHECK(Capturing::Instance->stage == CaptureStage::Contested);
  CHECK(own.score == 0);
  CHECK(!Match().SpawnsAtConquestPoint(1, HumanTeam));

  // Not done with Kill, so that the score below comes from the capture alone.
  enemy.health = 0;
  match.Run(5.2f);
  CHECK(point.OwnerTeam == NoTeam);
  match.Run(3);
  CHECK(point.OwnerTeam == HumanTeam);
  CHECK(Capturing::Instance->stage == CaptureStage::Captured);
  CHECK(ticks == 8);
  CHECK(captures == 1);
  // Eight ticks at 10 each and 150 for the capture make 230. The two contested seconds before paid
  // nothing.
  CHECK(own.score == 8 * 10 + 150);
  CHECK(GetStatsForPerk(ConquestPerkType::GunAmmo, HumanTeam) == Approx(1.1));
  CHECK(GetStatsForPerk(ConquestPerkType::GunAmmo, AlienTeam) == 1);

  // Both ask for the same point, but only the side that owns it may come in there; the enemy has
  // to appear far away.
  enemy.RequestRespawnToMasterClient(1);
  own.RequestRespawnToMasterClient(1);
  match.Run(0.2f);
  CHECK(Distance(own.Object().Position(), point.spawns[0].position) < 5);
  CHECK(Distance(enemy.Object().Position(), point.spawns[0].position) > 50);

  // With point 1 these make three held points, which shortens the wait for the next robot by 15
  // percent.
  for (const int held : {0, 2}) Match().conquestPoints[held]->Take({0, HumanTeam});
  own.SelfDestruct();
  CHECK(own.body->DelayUntilNextRespawn() == Approx(0.85f * own.body->hangarRespawnDelay));
}

TEST_CASE("in elimination a captured point brings the dead back") {
  OfflineMatch match({.gamemode = Gamemode::Elimination, .bots = 3});
  MatchNews heard;
  Player &own = SpawnAsHuman(match), &mate = *Team(HumanTeam)[1], &enemy = *Team(AlienTeam)[0];
  match.Run(1);
  // One falls on each side, and each side keeps a living robot, or the round would be over before
  // the capture.
  Kill(enemy, mate);
  Kill(own, enemy);
  PutInPoint(own, 2);
  REQUIRE(match.RunUntil([] { return Capturing::Instance->point != nullptr; }, 1));
  CHECK(Capturing::Instance->stage == CaptureStage::Capturing);
  match.Run(7);
  CHECK(mate.IsAlive());
  CHECK(!enemy.IsAlive());
  CHECK(Distance(mate.Object().Position(), own.Object().Position()) < 40);
  CHECK(heard.Said("OBJECTIVE [C] CAPTURED"));
  // The capture pays 230 as in a conquest; the other 100 are for the enemy destroyed before it.
  CHECK(own.score == 8 * 10 + 150 + 100);
}

TEST_CASE("nobody is brought in before an elimination has begun: they still choose") {
  OfflineMatch match({.gamemode = Gamemode::Elimination, .bots = 3});
  const int team = Player::LocalPlayer->team;
  // A team's number is also the value at its end of the scale, so this point is wholly the
  // player's, whichever side that is.
  Match().conquestPoints[2]->Take({float(team), team});
  match.Run(2);
  CHECK(!Player::LocalPlayer->hasSpawned);
}

TEST_CASE("a conquest on a map without points says so, and runs by its kills") {
  TestGame game;
  const LoggedWarnings warnings;
  game.Put("scenes/Bare", R"({"objects": [{"name": "Match", "from": "Match"},
                                          {"name": "Spawn", "tag": "Spawn_Team0"}]})");
  StartMatch(game, {.map = "Bare", .gamemode = Gamemode::Conquest});
  game.frameTime = 0.1f;
  game.Run(20);
  CHECK(warnings.Name("no points to capture"));
  CHECK(MatchManager::MatchInProgress());
  // Where there is nothing to hold, time alone must not earn points.
  CHECK(RoomState::Current().TeamZeroKills == 0);
  CHECK(ConquestLevelOf(HumanTeam) == -1);
}

TEST_CASE("a perk is told with its amount") {
  const TestGame game;
  // The amount is the factor's distance from 1 in whole percent: 1.125 is 12.5 percent more and is
  // told as 12, while 0.8 is told as 20 less. The two wordings are spaced differently, and the
  // checks compare the exact text.
  const auto told = [](float factor) {
    return GetPerkString({.percentage = factor, .perkString = "[x][y] ammo"});
  };
  CHECK(told(1.25f) == "• 25 % more ammo");
  CHECK(told(1.125f) == "• 12 % more ammo");
  CHECK(told(0.8f) == "• 20%less ammo");
}
