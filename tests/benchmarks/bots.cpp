// Whole matches of bots. BOT_MATCHES=3 plays so many for
// each line instead of two, BOT_MINUTES=5 sets their length.
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "assembly/player_customization.h"
#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "bots/offline_player.h"
#include "match/match_manager.h"
#include "match/round_rules.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "support/bot_match.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"

namespace {
// A variable that is unset or holds no number gives the other value. Anything below 1 is raised to
// 1, so there is at least one match of one minute.
int Setting(const char* name, int otherwise) {
  const char* text = std::getenv(name);
  return std::max(NumberIn<int>(text ? text : "").value_or(otherwise), 1);
}

int Matches() {
  return Setting("BOT_MATCHES", 2);
}

int Minutes() {
  return Setting("BOT_MINUTES", 3);
}

using Preparation = std::function<void(BotMatch&)>;

// Seeds run from 1 in every call, so each line of a table is played with the same ones and differs
// only by what it sets.
FightFigures Play(const DirectStart& start, BotWishes wishes, const Preparation& prepare = {}) {
  FightFigures figures;
  for (wishes.seed = 1; wishes.seed <= Matches(); wishes.seed++) {
    BotMatch match(start, wishes);
    // Hands on what the earlier matches gathered, so the medians cover all of them and not just
    // the last.
    match.Figures() = figures;
    if (prepare) prepare(match);
    match.Run(60.f * Minutes());
    figures = match.Figures();
  }
  return figures;
}

void PrintHead(const char* what) {
  std::printf(
      "%-14s kills/min accidents stuck%% standing%% alone%% overturned%% first hit s  kills at m  captures\n",
      what);
}

void Print(std::string_view name, const FightFigures& figures) {
  std::printf(
      "%-14s %9.2f %9d %6.1f %9.1f %6.1f %11.1f %11.0f %11.0f %9d\n", std::string(name).c_str(),
      60 * figures.ShareOfLife(static_cast<float>(figures.kills)), figures.accidents,
      100 * figures.ShareOfLife(figures.secondsStuck), 100 * figures.ShareOfLife(figures.secondsStanding),
      100 * figures.ShareOfLife(figures.secondsAlone), 100 * figures.ShareOfLife(figures.secondsOverturned),
      FightFigures::Median(figures.secondsToFirstHit), FightFigures::Median(figures.killRanges),
      figures.captures);
  std::fflush(stdout);
}

constexpr const char* Levels[] = {"FirstLight", "NightShift", "LastGarden"};
const DirectStart Deathmatch{.map = "NEWMARS", .bots = 8};

// The game is there only while the maps are listed. The names are copied, so they outlast it.
std::vector<std::string> MapsForAll() {
  const TestGame game;
  std::vector<std::string> maps;
  for (const MapDescription& map : Gamemodes::Maps())
    if (!std::ranges::count(Gamemodes::CampaignMaps(), map.name)) maps.push_back(map.name);
  return maps;
}

void ByMap() {
  std::vector<DirectStart> starts;
  // Every map outside the campaign is played as Conquest, and the three levels as Campaign.
  for (const std::string& map : MapsForAll())
    starts.push_back({.map = map, .gamemode = Gamemode::Conquest, .bots = 7});
  for (const char* level : Levels) starts.push_back({.map = level, .gamemode = Gamemode::Campaign});
  PrintHead("map");
  for (const DirectStart& start : starts) Print(start.map, Play(start, {.kinds = {true, true}}));
}

// Only the aliens have them, and no setting asks for them alone.
void FitTracks(BotMatch&) {
  for (Player* robot : Players::All()) {
    if (robot->isMine) continue;
    RobotParts parts = DrawBotParts(AlienTeam, {.wheels = true});
    parts.movementType = MovementType::TracksAlien;
    robot->playerCustomization->Fit(parts);
    // Finishes the assembly before the new parts are synchronised.
    robot->FinishAssembly();
    robot->PlayerCustomizationSync();
  }
}

void ByMovement() {
  PrintHead("movement");
  const std::pair<const char*, MovementKinds> rows[] = {{"wheels", {.wheels = true}},
                                                        {"legs", {.legs = true}},
                                                        {"rotors", {.rotors = true}},
                                                        {"wings", {.wings = true}}};
  for (const auto& [name, kinds] : rows) Print(name, Play(Deathmatch, {.kinds = kinds, .hasStandIn = false}));
  Print("tracks", Play(Deathmatch, {.hasStandIn = false}, FitTracks));
}

void ByDifficulty() {
  using enum Difficulty;
  PrintHead("difficulty");
  for (const Difficulty difficulty : {Easy, Normal, Hard, Extreme})
    Print(NameOf(difficulty), Play(Deathmatch, {.difficulty = difficulty, .hasStandIn = false}));
}

// Each plays both sides, whose parts differ.
void Duels() {
  using enum Difficulty;
  for (const auto& [lower, higher] : {std::pair{Easy, Normal}, {Normal, Hard}, {Hard, Extreme}}) {
    int ofLower = 0, ofHigher = 0;
    for (const int side : {HumanTeam, AlienTeam}) {
      // Set before each frame rather than once, so that a bot that joins during the match gets its
      // level too.
      const auto setSides = [side, lower = lower, higher = higher] {
        for (const Player* robot : Players::All())
          if (OfflinePlayer* brain = robot->Object().Find<OfflinePlayer>())
            brain->attributes.difficulty = robot->team == side ? higher : lower;
      };
      FightFigures figures =
          Play(Deathmatch, {.hasStandIn = false}, [&](BotMatch& match) { match.beforeFrame = setSides; });
      // Team numbers are 0 and 1, so 1 - side is the other one. The side under test plays at the
      // higher level, and its kills go to that level.
      ofHigher += figures.killsOfTeam[side];
      ofLower += figures.killsOfTeam[1 - side];
    }
    std::printf("%s\n",
                Text(NameOf(lower), " : ", NameOf(higher), " kill ", ofLower, " : ", ofHigher).c_str());
  }
}

void PlayToEnd(BotMatch& match) {
  // Ends a match that nobody wins after fifteen minutes.
  constexpr float Longest = 15 * 60;
  match.frameTime = 1 / 30.f;
  match.RunUntil([] { return MatchManager::Instance->matchFinished; }, Longest);
}

// The points tell more than the wins, since a few of them decide a close match.
void PrintSides(Gamemode mode) {
  const std::vector<std::string> maps = MapsForAll();
  // Whole rounds of the maps, so each is played equally often: five maps and two matches make ten,
  // and the seed picks 1, 2, 3, 4, 0 and so on.
  const int count = static_cast<int>(maps.size()) * Matches();
  int wins = 0;
  float sum = 0, squares = 0;
  for (int seed = 1; seed <= count; seed++) {
    BotMatch match({.map = maps[seed % maps.size()], .gamemode = mode, .bots = 12},
                   {.kinds = {true, true, true}, .hasStandIn = false, .seed = seed});
    PlayToEnd(match);
    const RoomState& room = RoomState::Current();
    // A share rather than a count, so a long match with many points weighs no more than a short
    // one.
    const float share = room.TeamZeroKills / (room.TeamZeroKills + room.TeamOneKills);
    wins += MatchManager::Instance->result.winner == HumanTeam;
    sum += share;
    squares += share * share;
  }
  // The standard error of the mean, from the spread between matches. With ten matches that spread
  // by 0.09 it is 0.09 / 3 = 0.03, and the line below prints twice that, 6%.
  const float mean = sum / count, error = std::sqrt((squares / count - mean * mean) / (count - 1));
  std::printf("%s: humans win %d of %d and score %.0f%% of all points, give or take %.0f%%\n",
              std::string(NameOf(mode)).c_str(), wins, count, 100 * mean, 100 * 2 * error);
  std::fflush(stdout);
}

// A newcomer is taken to play like a normal bot.
void PrintNewcomersWins(const DirectStart& start, BotWishes wishes) {
  int wins = 0;
  for (wishes.seed = 1; wishes.seed <= Matches(); wishes.seed++) {
    BotMatch match(start, wishes);
    // Overrides the level of the visitor's own robot before each frame, while the other bots keep
    // the one in the wishes.
    match.beforeFrame = [] {
      Player::LocalPlayer->Object().Find<OfflinePlayer>()->attributes.difficulty = Difficulty::Normal;
    };
    PlayToEnd(match);
    // Counts by the result of the visitor's own side, unlike PrintSides, which asks for the human
    // team.
    wins += MatchManager::Instance->result.won;
  }
  std::printf("%s\n",
              Text(start.map, ", ", NameOf(wishes.difficulty), ": a newcomer wins ", wins, " of ", Matches())
                  .c_str());
  std::fflush(stdout);
}

void Speed() {
  constexpr float Seconds = 20;
  BotMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 19},
                 {.kinds = {true, true, true}});
  match.Run(30);  // until the sides have met
  // The three runs are stretches of one match that follow each other, so the least is the quietest
  // of them.
  const double milliseconds = LeastMilliseconds(3, [&] { match.Run(Seconds); });
  // 19 bots and the visitor's robot make 20. At 60 frames a second, 20 seconds are 1200 frames, so
  // 2400 ms would be 2 ms a frame and about 8 times real time.
  std::printf("20 robots: %.2f ms a frame, %.0f times faster than real time\n",
              milliseconds * match.frameTime / Seconds, 1000 * Seconds / milliseconds);
}
}  // namespace

// The tables come one after another, each line with matches of its own, so the time grows with
// both settings.
BENCHMARK(bots) {
  std::printf("%d matches of %d minutes a line; medians; kills a minute of life\n", Matches(), Minutes());
  ByMap();
  ByMovement();
  ByDifficulty();
  Duels();
  Speed();
}

// Whether bots of both sides win about as often, as bots/bot_loadout.cpp
// is to see to. BOT_MATCHES=8 plays four times as many, and halves the error.
BENCHMARK(bots_sides) {
  PrintSides(Gamemode::Conquest);
  PrintSides(Gamemode::TeamDeathmatch);
}

BENCHMARK(newcomers) {
  using enum Difficulty;
  for (const char* map : {"NEWMARS", "MarsBase"})
    PrintNewcomersWins({.map = map, .gamemode = Gamemode::Conquest, .bots = 7},
                       {.difficulty = Easy, .kinds = {true, true, true}});
  // Every level is played at all four difficulties, which the enemies get while the newcomer stays
  // at normal.
  for (const char* level : Levels)
    for (const Difficulty difficulty : {Easy, Normal, Hard, Extreme})
      PrintNewcomersWins({.map = level, .gamemode = Gamemode::Campaign, .bots = 0},
                         {.difficulty = difficulty});
}

// The last part of the bots benchmark alone, for when the long tables aren't needed.
BENCHMARK(bots_speed) {
  Speed();
}
