// A match's result for the player at this machine, as the match hands it to AccountRequests::MatchFinished.
#pragma once
#include <optional>
#include <string>
#include <vector>

struct MatchReport {
  struct LocalPlayer {
    std::vector<int> classScores;  // by class of body
    int kills = 0, deaths = 0;
    float timeInMatch = 0;  // what is paid is bounded by it
  };

  int score = 0;
  bool won = false, tied = false;
  int playerCount = 0;
  float winnerRankPoints = 0, loserRankPoints = 0;  // the sums of both sides
  float rankedTier = -1;                            // the room's RankPoints
  std::string map;
  float xpMultiplier = 1;
  std::optional<LocalPlayer> player;
  bool offlineMode = false;
  bool replacesOnlineMatch = false;  // so that its kills, deaths and time count although it was offline
  bool left = false;                 // before its end
};
