// What tests of the match's rules do in place of a fight, and what they hear of it.
#pragma once
#include <doctest/doctest.h>

#include "core/notices.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "support/test_match.h"

// Needs a loaded match. Each map has its own manager, so a reference kept over a change of map no
// longer holds.
inline MatchManager& Match() {
  return *MatchManager::Instance;
}

// A copy in the order of Players::All(): who changes sides later stays in a list taken before.
// Indexing it needs a side that has members.
inline std::vector<Player*> Team(int team) {
  std::vector<Player*> members;
  std::ranges::copy_if(Players::All(), std::back_inserter(members),
                       [&](const Player* robot) { return robot->team == team; });
  return members;
}

// Bots are given their sides first, so the player's depends on their number.
inline Player& SpawnAsHuman(EmptyGame& game, Countdown countdown = Countdown::Skipped) {
  REQUIRE(game.RunUntil([] { return Team(NoTeam).empty(); }, 1));
  // Turning every side round, 0 to 1 and 1 to 0, keeps the sides as even as they were. It works
  // only once nobody is without a team, hence the wait before it.
  if (Player::LocalPlayer->team != HumanTeam)
    for (Player* robot : Players::All()) robot->PublishTeam(1 - robot->team);
  return SpawnIn(game, countdown);
}

// On the master.
inline void Kill(Player& killer, Player& victim) {
  // The manager is told last, so that it finds the victim dead and the kill already counted.
  victim.health = 0;
  victim.PublishVitals();
  killer.Publish({{"kills", ++killer.kills}});
  Match().PlayerKilled(&killer, victim);
}

inline void PutInPoint(Player& robot, int pointID, float aside = 0) {
  PutAt(robot, {Match().conquestPoints[pointID]->Object().Position() + Vector3{aside, 1.5f, 0}});
  robot.movedSinceSpawned = true;
}

// Hears only what is raised after it was made, so it has to exist before the events a test asks
// about. Everything piles up over rounds and matches, and nothing is cleared.
struct MatchNews : Trackable {
  std::vector<MatchResult> results;
  std::vector<int> roundWinners, leaders;
  int roundsStarted = 0;
  std::string texts;

  MatchNews() {
    MatchManager::matchEnded.Subscribe(*this,
                                       [this](const MatchResult& result) { results.push_back(result); });
    MatchManager::roundEnded.Subscribe(*this, [this](int team) { roundWinners.push_back(team); });
    MatchManager::leadChanged.Subscribe(*this, [this](int team) { leaders.push_back(team); });
    MatchManager::roundStarted.Subscribe(*this, [this] { roundsStarted++; });
    Notices::centreText.Subscribe(*this, [this](const std::string& text, float) { texts += text + "\n"; });
  }
  bool Said(std::string_view text) const { return texts.find(text) != texts.npos; }
  bool AwaitEnd(EmptyGame& game, float mostSeconds) {
    // True at once if an earlier match has already ended, so a second end needs a new listener.
    return game.RunUntil([this] { return !results.empty(); }, mostSeconds);
  }
};
