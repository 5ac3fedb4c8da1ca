/*
 * Plays a whole match between bots for each row of a table and prints its length, score, winner
 * and figures on one line. Environment variables can pick a mode and replace fields of a row.
 * While the match runs, a subscription counts kills with the hammer and a hook before each frame
 * adds up the playing time; the other figures are read from the room and the match once it is
 * over.
 */
#include <cstdio>
#include <cstdlib>

#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "match/match_manager.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "support/bot_match.h"

// A variable that is set but empty counts as set: the fallback is used just when getenv finds
// none.
static std::string Setting(const char* name, std::string_view otherwise) {
  const char* text = std::getenv(name);
  return text ? text : std::string(otherwise);
}

// Bots play one match of each mode to its end: how long it lasts in the game, and what they do in it.
// MODE=CTF plays that one alone; MAP=Rift, BOTS=11, SEED=2 and DIFFICULTY=Easy play it otherwise.
BENCHMARK(whole_matches) {
  using enum Gamemode;
  // In seconds, as a limit for a match that doesn't finish by itself.
  constexpr float LongestMatch = 30 * 60;
  const DirectStart starts[] = {{"NEWMARS", TeamDeathmatch, "", 11},
                                {"NEWMARS", Conquest, "", 11},
                                {"NEWMARS", Elimination, "", 11},
                                {"Leviathan", BattleRoyale, "", 19},
                                {"Blackstair", AttackDefend, "", 11},
                                {"NEWMARS", FFA, "", 11},
                                {"NEWMARS", CTF, "", 7},
                                {"Needles", AirBattles, "", 11},
                                {"FirstLight", Campaign, "", 0}};
  for (DirectStart start : starts) {
    // Without MODE the row is compared with its own name, so none is skipped.
    if (Setting("MODE", NameOf(start.gamemode)) != NameOf(start.gamemode)) continue;
    // The loop variable is a copy, so the table keeps its values.
    start.map = Setting("MAP", start.map);
    // Text that isn't a number leaves the row's count of bots.
    start.bots = NumberIn<int>(Setting("BOTS", Text(start.bots))).value_or(start.bots);
    BotMatch match(start, {.difficulty = EnumeratorOf<Difficulty>(Setting("DIFFICULTY", "Normal")).value(),
                           .kinds = {.wheels = true, .legs = true},
                           .seed = NumberIn<int>(Setting("SEED", "1")).value_or(1)});
    match.frameTime = 1 / 30.f;
    float seconds = 0;
    int withHand = 0;
    const Trackable listener;
    Player::died.Subscribe(listener,
                           [&](const Death& death) { withHand += death.weaponType == WeaponType::Hammer; });
    // Frames in which no match is in progress don't count towards its length.
    match.beforeFrame = [&] { seconds += MatchManager::MatchInProgress() ? match.frameTime : 0; };
    // One run only, since a finished match can't be played again by the same call.
    const double milliseconds = LeastMilliseconds(
        1, [&] { match.RunUntil([] { return MatchManager::Instance->matchFinished; }, LongestMatch); });
    const RoomState& room = RoomState::Current();
    const FightFigures& figures = match.Figures();
    std::printf(
        "  %-15s %4.1f min, %.0f : %.0f of %d, %d rounds, winner %d; %d kills, %d with a hammer, %d "
        "accidents, "
        "%d points, %d flags, %d parts; %.2f kills a minute of life, %.0f%% of it alone; %.1f s of processor "
        "time\n",
        std::string(NameOf(start.gamemode)).c_str(), seconds / 60, room.TeamZeroKills, room.TeamOneKills,
        room.PointsToWin, room.CurrentRound, MatchManager::Instance->result.winner, figures.kills, withHand,
        figures.accidents, figures.captures, figures.flagCaptures, figures.pickups,
        60 * figures.ShareOfLife(float(figures.kills)), 100 * figures.ShareOfLife(figures.secondsAlone),
        milliseconds / 1000);
    // Shows each line as soon as its match ends, also when the output goes to a pipe.
    std::fflush(stdout);
  }
}
