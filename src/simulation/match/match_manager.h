// The rules of the match on one map. The master decides; the others follow the room's properties,
// which are in room_state.h.
#pragma once
#include "base/event.h"
#include "match/match_state.h"
#include "network/rooms/network_view.h"

struct Standing;

enum class AnnouncementType { TeamWin, TeammatesRespawned };

class MatchManager : public NetworkComponent,
                     public MatchClock,
                     public MatchEnd,
                     public MatchPlaces,
                     public TeamBalance,
                     public MapVote {
  MEMBERS(MatchManager);
  static inline Ref<MatchManager> Instance;
  // All on every machine.
  static inline Event<Player&> playerJoined;
  static inline Event<> roundStarted;
  static inline Event<int> roundEnded;                 // with its winning team or -1, where another follows
  static inline Event<int> leadChanged;                // with the team that is ahead now
  static inline Event<const MatchResult&> matchEnded;  // the bonus is paid, and the vote is open
  FIELD(float, MaxSpeedMultiplier) = 1;                // of every robot in this match
  std::string ThisScene;
  float PlayerHealthMultiplier = 1, myXPFactorThisRound = 1;

  // match_manager.cpp
  void RoomStuff();  // takes up the room's match, once

  // match_flags.cpp; all of them can be asked outside a match
  static bool HardcoreMode();
  static bool InRankedGame();
  static bool InPrivateRoom();
  static bool MatchInProgress();
  static bool IsNearGoal();       // one side is
  static bool IsNearlyDecided();  // also by time
  static bool MatchStartingSoon();
  static bool Warmup();       // waiting for players
  static bool MayComeIn();    // who is dead: at any time, or only before the round
  static int PlayersReady();  // in the wait for players, which ends once there are enough
  static int PlayersNeeded();
  static bool FreezeMovement();
  static bool ShootingDisabled();
  static bool IsDecided();  // from then on the table stands, and what its lines add up to
  static float TimeSinceMatchStart();

  // match_clock.cpp
  static bool IsNeglected();  // by its master, who lets the time stand still
  float StartDelay() const;
  void RestartMatchInTime(float seconds, bool fromStart);
  void RespawnEveryone();
  static void TakeOut(Player& robot);  // until it comes in anew
  void RpcAnnouncement(int announcementType, int data);
  REMOTE(RpcAnnouncement)
  void RpcOvertime();
  REMOTE(RpcOvertime)

  // match_end.cpp
  void RpcMatchFinished(int winningTeamOrPlayer, std::vector<std::string> mapsToVote);
  REMOTE(RpcMatchFinished)
  static void GetMatchFinishedPoints(MatchOutcome outcome);  // books the match with the backend

  // teams.cpp
  static int GetBestTeamNumberForPlayer(const Player& player);
  void PlayerJoined(Player& player);
  void PlayerLeft(Player& player);
  void PlayerKilled(Player* killer, Player& killed);
  static void AutobalanceTeams();
  void AddPoints(int team, float points);
  void SkillBalanceTeams();

  // spawn_choice.cpp
  Vector3 GetSpawnPointForPlayer(const Player& player, bool checkForSpawnFlip, int pointID);

  // conquest.cpp
  // None unless that side holds it.
  const std::vector<Pose>* SpawnsAtConquestPoint(int pointID, int team) const;
  int PointsHeldBy(int team) const;

  // map_vote.cpp; the numbers are places in mapsToVoteFor
  void VoteForMap(int index);  // the first choice stands
  static int OwnVote();        // or NoVote
  static int VotesFor(int index);
  void SelectNextMap();
  void LeaveFirstOfflineGame();  // match_end.cpp; for a newcomer, who is not asked to vote
  void RpcLoadNextMap(std::string nextMap);
  REMOTE(RpcLoadNextMap)

 private:
  // match_manager.cpp
  bool didRoomStuff = false, didFindPlaces = false;
  std::optional<double> staleStartTime;  // while the room shows this one, no match has begun on this map
  void Created() override;
  void FirstFrame() override;
  void Update() override;
  void FindSpawnPlaces();
  void BeginMatch(bool isNewMap);
  void OpenRoom();
  void MasterChanged(int master);
  void RefreshXPFactor();

  // match_clock.cpp
  void FollowClock();
  void FollowLead();
  void RunClock();
  void GoOnAfterMatch();
  void OpenRound();
  void RunRound();
  void EndRound(const Standing& standing);
  void EndDeserted();
  void EndIfDeserted();
  void QueueNextRound();
  void RestartMatch();
  void SetTimeRemaining(float seconds);
  void HoldMapAndPace();
  void HoldRoomToRules();
  void ExtendCloseMatch();

  // match_end.cpp
  void FinishMatch(int winner);
  void OfferMaps(std::vector<std::string> maps);
  void ForgetFinishedMatch();
  void ShowWhatWasPaid();

  // conquest.cpp
  void FindConquestPoints();

  // map_vote.cpp
  void LoadNextMap();
};
