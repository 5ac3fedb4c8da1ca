/*
 * Plays short matches on maps made up on the spot, each of which lacks something that its mode
 * needs. YardWith writes the scene, the test puts it into the game and starts a match with one
 * bot, counting the log lines that hold the expected warning. The player is then given the lead
 * and the clock is run down, so that the match must end with a winner in spite of the gap.
 */
#include "base/log.h"
#include "base/text.h"
#include "match/spawnpoint.h"
#include "refereed.h"

namespace {
// The floor is 10 high with its centre at -5, so its top lies at 0, level with the spawn points.
// Each tag adds one spawn point, all at the same place.
std::string YardWith(const std::vector<std::string>& spawnTags) {
  std::string objects = R"({"name": "Match", "from": "Match"}, {"name": "Floor", "position": [0, -5, 0],
                            "components": [{"BoxCollider": {"size": [400, 10, 400], "isFixed": true}}]})";
  for (const std::string& tag : spawnTags)
    objects += Text(R"(, {"name": "Spawn", "position": [50, 0, 0], "tag": ")", tag, R"("})");
  return Text(R"({"objects": [)", objects, "]}");
}
}  // namespace

TEST_CASE("a map that lacks what its mode needs says so once, and its match has a winner") {
  using enum Gamemode;
  const std::string humans = TeamSpawnTags[HumanTeam], aliens = TeamSpawnTags[AlienTeam];
  struct Row {
    Gamemode mode;
    std::vector<std::string> spawnTags;
    std::string warning;
  };
  for (int number = 0; const Row& row : {Row{FFA, {humans, aliens}, "lacks spawn points"},
                                         {Conquest, {FFASpawnTag}, "lacks spawn points"},
                                         {Conquest, {humans}, "lacks spawn points"},
                                         {AttackDefend, {humans, aliens}, "no points to capture"},
                                         {BattleRoyale, {FFASpawnTag}, "no border"}}) {
    INFO(std::string(NameOf(row.mode)), ": ", row.warning);
    TestGame game;
    MatchNews heard;
    int warnings = 0;
    Log::written.Subscribe(
        heard, [&](LogLevel, const std::string& line) { warnings += line.find(row.warning) != line.npos; });
    const std::string map = Text("Bare", number++);  // a warning is given once for each map
    game.Put("scenes/" + map, YardWith(row.spawnTags));
    StartMatch(game, {.map = map, .gamemode = row.mode, .bots = 1});
    Player& own = SpawnAsHuman(game);
    game.frameTime = 0.1f;
    game.Run(3);
    // Score and a kill together put the player ahead, whichever of the two the mode goes by when
    // its time is up.
    own.PublishScore(100);
    Kill(own, *Players::Find(2));
    RoomState::Set(&RoomState::TimeRemaining, 1);
    REQUIRE(heard.AwaitEnd(game, 2));
    CHECK(heard.results[0].won);
    CHECK(warnings == 1);
  }
}
