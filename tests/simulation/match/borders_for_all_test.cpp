// LABELS real_time
// Borders hold for robots that another machine or a bot's brain drives.
#include "match/modes/royale/map_border.h"
#include "match/zones.h"
#include "refereed.h"
#include "room/players.h"
#include "support/bot_match.h"
#include "support/test_fight.h"

// One pose serves all three hazards, so it has to lie inside Corner and beyond the border that the
// last of them places.
static const Box Corner{{100, -50, 100}, {200, 50, 200}};
static const Pose InCorner{{150, 1.5f, 150}};

TEST_CASE("a guest dies of a closed zone, a deadly one and the border, on every machine") {
  const std::function<void()> hazards[] = {
      [] { Zones::Instance->outOfBoundsList.push_back({Corner}); },
      [] { Zones::Instance->deadly.push_back(Corner); },
      [] { MapBorder::Place({.start = 300, .least = 300, .seconds = 1}, Match().Object()); }};
  for (const auto& layOut : hazards) {
    TestClients().Run(2, [&](TestClient& me) {
      Player& own = EnterMatchAlive(me);
      const Player& guest = *Players::Find(2);
      me.Hurry();
      layOut();
      me.Run(1);
      // Only the client that owns the guest moves it; the others must learn of its place, and of
      // its one death, over the network. Client numbers start at 0 and player ids at 1, so player
      // 2 belongs to client 1.
      if (&own == &guest) PutAt(own, InCorner);
      me.Await([&] { return !guest.IsAlive() && guest.deaths == 1; }, 10);
      CHECK(Players::Find(1)->IsAlive());
    });
  }
}

TEST_CASE("a bot that can't leave a closed zone dies of it") {
  BotMatch match({.bots = 1}, {.hasStandIn = false});
  SpawnIn(match);
  Player& bot = *Players::Find(2);
  Zones::Instance->outOfBoundsList.push_back({Corner});
  // Set back before each frame, which undoes whatever way out the bot's brain steers.
  match.beforeFrame = [&] { PutAt(bot, InCorner); };
  CHECK(match.RunUntil([&] { return !bot.IsAlive(); }, 6));
}
