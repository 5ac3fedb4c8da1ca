// LABELS real_time
#include <doctest/doctest.h>

#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "catalogue/body.h"
#include "catalogue/loadout_keys.h"
#include "chat/player_chat.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "player/network/robot_stream.h"
#include "robot/player.h"
#include "room/players.h"
#include "support/logged_warnings.h"
#include "support/test_match.h"

// Lets one client publish properties and send calls that it has no right to, and checks on the
// other machines that they change nothing or cost little. Forge sends the whole batch, and the
// master then compares its own copies of both robots with what they were. Both tests end their
// batch with a harmless matchWins, whose arrival tells the receivers that what was sent before it
// has come in.
static void Forge(Player& own, Player& victim) {
  // One by one, so that no refusal covers for another.
  for (const char* count : {"score", "kills", "deaths", "killstreak"}) own.Publish({{count, 50}});
  for (const char* vital : {"health", "shield"}) own.Publish({{vital, 9999.f}});
  // Covers a negative count, none, a repeated one and the largest int, where adding to it or
  // multiplying it would overflow.
  for (const int spins : {-1, 0, 1, 1, 2, INT32_MAX}) own.view->Call<&Player::RpcDidStunt>(To::Master, spins);
  own.view->Call<&Player::RpcGotPoints>(To::Others, 0, 5000);
  own.Publish({{"team", 7},
               {"health_999", 0.f},
               {"acc_0_id", "none"},
               {"class_xp", ToValue(std::vector<std::string>{"x"})}});
  own.Publish({{LoadoutKeys::GetIdentifierKeyWithSlotForProperties(CustomizationType::Movement, 0), 9999}});
  own.Publish({{LoadoutKeys::GetIdentifierKeyWithSlotForProperties(CustomizationType::Body, 0),
                int(BodyType::Mammoth)}});
  own.PublishTeam(HumanTeam);
  own.RequestRespawnToMasterClient(INT32_MIN);
  own.view->Call<&Player::RpcUseAbility>(To::Others);
  victim.view->Call<&Player::RpcRespawn>(To::Others, Vector3{0, 500, 0});
  victim.view->Call<&PlayerChat::RpcSentChatMessage>(To::Others, "I give up", false, false);
  victim.view->Call<&Player::RpcBecameSpotted>(To::Others, 77);
  NetworkView::Place("Player", {});
  own.Publish({{"matchWins", 1}});
}

TEST_CASE("a member gains nothing by forged properties and calls") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatchAlive(me);
    Player &master = *Players::Find(1), &forger = *Players::Find(2);
    me.Run(2.1f);
    const LoggedWarnings warnings;
    const Trackable reader;
    PlayerChat::chatted.Subscribe(
        reader, [](const ChatMessage&) { FAIL_CHECK("words were put into somebody's mouth"); });
    // Set on both machines before they meet. The long wait holds off regeneration, so health must
    // still be exactly 10 afterwards.
    forger.health = 10;
    forger.shield = 0;
    forger.timeLastDamaged = Clock::Now();
    forger.timeUntilRegen = 100;
    forger.timeLastSwitchedTeams = Clock::Now();
    me.Meet();
    // The forger is done after sending; the checks below run on the master alone.
    if (forger.isMine) return Forge(forger, master);

    me.Await([&] { return forger.matchWins == 1; });
    me.Run(0.3f);
    CHECK(forger.health == 10);
    CHECK(forger.kills == 0);
    CHECK(forger.score == 0);
    CHECK(forger.team == AlienTeam);
    CHECK(forger.abilitiesInUse.empty());
    CHECK(master.respawnID == 1);
    // The extra "Player" that was placed must not have taken over the forger's entry.
    CHECK(Players::Find(2) == &forger);
    CHECK((forger.shield == 0 && forger.killstreak == 0));

    RobotStream& stream = *forger.Object().Find<RobotStream>();
    RobotState state;
    state.isOnMap = true;
    state.activeCarGunIndex = 3;
    state.input = {50, -50};
    state.steering = 1e30f;
    // Still finite, but close to the largest float, so adding two of these or squaring one gives
    // infinity.
    state.gunTarget = {3e38f, 3e38f, 0};
    stream.ReadState(state, RoomClient::Time());
    CHECK(forger.activeCarGunIndex == 0);
    CHECK(forger.steeringSynced == 45);
    CHECK(IsFinite(forger.gunTarget));
    state.motion.pose.position = {3e38f, 0, 0};
    // Stamped 0.05 seconds after the first state, so that it counts as newer.
    stream.ReadState(state, RoomClient::Time() + 0.05);
    me.Run(0.05f);
    CHECK(Length(forger.Object().Position()) < 200);
  });
}

TEST_CASE("who changes or breaks the own robot hundreds of times a second makes the others work no more") {
  TestClients().Run(3, [](TestClient& me) {
    EnterMatchAlive(me);
    Player& forger = *Players::Find(2);
    int answers = 0;
    const Trackable listener;
    RoomClient::memberPropertiesChanged.Subscribe(listener, [&](int, const Properties& changed, int writer) {
      // Counts health written by player 1, the work that each change of body might cause there.
      answers += writer == 1 && changed.Has("health");
    });
    me.Meet();
    if (forger.isMine) {
      const std::string body = LoadoutKeys::GetIdentifierKeyWithSlotForProperties(CustomizationType::Body, 0);
      // The last round has i = 59, which is odd, so the body that must remain is Standard.
      for (int i = 0; i < 60; i++)
        forger.Publish({{body, int(i % 2 ? BodyType::Standard : BodyType::Mammoth)}});
      forger.Publish({{"health_20", 0.f}, {"matchWins", 1}});
    }
    me.Await([&] { return forger.matchWins == 1; });
    me.Run(0.3f);
    // Sixty changes may bring fewer than ten answers, so they can't be answered one by one.
    CHECK(answers < 10);
    if (forger.isMine) return;
    CHECK(forger.body->TypeOfBody == BodyType::Standard);
    CHECK(!forger.playerPartColliders.at(20)->destroyed);
  });
}
