// The rules of the match on one map. The master decides; the others follow the room's properties,
// which are in room_state.h.
#pragma once
#include "match/match_state.h"
#include "network/network_view.h"

class MatchManager : public NetworkComponent,
                     public MatchClock,
                     public MatchPlaces,
                     public TeamBalance,
                     public MapVote {
  MEMBERS(MatchManager);
  static inline Ref<MatchManager> Instance;
  std::string ThisScene;
  float PlayerHealthMultiplier = 1, myXPFactorThisRound = 1;

  // match_manager.cpp
  void RoomStuff();  // takes up the room's match, once

  // match_flags.cpp; all of them can be asked outside a match
  static bool HardcoreMode();
  static bool InRankedGame();
  static bool InPrivateRoom();
  static bool MatchInProgress();
  static bool MatchStartingSoon();
  static bool Warmup();  // waiting for players
  static bool FreezeMovement();
  static bool ShootingDisabled();
  static float TimeSinceMatchStart();

  // match_clock.cpp
  float StartDelay() const;
  void RestartMatchInTime(float seconds, bool fromStart);
  void RespawnEveryone();

  // teams.cpp
  static int GetBestTeamNumberForPlayer(const Player& player);
  void PlayerJoined(Player& player);
  void PlayerLeft(Player& player);
  void PlayerKilled(Player* killer, Player& killed);
  void AddPoints(int team, int points);
  static void GetMatchFinishedPoints(bool playerWon);

  // spawn_choice.cpp
  Vector3 GetSpawnPointForPlayer(const Player& player, bool checkForSpawnFlip, int pointID);
  // None unless that side holds it.
  const std::vector<Pose>* SpawnsAtConquestPoint(int pointID, int team) const;

  // map_vote.cpp
  void SelectNextMap();

 private:
  // match_manager.cpp
  bool didRoomStuff = false, didFindPlaces = false;
  std::optional<double> staleStartTime;  // while the room shows this one, no match has begun on this map
  void Created() override;
  void FirstFrame() override;
  void FindSpawnPlaces();
  void BeginMatch();
  void OpenRoom();
  void MasterChanged(int master);
  void RefreshXPFactor();
};
