// LABELS real_time
// Matches to the last robot, in which somebody leaves instead of being destroyed.
#include "network/rooms/room_client.h"
#include "refereed.h"

namespace {
// Seconds until the room notices a client that has died.
constexpr float NoticedAfter = 1.5f;

// All clients name the same room, so they meet in one match. It doesn't wait for the match to be
// entered; the callers do that.
void Enter(TestClient& me, Gamemode mode) {
  StartMatch(me, {.gamemode = mode, .room = TestClient::RoomName});
}

// The start is set on the room's clock, which the clients share, and overrides whatever countdown
// is running.
void BeginSoon() {
  RoomState::Set(&RoomState::MatchStartTime, RoomClient::Time() + 1);
}

bool IsCountingDown() {
  return MatchManager::MatchStartingSoon() && !MatchManager::Warmup();
}

bool HasBegun() {
  return MatchManager::MatchInProgress() && MatchManager::TimeSinceMatchStart() > 0;
}
}  // namespace

TEST_CASE("a battle royale waits for a rival until it begins, and is won by who is left alone after that") {
  TestClients({}, NoticedAfter).Run(3, [](TestClient& me) {
    const bool isFirst = me.number == 0;
    MatchNews heard;
    // Client 0 stays throughout. Rival 1 leaves during the countdown, rival 2 after the start. The
    // calls of Meet stand outside the conditions, so that a client without a part in this pass
    // keeps step with the others.
    for (const int rival : {1, 2}) {
      if (isFirst && rival == 1) Enter(me, Gamemode::BattleRoyale);
      me.Meet();
      if (me.number == rival) Enter(me, Gamemode::BattleRoyale);
      if (isFirst) me.Await([] { return Players::All().size() == 2; });
      me.Meet();
      if (isFirst || me.number == rival) {
        SpawnIn(me, Countdown::Kept);
        me.Await(IsCountingDown);
      }
      me.Meet();
      if (rival == 2 && isFirst) BeginSoon();
      if (rival == 2 && me.number != 1) me.Await(HasBegun);
      me.Meet();
      if (me.number == rival) me.Die();
      if (!isFirst) continue;
      if (rival == 1) {
        me.Await([] { return Players::All().size() == 1; });
        // The start is due in a second although nobody else is left, so the match has to fall back
        // to its warmup instead of beginning and being won at once.
        BeginSoon();
        me.Await(MatchManager::Warmup, 5);
        CHECK(!MatchManager::MatchInProgress());
      } else {
        REQUIRE(heard.AwaitEnd(me, 6));
        CHECK(heard.results[0].won);
      }
    }
    CHECK(heard.results.size() == (isFirst ? 1 : 0));
  });
}

TEST_CASE("who is left alone after half an elimination has won it") {
  TestClients({}, NoticedAfter).Run(2, [](TestClient& me) {
    EnterMatch(me, {.gamemode = Gamemode::Elimination});
    me.Await([] { return Team(NoTeam).empty(); });
    me.Meet();
    if (me.number == 1) {
      // Pairs with the Meet that the other client reaches after the round has begun and its score
      // is added. So the rival leaves in the middle of a round and not before it.
      me.Meet();
      me.Die();
    }
    RoomState::Set(&RoomState::CurrentRound, 3);
    // The leaver's side is ahead by three rounds, so who stays can win only because the rival is
    // gone.
    RoomState::Set(&RoomState::TeamOneKills, 3);
    Match().RestartMatchInTime(0.5f, false);
    me.Await(HasBegun);
    Player::LocalPlayer->AddScore(500);
    me.Meet();
    MatchNews heard;
    REQUIRE(heard.AwaitEnd(me, 15));
    CHECK(heard.results[0].won);
    CHECK(heard.results[0].xpEarned >= 500);
    CHECK(!MatchManager::MatchInProgress());  // whoever leaves now has lost nothing
  });
}

TEST_CASE("when a whole side has left, one of the others fights for it from the next round on") {
  TestClients({}, NoticedAfter).Run(4, [](TestClient& me) {
    EnterMatch(me, {.gamemode = Gamemode::Elimination});
    me.Await([] { return Team(NoTeam).empty(); });
    me.Meet();
    if (me.number == 0) Match().RestartMatchInTime(0.5f, false);
    me.Await(HasBegun);
    me.Meet();
    // Both aliens go in the middle of the round, which leaves two humans and nobody against them.
    if (Player::LocalPlayer->team == AlienTeam) me.Die();
    MatchNews heard;
    me.Await([&] { return heard.roundsStarted == 1; }, 40);
    CHECK(heard.roundWinners == std::vector{HumanTeam});
    // One of the two humans has changed sides, and the round that was abandoned still went to the
    // humans.
    CHECK(Team(HumanTeam).size() == 1);
    CHECK(Team(AlienTeam).size() == 1);
    me.Run(1);
    CHECK(std::ranges::all_of(Players::All(), &Player::IsAlive));
  });
}

TEST_CASE(
    "two mates whose last enemy leaves shortly before they win have won soon after, and are paid for it") {
  TestClients({}, NoticedAfter).Run(4, [](TestClient& me) {
    EnterMatchAlive(me, {.gamemode = Gamemode::TeamDeathmatch});
    me.Await(HasBegun);
    RoomState::Set(&RoomState::TeamZeroKills, 54);
    me.Await([] { return RoomState::Current().TeamZeroKills == 54; });
    me.Meet();
    if (me.number == 1) me.Die();
    me.Await([] { return Players::All().size() == 3; });
    me.Hurry();
    // The first alien has been gone for twenty seconds when the second leaves, so the two go one
    // by one and not as a side.
    me.Run(20);
    if (me.number == 3) return RoomClient::Leave();
    me.Await([] { return Players::All().size() == 2; });
    MatchNews heard;
    CHECK_MESSAGE(!heard.AwaitEnd(me, 25), "the last enemy may still come back");
    // Together with the check above, this puts the end between 25 and 40 seconds after the last
    // enemy has left.
    REQUIRE(heard.AwaitEnd(me, 15));
    CHECK(heard.results[0].won);
    CHECK(heard.results[0].xpEarned == MatchResult::WinBonus);  // also whom they have brought no point
    CHECK(Team(HumanTeam).size() == 2);
  });
}

TEST_CASE("an elimination waits for an opponent who still loads the map") {
  TestClients({}, NoticedAfter).Run(3, [](TestClient& me) {
    // One after the other, so that client 0 is in the room first.
    for (const int newcomer : {0, 1}) {
      if (me.number == newcomer) Enter(me, Gamemode::Elimination);
      me.Meet();
    }
    // This client joins the room without a robot, like one whose map is not loaded yet.
    if (me.number == 2) {
      NetworkManager& manager = NetworkManager::Open();
      EnterLobby(me);
      manager.Object().Discard();  // or it would bring a robot at once
      me.JoinRoom();
    }
    me.Meet();
    if (me.number == 1) me.Die();
    if (me.number == 2) return;
    // One robot is left, but the newcomer has joined the room as well, so the restart must lead
    // back to the warmup and not to a win.
    me.Await([] { return Players::All().size() == 1; });
    Match().RestartMatchInTime(0.5f, false);
    me.Run(2);
    CHECK(MatchManager::Warmup());
  });
}

TEST_CASE("two mates whose only enemy leaves go on against each other, from a base each") {
  TestClients({}, NoticedAfter).Run(3, [](TestClient& me) {
    EnterMatchAlive(me, {.gamemode = Gamemode::TeamDeathmatch});
    me.Await(HasBegun);
    CHECK(Team(HumanTeam).size() == 2);
    me.Meet();
    if (me.number == 1) me.Die();
    // One of the two mates has to change sides within five seconds, without waiting for another
    // round.
    me.Await([] { return Team(HumanTeam).size() == 1 && Team(AlienTeam).size() == 1; }, 5);
    const Player &human = *Team(HumanTeam)[0], &alien = *Team(AlienTeam)[0];
    me.Await([&] { return Distance(human.Object().Position(), alien.Object().Position()) > 80; }, 5);
    // Keeps both clients in the match until each has seen the distance; one that finished early
    // would leave the other without its opponent.
    me.Meet();
  });
}
