// Whole matches of bots. BOT_MATCHES=3 plays so many for
// each line instead of two, BOT_MINUTES=5 sets their length.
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
#include "support/bot_match.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"

namespace {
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

FightFigures Play(const DirectStart& start, BotWishes wishes, const Preparation& prepare = {}) {
  FightFigures figures;
  for (wishes.seed = 1; wishes.seed <= Matches(); wishes.seed++) {
    BotMatch match(start, wishes);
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

const DirectStart Deathmatch{.map = "NEWMARS", .bots = 8};

void ByMap() {
  std::vector<DirectStart> starts;
  {
    const TestGame game;
    for (const MapDescription& map : Gamemodes::Maps())
      if (!std::ranges::count(Gamemodes::CampaignMaps(), map.name))
        starts.push_back({.map = map.name, .gamemode = Gamemode::Conquest, .bots = 7});
    for (const std::string& map : Gamemodes::CampaignMaps())
      starts.push_back({.map = map, .gamemode = Gamemode::Campaign});
  }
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
      const auto setSides = [side, lower = lower, higher = higher] {
        for (const Player* robot : Players::All())
          if (OfflinePlayer* brain = robot->Object().Find<OfflinePlayer>())
            brain->attributes.difficulty = robot->team == side ? higher : lower;
      };
      FightFigures figures =
          Play(Deathmatch, {.hasStandIn = false}, [&](BotMatch& match) { match.beforeFrame = setSides; });
      ofHigher += figures.killsOfTeam[side];
      ofLower += figures.killsOfTeam[1 - side];
    }
    std::printf("%s\n",
                Text(NameOf(lower), " : ", NameOf(higher), " kill ", ofLower, " : ", ofHigher).c_str());
  }
}

// Whole matches of conquest, counted by who wins them.
void PrintWins(const char* what, int bots, BotWishes wishes, const Preparation& prepare = {}) {
  constexpr float Longest = 15 * 60;
  std::array<int, 2> wins{};
  int ownWins = 0;
  for (wishes.seed = 1; wishes.seed <= 6 * Matches(); wishes.seed++) {
    BotMatch match(
        {.map = wishes.seed % 2 ? "NEWMARS" : "MarsBase", .gamemode = Gamemode::Conquest, .bots = bots},
        wishes);
    match.frameTime = 1 / 30.f;
    if (prepare) prepare(match);
    match.RunUntil([] { return MatchManager::Instance->matchFinished; }, Longest);
    const int winner = MatchManager::Instance->result.winner;
    if (winner != NoWinner) wins[winner]++;
    ownWins += MatchManager::Instance->result.won;
  }
  std::printf("%s: humans win %d, aliens %d; the person's side %d\n", what, wins[HumanTeam], wins[AlienTeam],
              ownWins);
  std::fflush(stdout);
}

// A newcomer is taken to play like a normal bot.
void PlayAsNewcomer(BotMatch& match) {
  match.beforeFrame = [] {
    Player::LocalPlayer->Object().Find<OfflinePlayer>()->attributes.difficulty = Difficulty::Normal;
  };
}

void PrintCampaignWins(const char* level, Difficulty difficulty) {
  constexpr float Longest = 11 * 60;
  int wins = 0;
  for (int seed = 1; seed <= Matches(); seed++) {
    BotMatch match({.map = level, .gamemode = Gamemode::Campaign, .bots = 0},
                   {.difficulty = difficulty, .seed = seed});
    match.frameTime = 1 / 30.f;
    PlayAsNewcomer(match);
    match.RunUntil([] { return MatchManager::Instance->matchFinished; }, Longest);
    wins += MatchManager::Instance->result.won;
  }
  std::printf("%s\n",
              Text(level, ", ", NameOf(difficulty), ": a newcomer wins ", wins, " of ", Matches()).c_str());
  std::fflush(stdout);
}

void Speed() {
  constexpr float Seconds = 20;
  BotMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 19},
                 {.kinds = {true, true, true}});
  match.Run(30);  // until the sides have met
  const double milliseconds = LeastMilliseconds(3, [&] { match.Run(Seconds); });
  std::printf("20 robots: %.2f ms a frame, %.0f times faster than real time\n",
              milliseconds * match.frameTime / Seconds, 1000 * Seconds / milliseconds);
}
}  // namespace

BENCHMARK(bots) {
  std::printf("%d matches of %d minutes a line; medians; kills a minute of life\n", Matches(), Minutes());
  ByMap();
  ByMovement();
  ByDifficulty();
  Duels();
  Speed();
}

BENCHMARK(bots_sides) {
  constexpr MovementKinds Usual{true, true, true};
  PrintWins("twelve normal bots", 11, {.kinds = Usual});
  PrintWins("a newcomer and seven easy bots", 7, {.difficulty = Difficulty::Easy, .kinds = Usual},
            PlayAsNewcomer);
}

BENCHMARK(campaign) {
  using enum Difficulty;
  for (const char* level : {"FirstLight", "NightShift", "LastGarden"})
    for (const Difficulty difficulty : {Easy, Normal, Hard, Extreme}) PrintCampaignWins(level, difficulty);
}

BENCHMARK(bots_speed) {
  Speed();
}
