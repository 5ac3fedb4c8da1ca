// LABELS real_time
// The last two rounds of an elimination, its vote and the start of the next match, with the master gone in a
// chosen second. The two who remain must see the same match as if it had stayed.
#include "base/clock.h"
#include "input/pilot.h"
#include "network/rooms/room_client.h"
#include "refereed.h"
#include "support/test_menu.h"

namespace {
struct Departure {
  float second;   // from the first countdown, which lasts two seconds
  float silence;  // until the room notices: none for a goodbye, eight seconds or more for a crash
};

void SetUpLastRounds() {
  RoomState::Set(&RoomState::CurrentRound, 7);
  RoomState::Set(&RoomState::TeamZeroKills, 3);
  RoomState::Set(&RoomState::TeamOneKills, 4);
  Match().RestartMatchInTime(2, false);
}

// Nobody asks to come in. The only alien gives up each round, and the last client votes for the last map.
void PlayOwnPart(const TestClient& me) {
  if (!MatchManager::Instance || !RoomClient::InRoom()) return;
  const Player& own = *Player::LocalPlayer;
  if (own.team == AlienTeam && own.IsAlive() && MatchManager::TimeSinceMatchStart() > 4)
    Pilot::Current().Respawn();
  if (me.number == 2) Match().VoteForMap(2);
}

void Leave(TestClient& me, const Departure& departure) {
  me.Run(departure.second);
  me.Hang(departure.silence);
  RoomClient::Disconnect();
}

void PlayToNextMatch(TestClient& me) {
  MatchNews heard;
  me.Await([] { return Match().matchFinished; }, 60);
  CHECK(heard.roundWinners == std::vector{HumanTeam});
  CHECK(heard.results[0].winner == HumanTeam);
  CHECK(RoomState::Current().TeamZeroKills == 5);
  CHECK(RoomState::Current().TeamOneKills == 4);

  me.Await([] { return Match().goingToLoadNextMap; }, 45);
  const std::string chosen = Match().mapsToVoteFor.at(2);  // only now, since a new master may offer others
  const Ref<MatchManager> last = MatchManager::Instance;
  me.Await([&] { return !last && BareMenu::IsOnMap(chosen); }, 20);
  me.Await([] { return MatchManager::MatchInProgress() && Player::LocalPlayer->IsAlive(); }, 40);
  CHECK(heard.results.size() == 1);
  CHECK(RoomState::Current().Map == chosen);
  CHECK(RoomState::Current().CurrentRound == 0);
  CHECK(RoomState::Current().TeamZeroKills == 0);
  CHECK(Player::LocalPlayer->deaths == 0);
  CHECK(RoomClient::Current()->isOpen);
}

void Play(const Departure& departure) {
  INFO("gone in second ", departure.second, ", noticed ", departure.silence, " later");
  CHECK_NOTHROW(TestClients().Run(3, [&](TestClient& me) {
    BareMenu menu(me);
    EnterMatch(me, {.map = "Rift", .gamemode = Gamemode::Elimination});
    me.Await([] { return Team(NoTeam).empty(); });
    me.Meet();
    me.Hurry();
    me.beforeFrame = [&me, keepPace = me.beforeFrame] {
      keepPace();
      PlayOwnPart(me);
    };
    if (me.number != 0) return PlayToNextMatch(me);
    SetUpLastRounds();
    Leave(me, departure);
  }));
}
}  // namespace

TEST_CASE("a match outlives a master that goes at the worst moments") {
  const Departure beforeRoundStarts{20, 8}, beforeVotesAreCounted{46, 12}, whileMapLoads{50.5f, 0};
  for (const Departure& departure : {beforeRoundStarts, beforeVotesAreCounted, whileMapLoads})
    Play(departure);
}

// Takes minutes: simulation_tests --no-skip --test-case='*in any second'
TEST_CASE("a match outlives a master that goes in any second" * doctest::skip()) {
  for (float second = 0.5f; second < 62; second++)
    for (const float silence : {0.f, 8.f}) Play({second, silence});
}
