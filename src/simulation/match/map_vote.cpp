// The vote after a match, and the way to the map that it chose.
#include "base/clock.h"
#include "base/log.h"
#include "match/match_manager.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_messages.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"

constexpr const char* VoteKey = "votedmap";

static int VoteOf(int member) {
  return RoomClient::PropertiesOf(member).Read(VoteKey, MapVote::NoVote);
}

int MatchManager::OwnVote() {
  return VoteOf(RoomClient::OwnId());
}

int MatchManager::VotesFor(int index) {
  return static_cast<int>(std::ranges::count_if(
      RoomClient::Members(), [&](const RoomMember& member) { return VoteOf(member.id) == index; }));
}

void MatchManager::VoteForMap(int index) {
  const bool isOpen = !goingToLoadNextMap && OwnVote() == NoVote;
  if (isOpen && index >= 0 && index < std::ssize(mapsToVoteFor))
    RoomClient::SetMemberProperty(RoomClient::OwnId(), VoteKey, index);
}

void MatchManager::SelectNextMap() {
  constexpr float RecountInterval = 0.5f;
  if (goingToLoadNextMap || mapsToVoteFor.empty()) return;
  // The master may leave before it has counted.
  if (!RoomClient::IsMaster()) return After(RecountInterval, &MatchManager::SelectNextMap);
  int chosen = 0;
  for (int index = 1; index < std::ssize(mapsToVoteFor); index++)
    if (VotesFor(index) > VotesFor(chosen)) chosen = index;
  CallAll<&MatchManager::RpcLoadNextMap>(mapsToVoteFor[chosen]);
}

void MatchManager::RpcLoadNextMap(std::string nextMap) {
  constexpr float SecondsToLoad = 3;
  if (goingToLoadNextMap)
    return Log::WarnOnce("ALREADY GONNA LOAD MAP: ", nextMapToLoad, " TRYING TO LOAD: ", Quoted(nextMap));
  if (!NetworkManager::IsPlayableMap(nextMap))
    return Log::WarnOnce("ignored: a next map that this game doesn't have: ", Quoted(nextMap));
  if (!matchFinished) {
    Log::WarnOnce("GAME BUGGED --  SHOULD BE ON ROUND END SCREEN");
    if (MatchInProgress()) return;  // nobody loses the match for it; else this machine has missed the end
  }
  nextMapToLoad = std::move(nextMap);
  goingToLoadNextMap = true;
  Log::Info("RpcLoadNextMap ", nextMapToLoad);
  RoomState::Set(&RoomState::Map, nextMapToLoad);
  RoomState::Set(&RoomState::CurrentRound, 0);
  // What quicker machines say about the next map must wait until it is here too. If this one
  // has just hung, some of that has arrived already, and is next in line.
  Log::Info("DISABLE MESSAGE QUEUE ", Clock::Now());
  RoomClient::Pause();
  After(SecondsToLoad, &MatchManager::LoadNextMap);
}

void MatchManager::LoadNextMap() {
  for (Player* robot : Players::All()) robot->health = 0;
  if (NetworkManager::Instance) NetworkManager::Instance->LoadNextMap(nextMapToLoad);
}
