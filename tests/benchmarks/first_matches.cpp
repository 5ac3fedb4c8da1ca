/*
 * Plays a newcomer's first and second practice match, four times each, and prints how they went.
 * Every run builds a new game, stores how many matches came before, starts the practice and waits
 * for the local robot. Only then can a bot's OfflinePlayer be added to that robot and a
 * FightRecord to the match.
 */
#include <cstdio>

#include "base/random.h"
#include "base/store.h"
#include "benchmarks/benchmark.h"
#include "bots/fight_record.h"
#include "bots/offline_player.h"
#include "catalogue/weapon.h"
#include "core/session.h"
#include "match/match_manager.h"
#include "robot/player.h"
#include "room/players.h"
#include "support/test_menu.h"
#include "weapons/guns/car_gun.h"

// What newcomers meet in their first two matches and score there, with an easy bot in the newcomer's place.
BENCHMARK(first_matches) {
  constexpr int Seeds = 4;
  constexpr float LongestMatch = 400;
  for (int run = 0; run < 2 * Seeds; run++) {
    TestGame game;
    BareMenu menu(game, BareMenu::Maps::Real);
    // Both halves use seeds 1 to 4, so a first match has a second one with the same seed. Run 5
    // has seed 2 and one match behind it.
    Chance().Seed(run % Seeds + 1);
    SealedStore().Write("FirstOfflineGamesPlayed", run / Seeds);
    Session::Current().inFirstOfflineGames = true;
    menu.manager->BotPractice("");
    game.RunUntil([] { return Player::LocalPlayer && !BareMenu::IsLoading(); }, 30);
    const Player& robot = *Player::LocalPlayer;
    robot.Object().Add<OfflinePlayer>();
    // A reference, since the record is still empty here and fills while the match runs.
    const FightFigures& figures = MatchManager::Instance->Object().Add<FightRecord>().figures;
    game.frameTime = 1 / 30.f;
    // Gives up after 400 seconds of play, so a match that never finishes cannot hold up the rest.
    game.RunUntil([] { return MatchManager::Instance->matchFinished; }, LongestMatch);

    int flying = 0, highestLevel = 0;
    for (const Player* bot : Players::All()) {
      if (bot->isMine) continue;
      flying += bot->HasWings() || bot->HasRotor();
      // Only the first gun of each bot counts.
      highestLevel = std::max(highestLevel, bot->carGuns[0]->weapon->minLevel);
    }
    std::printf(
        "  match %d: %s with a score of %d, %d kills, %d deaths, first hit after %.0f s; %d bots fly, "
        "guns up to rank %d\n",
        run / Seeds + 1, MatchManager::Instance->result.won ? "won " : "lost", robot.score, robot.kills,
        robot.deaths, FightFigures::Median(figures.secondsToFirstHit), flying, highestLevel);
    std::fflush(stdout);
  }
}
