// LABELS real_time
#include "core/notices.h"
#include "match/modes/flag/ctf_flag.h"
#include "match/modes/flag/ctf_zones.h"
#include "match/zones.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_views.h"
#include "objects/scene.h"
#include "physics/paths.h"
#include "picture/ground.h"
#include "refereed.h"

namespace {
// Looked up at each call, so it may be used only while a map with a flag is loaded.
CTFFlag& Flag() {
  return *CTFFlag::Instance;
}

// The height that is passed in is replaced by that of the ground plus 1.5, so callers may pass the
// position of a flag or a zone as it is. There must be ground at that place.
void PutAtPlace(Player& robot, Vector3 place) {
  place.y = Ground::At(place)->height + 1.5f;
  PutAt(robot, {place});
}

void PutInZoneOf(int team, Player& robot) {
  PutAtPlace(robot, CTFZones::Instance->GetZoneOf(team)->Object().Position());
}

// Leaves out the height: from the origin to (3, 40, 4) it is 5.
float WayBetween(Vector3 from, Vector3 to) {
  return Length(OnPlane(to - from, Up));
}

// Deliveries are counted in the same fields of the room as kills are in other modes.
float Score(int team) {
  return team == HumanTeam ? RoomState::Current().TeamZeroKills : RoomState::Current().TeamOneKills;
}
}  // namespace

TEST_CASE("the flag is carried into the other side's zone, or falls where its carrier does") {
  OfflineMatch match({.map = "NEWMARS", .gamemode = Gamemode::CTF, .bots = 1});
  MatchNews heard;
  Player& own = SpawnAsHuman(match);
  Player& enemy = *Team(AlienTeam)[0];
  match.Run(2);
  REQUIRE(!Flag().Holder());
  for (NetworkView* view : Scenes::AllOf<NetworkView>(Which::InactiveToo))
    CHECK(RoomViews::Find(view->id) == view);  // or its news would go to another
  const Vector3 middle = Flag().Object().Position();
  CHECK(std::fabs(middle.y - Ground::At(middle)->height) < 40);

  PutAtPlace(enemy, middle);
  CHECK(match.RunUntil([&] { return Flag().Holder() == &enemy; }, 1));
  // A carrier in its own side's zone earns nothing; only the other side's zone counts.
  PutInZoneOf(AlienTeam, enemy);
  match.Run(0.5f);
  CHECK(Score(AlienTeam) == 0);
  // Kept before the kill, since the check below needs the place where the carrier fell.
  const Vector3 grave = enemy.centerPosition;
  Kill(own, enemy);
  match.Run(1.5f);
  CHECK(!Flag().Holder());
  CHECK(WayBetween(Flag().Object().Position(), grave) < 3);

  PutAtPlace(own, Flag().Object().Position());
  CHECK(match.RunUntil([&] { return Flag().Holder() == &own; }, 1));
  PutInZoneOf(AlienTeam, own);
  match.Run(1);
  CHECK(Score(HumanTeam) == 1);
  CHECK(!Flag().Holder());
  CHECK(heard.Said("WE HAVE DELIVERED THE FLAG"));
  // The carrier still stands in the zone, so this distance shows that the flag did not stay with
  // it.
  CHECK(WayBetween(Flag().Object().Position(), own.centerPosition) > 30);

  Match().AddPoints(HumanTeam, 1e5f);
  REQUIRE(heard.AwaitEnd(match, 5));
  CHECK(heard.results[0].xpEarned == MatchResult::WinBonus);
}

TEST_CASE("a flag that nobody can fetch returns to the middle") {
  OfflineMatch match({.map = "Blackstair", .gamemode = Gamemode::CTF});
  SpawnAsHuman(match);
  match.Run(2);
  const Vector3 middle = Flag().Object().Position();
  // Two places away from the middle, and one 400 below it, which the distance on the plane alone
  // could not tell from the middle.
  for (const Vector3 place : {Vector3{-198, -30, -20}, {0, 40, 280}, middle - Up * 400}) {
    Flag().Object().MoveTo({place});
    match.Run(2);
    CHECK(WayBetween(Flag().Object().Position(), middle) < 1);
  }
}

TEST_CASE("the flag under way outlasts its master, and its carrier's leaving drops it") {
  TestClients({}, 1.5f).Run(3, [](TestClient& me) {
    Player& own = EnterMatchAlive(me, {.map = "NEWMARS", .gamemode = Gamemode::CTF});
    me.Await([] { return MatchManager::MatchInProgress(); }, 30);
    me.Meet();
    if (me.number == 1) PutAtPlace(own, Flag().Object().Position());
    me.Await([] { return Flag().Holder() && Flag().Holder()->playerID == 2; });
    me.Meet();
    if (me.number == 0) {
      // The old master's flag is off before it sets the zones to 77, and the short run lets that
      // setting go out before it dies. The next master inherits the number, and the delivery at
      // the end must still work.
      Flag().SetEnabled(false);
      RoomState::Set(&RoomState::CurrentCTFZones, 77);
      me.Run(0.05f);
      me.Die();
    }
    me.Await([] { return RoomClient::Members().size() == 2; });
    // The master's end alone must not make the carrier lose the flag.
    CHECK(Flag().Holder());
    me.Meet();
    // Made before the carrier goes, or the news of the drop could be missed.
    const MatchNews heard;
    if (me.number == 1) me.Die();
    // Only the third client is left to get here, so it must have become master. A holder of -1
    // means nobody.
    me.Await([] { return RoomClient::IsMaster() && RoomState::Current().FlagHolder == -1; });
    CHECK(heard.Said("DROPPED"));
    PutAtPlace(own, Flag().Object().Position());
    me.Await([&] { return Flag().Holder() == &own; });
    // Teams are 0 and 1, so this is the other side's zone.
    PutInZoneOf(1 - own.team, own);
    me.Await([&] { return Score(own.team) == 1; });
  });
}
