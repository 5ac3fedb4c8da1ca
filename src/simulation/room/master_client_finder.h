// Moves the master's role to a better connected member. Every member but the
// master measures how long the others take to answer; it asks the quickest
// to take over, or takes over itself when the master has fallen silent.
#pragma once
#include <set>

#include "network/rooms/network_view.h"

class Player;

// One stands on each robot. Only that of this machine's robot acts; the others hold what it has measured.
class MasterClientFinder : public NetworkComponent {
  MEMBERS(MasterClientFinder);
  float averageRoundTripTime = 0;
  int totalLatencyChecksReceived = 0;

  void LatencySend();
  REMOTE(LatencySend)
  void LatencyReceive();
  REMOTE(LatencyReceive)
  void BecomeNewMasterClient();
  REMOTE(BecomeNewMasterClient)

  static float GetMedian(std::vector<float> values);  // of at least one
  static bool AreEnoughRequests(int requesters, int members);

 private:
  Ref<Player> player;
  bool waitingForLatencyMessage = false, isLate = false;  // late: since the round before
  float timeLastAverageRoundTripTimeReset = 0, squaredDeviations = 0;
  void NoteRoundTrip(float seconds);
  bool IsSurelyQuickerThan(const MasterClientFinder& other) const;  // both are measured

  float timeLastLatencySend = 0, timeLastMasterClientSwitched = 0, timeLastUniqueMasterClientRequestReset = 0;
  int totalLatencyChecksSent = 0;
  std::set<int> uniquePlayerIDsBecomeMasterClient;

  void FirstFrame() override;
  bool TakesPart() const;
  void SendLatencyCheck();
  void ForgetLatencyChecks();
  void NoteFailedChecks();
  void ForceNewMasterClient();
  void CheckForNewMasterClient();
};
