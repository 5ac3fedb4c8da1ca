#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "room/room_state.h"
#include "tuning/gamemodes.h"

// A start that is further off than this is the wait for players, a nearer one the countdown.
constexpr double LongestCountdown = 100;

static double SecondsToStart() {
  return RoomState::Current().MatchStartTime - RoomClient::Time();
}

bool MatchManager::HardcoreMode() {
  return RoomState::Current().HardcoreMode;
}

bool MatchManager::InRankedGame() {
  return RoomState::Current().IsRanked();
}

bool MatchManager::InPrivateRoom() {
  return RoomState::Current().IsPrivate();
}

bool MatchManager::MatchInProgress() {
  return Instance && RoomState::Current().MatchInProgress;
}

bool MatchManager::MatchStartingSoon() {
  return Instance && RoomClient::InRoom() && SecondsToStart() > 0;
}

bool MatchManager::Warmup() {
  return MatchStartingSoon() && SecondsToStart() > LongestCountdown;
}

bool MatchManager::MayComeIn() {
  return Gamemodes::CurrentGamemode().canRespawn || MatchStartingSoon() || !MatchInProgress();
}

int MatchManager::PlayersNeeded() {
  return InRankedGame() ? 4 : 2;
}

bool MatchManager::FreezeMovement() {
  return MatchStartingSoon() && !Warmup();
}

bool MatchManager::ShootingDisabled() {
  return (Instance && Instance->matchFinished) || FreezeMovement();
}

float MatchManager::TimeSinceMatchStart() {
  return static_cast<float>(-SecondsToStart());
}
