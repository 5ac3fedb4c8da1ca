#include "bots/offline_player.h"

#include <doctest/doctest.h>

#include "base/log.h"
#include "core/session.h"
#include "environment/map_scene.h"
#include "match/match_manager.h"
#include "match/room_state.h"
#include "physics/collider.h"
#include "player/player.h"
#include "support/bot_match.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
// One bot against the person's robot, which stands still.
struct Duel : BotMatch {
  Player& person = SpawnIn(*this);
  Player& bot = *NetworkManager::Players().back();
  OfflinePlayer& brain = *bot.Object().Find<OfflinePlayer>();

  explicit Duel(const std::string& map = "")
      : BotMatch({.map = map, .bots = 1}, {.difficulty = Difficulty::Hard, .hasStandIn = false}) {
    beforeFrame = [this] { brain.attributes.camper = false; };
  }

  void PutWall(Vector3 middle, Vector3 size) {
    SceneObject& wall = MatchManager::Instance->Object().AddChild("Wall");
    wall.local.position = middle;
    wall.Add<BoxCollider>([&](BoxCollider& box) { box.size = size; });
  }
};
}  // namespace

TEST_CASE("bots of every kind keep moving, take points and kill on a real map") {
  const int errors = Log::errors;
  BotMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 9},
                 {.kinds = {true, true, true}});
  match.Run(90);
  const FightFigures& figures = match.Figures();
  CHECK(figures.kills >= 2);
  CHECK(figures.captures >= 2);
  CHECK(figures.ShareOfLife(figures.secondsStuck) < 0.08f);
  CHECK(figures.ShareOfLife(figures.secondsStanding) < 0.3f);
  CHECK(Log::errors == errors);
}

TEST_CASE("a bot hunts its enemy down and forgets it; dead, it is quiet until its time has come") {
  Duel duel;
  REQUIRE(duel.RunUntil([&] { return !duel.person.IsAlive(); }, 60));
  duel.Run(0.1f);
  CHECK(duel.bot.kills == 1);
  CHECK_FALSE(duel.brain.lookout.targetPlayer);
  CHECK_FALSE(duel.bot.shooting);

  duel.bot.SelfDestruct();
  duel.Run(GameSettings::General().deathScreenTime - 0.5f);
  CHECK_FALSE(duel.bot.IsAlive());
  CHECK(duel.RunUntil([&] { return duel.bot.IsAlive(); }, 1));
}

TEST_CASE("a bot holds its fire behind a wall, and backs off when it has run into it") {
  Duel duel;
  duel.PutWall({0, 20, 0}, {390, 40, 2});
  PutAt(duel.person, {{0, 1, 30}});
  PutAt(duel.bot, {{0, 1, -8}});
  duel.Run(0.5f);
  const int shots = duel.Figures().shots;
  CHECK(duel.RunUntil([&] { return duel.brain.driver.input.y < 0; }, 25));
  duel.Run(3);
  CHECK(duel.Figures().shots == shots);
}

TEST_CASE("a bot that can't get back into the field dies") {
  Duel duel("MarsBase");
  const Vector3 outside = MapScene::Current()->Limits().high + Right * 50;
  duel.beforeFrame = [&] { PutAt(duel.bot, {{outside.x, 200, 0}}); };
  duel.Run(2);
  CHECK(duel.brain.errand.kind == BotErrand::Kind::Escape);
  CHECK(duel.RunUntil([&] { return !duel.bot.IsAlive(); }, 5));
}

TEST_CASE("the campaign's bots guard their places and stay dead") {
  BotMatch match({.map = "FirstLight", .gamemode = Gamemode::Campaign}, {.hasStandIn = false});
  match.Run(10);
  Player& guard = *NetworkManager::Players().back();
  REQUIRE(guard.IsAlive());
  CHECK(Distance(guard.centerPosition, guard.lastRespawnPosition) < 20);
  guard.SelfDestruct();
  match.Run(GameSettings::General().deathScreenTime + 2);
  CHECK_FALSE(guard.IsAlive());
}

TEST_CASE("bots line up for each round of an elimination") {
  BotMatch match({.gamemode = Gamemode::Elimination, .bots = 3}, {.difficulty = Difficulty::Extreme});
  REQUIRE(match.RunUntil([] { return RoomState::Current().CurrentRound == 1; }, 150));
  REQUIRE(match.RunUntil([] { return MatchManager::MatchStartingSoon(); }, 10));
  match.Run(3);
  CHECK(std::ranges::all_of(NetworkManager::Players(), &Player::IsAlive));
}

TEST_CASE("the first games are easy whatever the setting says") {
  const BotMatch match({}, {.difficulty = Difficulty::Extreme});
  CHECK(CurrentBotDifficulty() == Difficulty::Extreme);
  Session::Current().inFirstOfflineGames = true;
  CHECK(CurrentBotDifficulty() == Difficulty::Easy);
}
