// LABELS real_time
#include "catalogue/points_type.h"
#include "input/pilot.h"
#include "network/rooms/room_client.h"
#include "refereed.h"
#include "support/logged_warnings.h"
#include "support/test_menu.h"

// Sends everything that could end a match or change its score, from a client that has no right to.
// The others must ignore the calls, and the room must not take the properties.
static void ForgeTheEnd() {
  Match().CallOthers<&MatchManager::RpcMatchFinished>(AlienTeam, std::vector<std::string>{"Rift"});
  Match().CallOthers<&MatchManager::RpcLoadNextMap>("Rift");
  Match().CallOthers<&MatchManager::RpcAnnouncement>(int(AnnouncementType::TeamWin), AlienTeam);
  Match().CallOthers<&MatchManager::RpcOvertime>();
  RoomClient::SetRoomProperty("TeamOneKills", 1000.f);
  RoomClient::SetRoomProperty("TimeRemaining", 0.f);
}

TEST_CASE("only the master ends a match, and when it goes during the vote the next one counts") {
  TestClients({}, 1.5f).Run(3, [](TestClient& me) {
    BareMenu menu(me);
    EnterMatchAlive(me, {.map = "Rift"});
    MatchNews heard;
    me.Meet();
    if (me.number == 1) ForgeTheEnd();
    me.Run(0.3f);
    // No end and no text may have come of it, on any of the three clients.
    CHECK(heard.results.empty());
    CHECK(heard.texts.empty());
    me.Meet();

    if (me.number == 0) RoomState::Set(&RoomState::TimeRemaining, 0.1f);
    me.Await([] { return Match().matchFinished; });
    // The maps are taken by their place in the list; at() fails the test if fewer than three were
    // offered.
    const std::string chosen = Match().mapsToVoteFor.at(2);
    // Place 99 is beyond the list and must not count as a vote.
    if (me.number == 1) RoomClient::SetMemberProperty(RoomClient::OwnId(), "votedmap", 99);
    // Not even the master votes for another.
    if (me.number < 2) RoomClient::SetMemberProperty(3, "votedmap", 0);
    me.Run(0.3f);
    // Client 2 has player number 3, and neither of the votes cast in its name may be counted.
    CHECK(MatchManager::VotesFor(0) == 0);
    // The one real vote comes from a client that outlives the master, so it is still there for the
    // next one to count.
    if (me.number == 2) Match().VoteForMap(2);
    me.Await([] { return MatchManager::VotesFor(2) == 1; });
    me.Meet();
    if (me.number == 0) me.Die();

    // This reference turns empty when the old map's manager goes, which tells the next map from
    // the one just played.
    const Ref<MatchManager> last = MatchManager::Instance;
    last->SelectNextMap();  // sooner than by itself
    me.Await([&] { return !last && BareMenu::IsOnMap(chosen) && MatchManager::FreezeMovement(); });
    // The change of master during the vote must not announce the end a second time.
    CHECK(heard.results.size() == 1);
    CHECK(RoomState::Current().Map == chosen);
  });
}

// Leaves all clients at the vote after a match that was cut short. Only the master's write
// shortens it; the others wait for the end to reach them.
static void PlayToVote(TestClient& me) {
  EnterMatchAlive(me, {.map = "Rift"});
  if (me.number == 0) RoomState::Set(&RoomState::TimeRemaining, 0.1f);
  me.Await([] { return Match().matchFinished; });
}

TEST_CASE("a master that takes over when the vote is long past counts it, and doesn't play the map again") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    PlayToVote(me);
    if (me.number == 1) Match().VoteForMap(2);
    me.Await([] { return MatchManager::VotesFor(2) == 1; });
    me.Meet();
    if (me.number == 0) {
      // A minute past the end, the time for voting is over before the other client becomes master.
      RoomState::Set(&RoomState::TimeRemaining, -60);
      return RoomClient::Disconnect();
    }
    const std::string chosen = Match().mapsToVoteFor.at(2);
    // The wait also stops if the match starts anew, and then the check below fails at once instead
    // of after a timeout.
    me.Await([] { return Match().goingToLoadNextMap || !Match().matchFinished; }, 5);
    CHECK(Match().nextMapToLoad == chosen);
  });
}

TEST_CASE("whose game hangs on the way to the next map sees who has come in there meanwhile") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    PlayToVote(me);
    // Nobody votes here, and the first map offered is the one expected.
    const std::string next = Match().mapsToVoteFor.at(0);
    me.Meet();
    Match().SelectNextMap();
    me.Await([] { return Match().goingToLoadNextMap; });
    // While this client stands still for ten seconds, the other reaches the map and comes in.
    if (me.number == 1) me.Hang(10);
    me.Await([&] { return BareMenu::IsOnMap(next) && !RoomClient::IsPaused(); });
    if (me.number == 0) Pilot::Current().RequestRespawnNoDelay();
    // Player 1 belongs to client 0. Its arrival was missed, so the late client must learn of it
    // from what the room still knows.
    me.Await([] { return Players::Find(1)->IsOnMap(); }, 5);
  });
}

TEST_CASE("what makes no sense is ignored, also from the master") {
  OfflineMatch match;
  MatchNews heard;
  const LoggedWarnings warnings;
  SpawnIn(match);
  Player& own = *Player::LocalPlayer;
  // Points of INT_MAX are refused whole: the list stays empty rather than holding a smaller sum.
  own.view->Call<&Player::RpcGotPoints>(To::Owner, int(PointsType::TeammateRespawned), INT_MAX);
  // With the start 20 seconds ahead, the match hasn't begun, so even a well-formed end has to be
  // ignored.
  RoomState::Set(&RoomState::MatchStartTime, RoomClient::Time() + 20);
  Match().CallAll<&MatchManager::RpcMatchFinished>(HumanTeam, std::vector<std::string>{"Rift"});
  match.Run(0.1f);
  CHECK(own.pointsForMatch.empty());
  CHECK(heard.results.empty());
  // From here on the match is running, so what follows is refused for its content and not for
  // coming too early.
  RoomState::Set(&RoomState::MatchStartTime, RoomClient::Time());

  // There is no team 9 and no announcement 77, and neither may put a text on the screen.
  Match().CallAll<&MatchManager::RpcAnnouncement>(int(AnnouncementType::TeammatesRespawned), 9);
  Match().CallAll<&MatchManager::RpcAnnouncement>(77, 0);
  // Both the winner and the map's name are nonsense, and no map may be left to vote for.
  Match().CallAll<&MatchManager::RpcMatchFinished>(1234, std::vector<std::string>{"../Main"});
  Match().CallAll<&MatchManager::RpcLoadNextMap>("Main");
  match.Run(0.1f);
  CHECK(heard.texts.empty());
  CHECK(Match().mapsToVoteFor.empty());
  CHECK(!Match().goingToLoadNextMap);
  CHECK(warnings.Name("next map"));
}
