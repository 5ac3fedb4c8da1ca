#include "room/master_client_finder.h"

#include "base/clock.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "room/players.h"

COMPONENT(MasterClientFinder);

namespace {
constexpr float TimeBetweenLatencyChecks = 2.5f, TimeBetweenNewMasterClientChecks = 3;
constexpr int MinimumTotalLatencyChecksCount = 3;
constexpr float LongestWayBack = TimeBetweenLatencyChecks / 2;
constexpr float RoundTripTimeLeniencyMultiplier = 1.25f;
constexpr float LeastGain = 0.01f;  // seconds, beyond the frame by which each time measured may be off
constexpr float ErrorsToBeSure = 2;
constexpr float MasterClientSwitchCooldown = 5;
constexpr float TimeBetweenRoundTripTimeResets = 30, TimeBetweenUniqueRequestsResets = 10;
constexpr int SmallRoom = 5;

MasterClientFinder* FinderOf(const Player* robot) {
  return robot ? robot->Object().Find<MasterClientFinder>() : nullptr;
}

bool IsMeasured(const Player* robot) {
  return !robot->isMine && FinderOf(robot)->totalLatencyChecksReceived >= MinimumTotalLatencyChecksCount;
}

std::optional<float> MedianPingOfOthers() {
  std::vector<float> pings;
  for (const Player* robot : Players::All())
    if (!robot->isMine && robot->ping != 0) pings.push_back(static_cast<float>(robot->ping));
  return pings.empty() ? std::nullopt : std::optional(MasterClientFinder::GetMedian(pings));
}
}  // namespace

float MasterClientFinder::GetMedian(std::vector<float> values) {
  std::ranges::sort(values);
  return (values[(values.size() - 1) / 2] + values[values.size() / 2]) / 2;
}

bool MasterClientFinder::AreEnoughRequests(int requesters, int members) {
  return members <= SmallRoom || requesters > members / SmallRoom;
}

void MasterClientFinder::FirstFrame() {
  player = Object().Find<Player>();
  if (!player->isMine || !player->IsInRoom() || RoomClient::IsOffline()) return;
  Every(TimeBetweenLatencyChecks, &MasterClientFinder::SendLatencyCheck);
  Every(TimeBetweenNewMasterClientChecks, &MasterClientFinder::CheckForNewMasterClient);
  RoomClient::masterChanged.Subscribe(*this, [this](int) { timeLastMasterClientSwitched = Clock::Now(); });
}

// In a large room only the better connected half does, or the probes would outweigh the game.
bool MasterClientFinder::TakesPart() const {
  if (!RoomClient::InRoom() || RoomClient::IsMaster() || RoomClient::IsPaused()) return false;
  return std::ssize(RoomClient::Members()) < SmallRoom ||
         MedianPingOfOthers().value_or(0) >= static_cast<float>(RoomClient::RoundTrip());
}

// With each round goes a question that the room server itself sends back. Others are judged only when it
// returns in time, or a machine would take the silence of its own line for theirs.
void MasterClientFinder::SendLatencyCheck() {
  const std::optional<float> median = MedianPingOfOthers();
  if (!TakesPart() || !median) return ForgetLatencyChecks();
  if (waitingForLatencyMessage) return;
  timeLastLatencySend = Clock::Now();
  totalLatencyChecksSent++;
  for (const Player* robot : Players::All()) {
    MasterClientFinder& theirs = *FinderOf(robot);
    theirs.isLate = theirs.waitingForLatencyMessage;
    if (robot->isMine ||
        (static_cast<float>(robot->ping) > *median && robot->playerID != RoomClient::MasterId()))
      continue;
    theirs.waitingForLatencyMessage = true;
    CallMember<&MasterClientFinder::LatencySend>(robot->playerID);
  }
  waitingForLatencyMessage = true;
  View().CallOwnerByServer<&MasterClientFinder::LatencyReceive>();
  RoomClient::SendNow();
}

void MasterClientFinder::LatencySend() {
  CallMember<&MasterClientFinder::LatencyReceive>(Caller().sender);
  RoomClient::SendNow();
}

void MasterClientFinder::LatencyReceive() {
  MasterClientFinder* theirs = FinderOf(Players::Find(Caller().sender));
  // An answer that nobody asked for would make its sender seem quick.
  if (!View().IsMine() || !theirs || !std::exchange(theirs->waitingForLatencyMessage, false)) return;
  const float now = Clock::Now(), roundTrip = now - timeLastLatencySend;
  if (theirs == this) return roundTrip < LongestWayBack ? NoteFailedChecks() : ForgetLatencyChecks();
  if (waitingForLatencyMessage) return;
  if (now - theirs->timeLastAverageRoundTripTimeReset >= TimeBetweenRoundTripTimeResets) {
    theirs->timeLastAverageRoundTripTimeReset = now;
    theirs->totalLatencyChecksReceived = 0;
  }
  theirs->NoteRoundTrip(roundTrip);
}

void MasterClientFinder::NoteRoundTrip(float seconds) {
  if (++totalLatencyChecksReceived == 1) squaredDeviations = 0;
  const float before = seconds - averageRoundTripTime;
  averageRoundTripTime += before / static_cast<float>(totalLatencyChecksReceived);
  squaredDeviations += before * (seconds - averageRoundTripTime);
}

// On a line that loses packets, a few answers say little about the usual time.
bool MasterClientFinder::IsSurelyQuickerThan(const MasterClientFinder& other) const {
  const auto errorOf = [](const MasterClientFinder& one) {
    const auto answers = static_cast<float>(one.totalLatencyChecksReceived);
    return ErrorsToBeSure * std::sqrt(one.squaredDeviations / (answers * (answers - 1)));
  };
  return (averageRoundTripTime + errorOf(*this)) * RoundTripTimeLeniencyMultiplier + LeastGain <
         other.averageRoundTripTime - errorOf(other) - Clock::FrameTime();
}

// Answers that this machine or its line holds back are nobody else's failure.
void MasterClientFinder::ForgetLatencyChecks() {
  for (const Player* robot : Players::All()) FinderOf(robot)->waitingForLatencyMessage = false;
}

void MasterClientFinder::NoteFailedChecks() {
  bool isMasterSilent = false;
  for (const Player* robot : Players::All()) {
    MasterClientFinder& theirs = *FinderOf(robot);
    if (!theirs.isLate || !theirs.waitingForLatencyMessage) continue;
    theirs.totalLatencyChecksReceived = 0;
    isMasterSilent = isMasterSilent || robot->playerID == RoomClient::MasterId();
  }
  if (isMasterSilent) ForceNewMasterClient();
}

// Everybody decides alike, so only the member with the lowest ping takes the role.
void MasterClientFinder::ForceNewMasterClient() {
  const auto isBetter = [this](const Player* robot) {
    return IsMeasured(robot) &&
           std::pair(robot->ping, robot->playerID) < std::pair(player->ping, player->playerID);
  };
  if (totalLatencyChecksSent >= MinimumTotalLatencyChecksCount &&
      std::ranges::none_of(Players::All(), isBetter))
    RoomClient::SetMaster(RoomClient::OwnId());
}

void MasterClientFinder::CheckForNewMasterClient() {
  if (!TakesPart() || Clock::Since(timeLastMasterClientSwitched) <= MasterClientSwitchCooldown) return;
  // One may answer quickly and see to nothing else. Behind a dead line every master seems to be so.
  if (MatchManager::IsNeglected() && !waitingForLatencyMessage)
    return RoomClient::SetMaster(RoomClient::OwnId());
  const auto timeOf = [](const Player* robot) { return FinderOf(robot)->averageRoundTripTime; };
  const Player *master = Players::Find(RoomClient::MasterId()), *best = nullptr;
  int candidates = 0;
  for (const Player* robot : Players::All()) {
    if (!IsMeasured(robot)) continue;
    candidates++;
    if (!best || timeOf(robot) < timeOf(best)) best = robot;
  }
  if (!best || best == master) return;
  // Members are measured afresh at different moments, so a master
  // with few answers is neither silent nor known to be slow.
  const int answers = master ? FinderOf(master)->totalLatencyChecksReceived : 0;
  const bool isNeeded = answers == 0
                            ? candidates == 1
                            : IsMeasured(master) && FinderOf(best)->IsSurelyQuickerThan(*FinderOf(master));
  if (isNeeded) CallMember<&MasterClientFinder::BecomeNewMasterClient>(best->playerID);
}

// Arrives at the robot of the member who asks.
void MasterClientFinder::BecomeNewMasterClient() {
  MasterClientFinder* own = FinderOf(Player::LocalPlayer);
  if (!own) return;
  std::set<int>& requesters = own->uniquePlayerIDsBecomeMasterClient;
  if (Clock::Since(own->timeLastUniqueMasterClientRequestReset) >= TimeBetweenUniqueRequestsResets) {
    own->timeLastUniqueMasterClientRequestReset = Clock::Now();
    requesters.clear();
  }
  requesters.insert(Caller().sender);
  if (!AreEnoughRequests(static_cast<int>(requesters.size()), static_cast<int>(RoomClient::Members().size())))
    return;
  RoomClient::SetMaster(RoomClient::OwnId());
  requesters.clear();
}
