// LABELS real_time
#include <doctest/doctest.h>

#include "match/match_manager.h"
#include "match/points/capturing.h"
#include "match/points/conquest_point.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "physics/rigid_body.h"
#include "room/players.h"
#include "support/test_fight.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
// The points that this machine's feed has shown.
struct Feed : Trackable {
  // The sum of the points in the lines, to be compared with the score that the master pays.
  int shown = 0;
  // The handler keeps a pointer to this object, so a Feed has to stay where it was made for as
  // long as it listens.
  Feed() {
    Player::pointsEarned.Subscribe(*this, [this](const PointsEarned& line) { shown += line.points; });
  }
};

// Each client calls this for itself before it enters the match. The sums that the tests expect are
// built from these values.
void SetPoints() {
  GameGeneralSettings& general = GameSettings::General();
  general.pointsPerKillConstant = 100;
  general.pointsPerKillAssist = 50;
  general.pointsFor360 = 20;
  general.pointsForCapturing = 150;
}

// Adds up the categories of the roundup. The tests compare it with the score after the match has
// ended.
int SumOfRoundup(const Player& robot) {
  int sum = 0;
  for (const auto& [category, tally] : robot.pointsForMatch) sum += tally.pointsTotal;
  return sum;
}
}  // namespace

TEST_CASE("the master pays a peer what its feed shows: assist, kills, and revenge under a new master") {
  TestClients({.delay = 0.03f}).Run(3, [](TestClient& me) {
    SetPoints();
    EnterMatchAlive(me);
    EndProtection(me);
    Player &first = *Players::Find(1), &peer = *Players::Find(2), &third = *Players::Find(3);
    REQUIRE((!peer.SameTeamAs(first) && !peer.SameTeamAs(third)));
    const Feed feed;
    // One move of the story: the clients meet, the one that owns the actor does the deed, and then
    // each waits up to ten seconds until it sees the result. So a step isn't over until its effect
    // has reached this machine, and the next can build on it.
    const auto step = [&](const Player& actor, const auto& deed, const std::function<bool()>& isDone) {
      me.Meet();
      if (actor.isMine) deed();
      me.Await(isDone, 10);
    };
    // The hits only have to wear down the shield by more than 20. That makes the peer a damager,
    // which earns it the assist when the third robot then destroys itself.
    const auto shoot = [&](Player& victim) {
      for (int i = 0; i < 6; i++) victim.GotHit(peer, HitOn(victim, peer.activeWeaponType));
    };
    step(
        peer, [&] { shoot(third); }, [&] { return third.shield < third.maxShieldCached - 20; });
    const auto blowItselfUp = [&] {
      for (int i = 0; i < 2; i++) third.GotHit(third, HitOn(third, WeaponType::SelfDestruct, 9999));
    };
    // Exactly 50, the assist alone: nobody gets a kill for a robot that blows itself up.
    step(first, blowItselfUp, [&] { return peer.score == 50; });
    step(
        first, [&] { Destroy(peer, first); }, [&] { return peer.deaths == 1; });
    step(
        first, [&] { peer.RespawnThisPlayer(); }, [&] { return peer.IsAlive() && peer.visible; });
    EndProtection(me);
    // What the old one pays before it hears of that is void.
    const auto payTooLate = [&] {
      // Run by the first client, which hands over the role and then still adds 20. It sees them at
      // once, but the score has to be back at 0 for everyone when the new master is known.
      RoomClient::SetMaster(3);
      third.AddScore(20);
      CHECK(third.score == 20);
    };
    step(first, payTooLate, [&] { return RoomClient::MasterId() == 3 && third.score == 0; });
    step(
        peer,
        [&] {
          // A peer that writes its own score must not be believed. There is nothing to wait for
          // here; the check after the next step shows that the 9000 didn't last.
          peer.Publish({{"score", 9000}});
        },
        [] { return true; });
    // 50 from the assist, 100 for the kill and 50 more because the victim had destroyed the peer
    // before.
    step(
        third, [&] { Destroy(first, peer); }, [&] { return peer.score >= 50 + 100 + 50; });
    CHECK(peer.score < 9000);
    if (peer.isMine) CHECK(feed.shown == peer.score);

    const int score = peer.score;
    // Puts the peer's own tally 10 below its score. The sum at the end can equal the score only if
    // the difference is made up.
    if (peer.isMine) peer.TallyPoints("kills_extra", -10);  // for a bonus that only the master has seen
    MatchManager& match = *MatchManager::Instance;
    int reported = 0;
    MatchManager::matchEnded.Subscribe(feed, [&](const MatchResult& result) { reported = result.xpEarned; });
    // Far more points than a match needs, so it ends at once, and it is the new master that adds
    // them.
    step(
        third, [&] { match.AddPoints(peer.team, 1e5f); }, [&] { return match.matchFinished; });
    if (peer.isMine) CHECK(reported == score + MatchResult::WinBonus);
    if (peer.isMine) CHECK(SumOfRoundup(peer) == peer.score);
  });
}

TEST_CASE("a peer is paid for the spin that the master has seen, once, and for the point that it takes") {
  TestClients({.delay = 0.03f}).Run(2, [](TestClient& me) {
    SetPoints();
    EnterMatchAlive(me, {.gamemode = Gamemode::Conquest});
    EndProtection(me);
    Player& peer = *Players::Find(2);
    Feed feed;
    me.Meet();
    // Holds the robot in place and turns it by 6 degrees each time the condition is asked, so a
    // full spin takes 60 turns. The caller decides when to stop.
    const auto spinUntil = [&](auto isDone) {
      me.Await([&] {
        peer.rigidbody->SetVelocity({});
        peer.rigidbody->TurnTo(About(Up, 6) * peer.rigidbody->Exact().rotation);
        return isDone();
      });
    };
    if (peer.isMine) {
      // High above the ground, because a spin counts in the air.
      PutAt(peer, {{100, 30, 0}});
      spinUntil([&] { return feed.shown > 0; });
      // Claims for spins on top of the real one. The score has to stay at 20 below, so none of
      // them may be paid.
      for (const int spins : {1, 2, 0}) peer.view->Call<&Player::RpcDidStunt>(To::Master, spins);
      CHECK(peer.score == 0);  // the feed doesn't wait for the master
    }
    me.Meet();
    me.Await([&] { return peer.score > 0; }, 5);
    // Leaves time for a payment that shouldn't come to arrive before the score is checked.
    me.Run(0.3f);
    CHECK(peer.score == 20);
    me.Meet();

    // Two in the next leap, as soon as the owner has rested: the second pays more, and needs neither rest nor
    // record. The master heard late of the first leap.
    peer.mostSpinsPaid = 2;
    if (peer.isMine) {
      // The owner counts as rested, and its leap begins anew with no time in the air.
      peer.timeLastPaidSpin = LongAgo;
      peer.airTime = 0;
      peer.UngroundedNow();
      // The first spin of this leap brings the score to exactly 40, so above 40 means that the
      // second has been paid too.
      spinUntil([&] { return peer.score > 40; });
    } else {
      me.Await([&] {
        // Asked again and again until the first payment, this keeps the last paid spin 14.5
        // seconds old here. The rest is thus not quite over by this clock, while the owner's
        // already is.
        if (peer.score == 20) peer.timeLastPaidSpin = Clock::Now() - 14.5f;
        return peer.score > 40;
      });
    }
    // 20 from the first leap, then 20 for the first spin and 30 for the second.
    constexpr int OfSpins = 20 + 20 + 30;
    CHECK(peer.score == OfSpins);
    me.Meet();

    const ConquestPoint& point = *MatchManager::Instance->conquestPoints[1];
    if (peer.isMine) PutAt(peer, {point.Object().Position()});
    // More than 70 for the spins and 150 for the capture, so something must have been paid for the
    // time spent capturing as well.
    me.Await([&] { return point.OwnerTeam == peer.team && peer.score > OfSpins + 150; }, 15);
    if (peer.isMine)
      CHECK(std::abs(peer.score - OfSpins - peer.pointsForMatch["objective"].pointsTotal) <= 20);
    me.Meet();

    // Each counts the moments of a capture for itself, but the roundup shows what was paid.
    if (peer.isMine) peer.TallyPoints("objective", 10);
    MatchManager& match = *MatchManager::Instance;
    if (RoomClient::IsMaster()) match.AddPoints(peer.team, 1e5f);
    me.Await([&] { return match.matchFinished; });
    if (peer.isMine) CHECK(SumOfRoundup(peer) == peer.score);
    me.Meet();
  });
}
