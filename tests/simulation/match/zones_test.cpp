/*
 * Runs short offline matches in simulated time, sets robots down at chosen places and checks what
 * the map does to them: bases with a time limit, the edge of the field, lava, the void below the
 * world, and the shrinking border of a battle royale. A test builds an OfflineMatch, spawns the
 * player's robot, lets the match run for some seconds and then reads the outcome from the robot,
 * Zones::Instance or RoomState. The zones and the pilot's stick are global, so a test changes them
 * only after its match exists. The last test follows a campaign level from the choice of parts to
 * the landing.
 */
#include "match/zones.h"
#include "room/players.h"

#include "base/clock.h"
#include "core/session.h"
#include "environment/map_scene.h"
#include "input/pilot.h"
#include "match/game_bounds.h"
#include "match/modes/campaign/bot_spawn_point.h"
#include "match/modes/royale/map_border.h"
#include "objects/scene.h"
#include "physics/rigid_body.h"
#include "picture/ground.h"
#include "refereed.h"

using doctest::Approx;

// The height is taken from the ground at that spot plus 2, so callers give only x and z. There has
// to be ground at that point, as the result of Ground::At is dereferenced directly.
static void PutOnGround(Player& robot, float x, float z) {
  PutAt(robot, {{x, Ground::At({x, 0, z})->height + 2, z}});
  robot.movedSinceSpawned = true;
}

TEST_CASE("the other side's base must be left in time, and the own one need not") {
  OfflineMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest});
  Player& own = SpawnAsHuman(match);
  const Zones& zones = *Zones::Instance;
  match.Run(1);
  CHECK(!zones.outOfBounds);

  const Vector3 base = Match().teamSpawns[AlienTeam][0][0].position;
  PutOnGround(own, base.x, base.z);
  match.Run(4);
  CHECK(zones.outOfBounds);
  // Four seconds outside leave about one, so the limit is about five. doctest multiplies epsilon
  // by one plus the larger value, which makes the tolerance here about 0.1 s.
  CHECK(zones.SecondsToReturn() == Approx(1).epsilon(0.05));
  // The own base is taken to lie opposite the other one, mirrored through the origin.
  PutOnGround(own, -base.x, -base.z);
  match.Run(2);
  CHECK(!zones.outOfBounds);

  PutOnGround(own, base.x, base.z);
  // Alive after 4.8 s and dead by 5.3 s brackets the limit. It also shows that the return began a
  // new countdown, since the 4 s spent here earlier would have left only one.
  match.Run(4.8f);
  CHECK(own.IsAlive());
  match.Run(0.5f);
  CHECK(!own.IsAlive());
  CHECK(!zones.outOfBounds);
}

TEST_CASE("where nobody comes in at the bases, these are open to all") {
  for (const Gamemode mode : {Gamemode::CTF, Gamemode::AirBattles}) {
    const OfflineMatch match({.map = "Needles", .gamemode = mode});
    const Vector3 base = Match().teamSpawns[AlienTeam][0][0].position;
    CHECK(std::ranges::none_of(Zones::Instance->outOfBoundsList,
                               [&](const OutOfBounds& zone) { return zone.bounds.Holds(base); }));
  }
}

TEST_CASE("a robot beyond the field is pushed back in, and no further, also from the air") {
  OfflineMatch match;
  Player& own = SpawnAsHuman(match);
  Zones::Instance->outOfBoundsList.push_back({{{150, -50, -200}, {200, 50, 200}}, NoTeam, true});
  // Both heights lie inside the zone, which reaches from -50 to 50: one near the ground, one in
  // the air.
  for (const float height : {1.5f, 12.f}) {
    CAPTURE(height);
    PutAt(own, {{170, height, 0}});
    match.Run(6);
    CHECK(own.IsAlive());
    // The robot starts 20 beyond the border at x = 150. It must end up across it, but not more
    // than 20 inside.
    CHECK(own.Object().Position().x < 151);
    CHECK(own.Object().Position().x > 130);
  }
}

TEST_CASE("a zone may kill whoever enters it at once") {
  OfflineMatch match;
  Player& own = SpawnAsHuman(match);
  Zones::Instance->outOfBoundsList.push_back(
      {.bounds = {{150, -50, -200}, {200, 50, 200}}, .AutoKillPlayer = true});
  // Ten short of the zone nothing happens. Inside it 0.2 s is enough, far less than a base allows.
  PutAt(own, {{140, 1.5f, 0}});
  match.Run(1);
  CHECK(own.IsAlive());
  PutAt(own, {{170, 1.5f, 0}});
  match.Run(0.2f);
  CHECK(!own.IsAlive());
}

TEST_CASE("whoever falls out of the world comes in anew at once") {
  OfflineMatch match({.map = "NEWMARS"});
  Player& own = SpawnAsHuman(match);
  match.Run(1);
  PutAt(own, {{0, -150, 0}});
  match.Run(0.2f);
  CHECK(!own.IsAlive());
}

TEST_CASE("a pupil who falls out of the world is set down in it again") {
  OfflineMatch match({.map = "NEWWINTER"});
  Player& own = SpawnAsHuman(match);
  match.Run(1);
  Session::Current().inTutorial = true;
  PutAt(own, {{0, -150, 0}});
  match.Run(2);
  // The flag belongs to the session and not to the match, so it is cleared by hand.
  Session::Current().inTutorial = false;
  CHECK(own.IsAlive());
  CHECK(own.Object().Position().y > -20);
}

TEST_CASE("a robot is pushed back into the field over the hills at its edge, not through them") {
  OfflineMatch match({.map = "NEWWINTER"});
  Player& own = SpawnAsHuman(match);
  match.Run(1);
  const float edge = MapScene::Current()->Limits().low.x;
  const auto heightAt = [](float x, float z) { return Ground::At({x, 0, z})->height; };
  float steepest = 0, most = 0;
  // Tries 61 places along the low x edge and keeps the z where the ground 12 inside rises most
  // above the ground 4 outside.
  for (float z = -150; z <= 150; z += 5)
    if (const float rise = heightAt(edge + 12, z) - heightAt(edge - 4, z); rise > most)
      std::tie(most, steepest) = std::pair(rise, z);
  // Without a real slope the way back would prove nothing.
  REQUIRE(most > 4);
  PutOnGround(own, edge - 4, steepest);
  bool isBack = false;
  for (int i = 0; i < 45; i++) {
    match.Run(0.1f);
    const Vector3 place = own.Object().Position();
    REQUIRE(place.y > heightAt(place.x, place.z) - 2);  // half a robot hangs over the crest
    // Remembers that the robot was inside at some step, even if it isn't at the last one.
    isBack |= place.x > edge;
  }
  CHECK(isBack);
}

TEST_CASE("whoever drives off a cliff at the edge of the field is set down on top of it") {
  OfflineMatch match({.map = "Blackstair"});
  Player& own = SpawnAsHuman(match);
  match.Run(1);
  const float edge = 170, plateau = 26;
  for (const float z : {0.f, 9.f, 18.f}) {
    CAPTURE(z);
    // Starts 14 inside the edge at a speed of 12 towards it, so it is over the cliff after little
    // more than a second.
    PutAt(own, {{edge - 14, plateau + 2, z}, About(Up, 90)});
    own.rigidbody->SetVelocity(Right * 12);
    Pilot::Current().stick = Vector2{0, 1};
    REQUIRE(match.RunUntil([] { return Zones::Instance->outOfBounds; }, 4));
    // The stick is let go once the robot is out, so that the way back isn't its own driving.
    Pilot::Current().stick = Vector2{};
    match.Run(6);
    CHECK(own.IsAlive());
    CHECK(own.Object().Position().x < edge);
    CHECK(own.Object().Position().y > plateau - 1);
  }
}

TEST_CASE("whoever leaves the field at the foot of a mountain isn't carried up it on the way back") {
  OfflineMatch match({.map = "Leviathan"});
  Player& own = SpawnAsHuman(match);
  match.Run(1);
  for (const float heading : {19.f, 23.f, 27.f}) {
    CAPTURE(heading);
    PutAt(own, {{532, 5, -233}, About(Up, heading)});
    Pilot::Current().stick = Vector2{0, 1};
    REQUIRE(match.RunUntil([] { return Zones::Instance->outOfBounds; }, 8));
    Pilot::Current().stick = Vector2{};
    const float foot = own.Object().Position().y;
    float highest = foot;
    // The height is followed in steps over 6 s, because a robot that was carried up could be down
    // again by the end.
    for (int i = 0; i < 60; i++) {
      match.Run(0.1f);
      highest = std::max(highest, own.Object().Position().y);
    }
    CHECK(own.IsAlive());
    CHECK(highest < foot + 25);
  }
}

TEST_CASE("a robot lasts under the ground only where the map allows it") {
  for (const bool isAllowed : {false, true}) {
    OfflineMatch match({.map = "NEWMARS"});
    Player& own = SpawnAsHuman(match);
    Vector3 place = own.Object().Position();
    place.y = Ground::At(place)->height - 12;
    if (isAllowed) {
      SceneObject& cave = Scenes::Active().Add("Cave");
      cave.MoveTo({place});
      // The bounds reach 900 in height around the buried place, so the same depth that kills
      // without them is allowed here.
      cave.Add<GameBounds>([](GameBounds& bounds) { bounds.size = {60, 900, 60}; });
    }
    PutAt(own, {place});
    own.rigidbody->freezesPosition = true;  // there is nothing to stand on
    match.Run(4.5f);
    CHECK(own.IsAlive() == isAllowed);
  }
}

TEST_CASE("lava kills at once, for whoever hit the robot last") {
  OfflineMatch match({.map = "Blackstair", .bots = 1});
  Player &own = SpawnAsHuman(match), &enemy = *Team(AlienTeam)[0];
  match.Run(1);
  enemy.lastDamager = own;
  // The kill has to count even if the one who gets it has no health left, and an active force
  // field must not keep the lava off.
  own.health = 0;
  enemy.forceFieldActive = true;
  PutOnGround(enemy, -181, 5);  // where the river bends
  CHECK(match.RunUntil([&] { return !enemy.IsAlive(); }, 1));
  match.Run(0.1f);
  CHECK(own.kills == 1);
  CHECK(RoomState::Current().TeamZeroKills == 1);
}

TEST_CASE("the border of a battle royale closes in, and ends the match for who stays outside") {
  OfflineMatch match({.map = "NEWMARS", .gamemode = Gamemode::BattleRoyale, .bots = 1});
  MatchNews heard;
  Player& own = SpawnAsHuman(match);
  match.Run(3);  // the robot also drops in by itself
  const MapBorder& border = *MapBorder::Instance;
  const Vector3 base = Match().teamSpawns[AlienTeam][0][0].position;
  PutOnGround(own, 0, 0);
  // About 176 from the origin, where the own robot stands: far outside once the border has shrunk
  // to 90.
  PutOnGround(*Players::Find(2), 165, 62);
  CHECK(std::ranges::none_of(Zones::Instance->outOfBoundsList,
                             [&](const OutOfBounds& zone) { return zone.bounds.Holds(base); }));
  // Moving the start back ages the match without simulating it. At 120 s the border measures 640 -
  // 550 * 120 / 380, about 466; from 380 s on it stays at 90.
  RoomState::Set(&RoomState::MatchStartTime, RoomState::Current().MatchStartTime - 120);
  CHECK(!heard.AwaitEnd(match, 5));
  CHECK(border.currentSize == Approx(640 - 550 * MatchManager::TimeSinceMatchStart() / 380).epsilon(0.01));
  RoomState::Set(&RoomState::MatchStartTime, RoomState::Current().MatchStartTime - 1000);
  match.Run(0.05f);
  CHECK(border.currentSize == 90);
  REQUIRE(heard.AwaitEnd(match, 30));
  CHECK(heard.results[0].won);
  CHECK(own.health == own.maxHealthCached);
}

TEST_CASE("a campaign level drops the player in a box once they ask, and puts its bots at their homes") {
  OfflineMatch match({.map = "FirstLight", .gamemode = Gamemode::Campaign});
  Player& own = *Player::LocalPlayer;
  match.Run(12);  // the round opens while they are still choosing parts
  CHECK_FALSE(own.IsAlive());
  for (Player* robot : Players::All()) robot->RequestRespawnToMasterClient(-1);
  REQUIRE(match.RunUntil([&] { return own.InSpawnBox(); }, 1));
  const float dropped = Clock::Now();
  REQUIRE(match.RunUntil([&] { return !own.InSpawnBox(); }, 3));
  CHECK(Clock::Now() - dropped == Approx(1.73).epsilon(0.03));
  match.Run(5);
  CHECK(own.health == own.maxHealthCached);
  CHECK(own.hasGroundThisFrame);
  CHECK(RoomState::Current().CurrentRound == 0);
  for (const Player* bot : Team(AlienTeam)) {
    // The player has ID 1 and bots count from 2, so bot 2 belongs to the first spawn point. This
    // relies on the order in which AllOf returns them.
    const BotSpawnPoint& home = *Scenes::AllOf<BotSpawnPoint>()[bot->playerID - 2];
    CHECK(Distance(bot->lastRespawnPosition, home.Object().Position()) == Approx(3));
    CHECK(Distance(home.target, home.Object().Position()) <= 5);
  }
}
