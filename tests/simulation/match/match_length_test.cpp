// Whole matches of twelve who fight at the pace of people, so that only rules and tuning decide their length.
#include "base/clock.h"
#include "base/random.h"
#include "refereed.h"
#include "room/players.h"
#include "support/bot_match.h"
#include "support/test_fight.h"
#include "tuning/gamemodes.h"

namespace {
constexpr float SecondsPerKill = 22;  // of each player
constexpr float SecondsDead = 6, SecondsToMeet = 8;
constexpr float SecondsToFirstPoints = 30, SecondsBetweenCaptures = 75;

class ScriptedPlayers {
 public:
  explicit ScriptedPlayers(int seed) : luck(seed) {}

  // Runs before each frame of the match. The dead are looked after even before the start, while
  // kills and captures wait until the sides have had time to meet. Kills stop with the clock, but
  // captures go on for as long as the match is in progress.
  void Play() {
    for (Player* robot : Players::All()) ComeIn(*robot);
    if (!MatchManager::MatchInProgress() || MatchManager::TimeSinceMatchStart() < SecondsToMeet) return;
    if (Match().timeRemaining > 0) Fight();
    if (CanRespawn() && !Match().conquestPoints.empty()) TakePoints();
  }

 private:
  Random luck;
  float killsDue = 0;
  std::map<int, float> secondsDead;

  static bool CanRespawn() { return Gamemodes::CurrentGamemode().canRespawn; }

  void ComeIn(Player& robot) {
    robot.movedSinceSpawned = true;
    // Where nobody respawns, the dead wait for the next warmup; asking sooner would bring them
    // back into a running round.
    const bool waits = !robot.IsAlive() && (CanRespawn() || MatchManager::Warmup());
    float& seconds = secondsDead[robot.playerID];
    // The count falls back to 0 once the robot lives. Until then it stays above the limit, so the
    // request is repeated every frame.
    seconds = waits ? seconds + Clock::FrameTime() : 0;
    if (seconds > SecondsDead) robot.RequestRespawnToMasterClient(-1);
  }

  Player* AnyLiving(const std::function<bool(const Player&)>& fits) {
    std::vector<Player*> robots;
    for (Player* robot : Players::All())
      if (robot->IsAlive() && fits(*robot)) robots.push_back(robot);
    // The upper end is exclusive, as the result is used as an index; likewise Whole(0, 2) draws
    // side 0 or 1.
    return robots.empty() ? nullptr : robots[luck.Whole(0, static_cast<int>(robots.size()))];
  }

  // The sides are equally good, however many of them are left.
  void Fight() {
    const auto robots = Players::All();
    // With respawns the dead count too, which keeps the pace even. Without them the pace falls as
    // the round thins out: twelve living owe 12/22 of a kill per second, four owe 4/22.
    const auto fighters = CanRespawn() ? std::ssize(robots) : std::ranges::count_if(robots, &Player::IsAlive);
    // At 0.1 seconds a frame, twelve fighters add about 0.055, so a kill takes some 19 frames to
    // fall due.
    killsDue += static_cast<float>(fighters) * Clock::FrameTime() / SecondsPerKill;
    if (killsDue < 1) return;
    const int side = luck.Whole(0, 2);
    Player* killer = AnyLiving([&](const Player& robot) { return robot.team == side; });
    Player* victim = AnyLiving([&](const Player& robot) {
      return robot.team != side && !robot.forceFieldActive && Clock::Now() - robot.timeLastRespawned > 2;
    });
    // The debt is kept when nobody fits, and the next frame draws a side again.
    if (!killer || !victim) return;
    victim->historicPositionPerSecond.clear();  // or each kill would pay for a camper
    Destroy(*victim, *killer);
    // Taking one off, rather than starting from 0, keeps the fraction that is left over.
    killsDue--;
  }

  // Each side takes the two points near it, and the middle one changes hands.
  static void TakePoints() {
    const float seconds = MatchManager::TimeSinceMatchStart() - SecondsToFirstPoints;
    if (seconds < 0) return;
    // The result is itself a team number: 0 for the first 75 seconds, 1 for the next 75, then 0
    // again.
    const int inMiddle = static_cast<int>(seconds / SecondsBetweenCaptures) % 2;
    const int takers[] = {HumanTeam, HumanTeam, inMiddle, AlienTeam, AlienTeam};
    // Counts how many robots of each side are already placed, so that no robot is sent to two
    // points. The side with the middle point needs three members, the other two.
    for (size_t next[2] = {}; const ConquestPoint* point : Match().conquestPoints) {
      const int team = takers[point->pointID];
      Player& taker = *Team(team)[next[team]++];
      // A living robot stands in its point until the point is its side's and settled. Then it is
      // put 30 aside, so that it doesn't stand in the way of the next capture.
      if (taker.IsAlive() && point->OwnerTeam != team && !point->IsSettled())
        PutInPoint(taker, point->pointID);
      else if (point->PlayerInRadius(taker))
        PutInPoint(taker, point->pointID, 30);
    }
  }
};

float MinutesOfMatch(Gamemode mode, int seed) {
  OfflineMatch match({.gamemode = mode, .bots = 11});
  // The game's own chance and the script's are both seeded, so that luck differs from match to
  // match by the seed alone.
  Chance().Seed(seed);
  MatchNews heard;
  SpawnIn(match);
  match.frameTime = 0.1f;
  Clock::SetStepTime(3600);  // nobody drives, and physics would take most of the time
  ScriptedPlayers players(seed);
  const float start = Clock::Now();
  match.beforeFrame = [&] { players.Play(); };
  REQUIRE(heard.AwaitEnd(match, 700));
  CHECK(heard.results[0].winner != -1);
  // Counted from the moment the player has come in, not from the start of the match.
  return Clock::Since(start) / 60;
}
}  // namespace

TEST_CASE("at the pace of people each mode lasts, on average, as long as it is meant to") {
  using enum Gamemode;
  struct Row {
    Gamemode mode;
    int matches;  // the more, the more its length is left to luck
    float leastMinutes, mostMinutes;
  };
  for (const Row& row : {Row{TeamDeathmatch, 2, 3.4f, 4.1f},
                         {Conquest, 2, 4.9f, 6.1f},
                         {Elimination, 8, 5.8f, 6.9f},
                         {AttackDefend, 2, 4, 5.2f},
                         {FFA, 1, 7.99f, 8.01f}}) {
    float mean = 0;
    // Each match adds its share, an eighth for Elimination, so the sum is already the mean.
    for (int seed = 1; seed <= row.matches; seed++) mean += MinutesOfMatch(row.mode, seed) / row.matches;
    INFO(std::string(NameOf(row.mode)));
    CHECK(mean >= row.leastMinutes);
    CHECK(mean <= row.mostMinutes);
  }
}

TEST_CASE("a battle royale lasts until its border has driven the last ones together") {
  BotMatch match({.map = "NEWMARS", .gamemode = Gamemode::BattleRoyale, .bots = 19});
  match.frameTime = 1 / 30.f;
  REQUIRE(match.RunUntil([] { return MatchManager::MatchInProgress(); }, 40));
  const float start = Clock::Now();
  // The limit of ten minutes lies above the eight allowed below, so a match that is somewhat too
  // long fails with its length shown.
  REQUIRE(match.RunUntil([] { return Match().matchFinished; }, 600));
  CHECK(Clock::Since(start) / 60 > 4.5f);
  CHECK(Clock::Since(start) / 60 < 8);
}
