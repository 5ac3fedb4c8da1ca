#include <cstdio>

#include "benchmarks/benchmark.h"
#include "match/match_manager.h"
#include "room/room_state.h"
#include "support/bot_match.h"

// Twelve bots play one match of each mode to its end: how long it lasts in the game.
BENCHMARK(whole_matches) {
  using enum Gamemode;
  constexpr float LongestMatch = 30 * 60;
  for (const Gamemode mode : {TeamDeathmatch, Conquest, Elimination, AttackDefend, FFA, BattleRoyale}) {
    BotMatch match({.map = "NEWMARS", .gamemode = mode, .bots = 11});
    match.frameTime = 1 / 30.f;
    float seconds = 0;
    match.beforeFrame = [&] { seconds += MatchManager::MatchInProgress() ? match.frameTime : 0; };
    const double milliseconds = LeastMilliseconds(
        1, [&] { match.RunUntil([] { return MatchManager::Instance->matchFinished; }, LongestMatch); });
    const RoomState& room = RoomState::Current();
    std::printf("  %-15s %4.1f min, %.0f : %.0f of %d, %d rounds, winner %d; %.1f s of processor time\n",
                std::string(NameOf(mode)).c_str(), seconds / 60, room.TeamZeroKills, room.TeamOneKills,
                room.PointsToWin, room.CurrentRound, MatchManager::Instance->result.winner,
                milliseconds / 1000);
    std::fflush(stdout);
  }
}
