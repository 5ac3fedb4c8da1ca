#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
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

bool MatchManager::IsNearGoal() {
  constexpr float Share = 0.9f;
  const RoomState& room = RoomState::Current();
  const auto goal = static_cast<float>(room.PointsToWin);
  const float close = std::min(Share * goal, goal - 1);  // few rounds or flags win a match, and the next may
  return MatchInProgress() && std::max(room.TeamZeroKills, room.TeamOneKills) >= close;
}

// From then on everybody stays on their side. Or whoever is about to lose would come over to the winners, and
// be paid for their win, and whoever is moved away from them would lose it.
bool MatchManager::IsNearlyDecided() {
  const RoomState& room = RoomState::Current();
  const bool isLastRound = room.CurrentRound + 1 >= Gamemodes::CurrentGamemode().roundCount;
  const bool isNearEnd = isLastRound && room.TimeRemaining < GameSettings::General().switchTeamsCooldown;
  return MatchInProgress() && (isNearEnd || IsNearGoal());
}

bool MatchManager::MatchStartingSoon() {
  return Instance && RoomClient::InRoom() && SecondsToStart() > 0;
}

bool MatchManager::Warmup() {
  return MatchStartingSoon() && SecondsToStart() > LongestCountdown;
}

bool MatchManager::MayComeIn() {
  return Gamemodes::CurrentGamemode().canRespawn || MatchStartingSoon() ||
         !(MatchInProgress() || (Instance && Instance->matchFinished));
}

// With one life each, only those count who have come in.
int MatchManager::PlayersReady() {
  const auto robots = Players::All();
  return static_cast<int>(InRankedGame() ? std::ssize(robots)
                                         : std::ranges::count_if(robots, &Player::IsAlive));
}

int MatchManager::PlayersNeeded() {
  return InRankedGame() ? 4 : 2;
}

bool MatchManager::FreezeMovement() {
  return MatchStartingSoon() && !Warmup();
}

bool MatchManager::ShootingDisabled() {
  return IsDecided() || FreezeMovement();
}

bool MatchManager::IsDecided() {
  return Instance && Instance->matchFinished;
}

float MatchManager::TimeSinceMatchStart() {
  return static_cast<float>(-SecondsToStart());
}
