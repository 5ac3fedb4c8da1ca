#include "player/team_switch.h"

#include "base/clock.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

static long SizeOf(int team) {
  return std::ranges::count(Players::All(), team, &Player::team);
}

static long LeadOf(int team) {
  return SizeOf(team) - SizeOf(1 - team);
}

// Offline, a bot goes the other way.
static bool WouldLeaveNoEnemy(const Player& robot) {
  return !RoomClient::IsOffline() && SizeOf(robot.team) == 1 && SizeOf(1 - robot.team) > 0;
}

const char* WhyNoTeamSwitch(const Player& robot) {
  if (MatchManager::InRankedGame()) return "Cannot switch teams in ranked mode";
  if (robot.team == NoTeam) return nullptr;
  const float pause = GameSettings::General().switchTeamsCooldown;
  if (robot.hasSpawnedForFirstTime &&
      (Clock::Since(robot.timeLastSwitchedTeams) < pause || MatchManager::IsNearlyDecided()))
    return "You must wait before switching teams again";
  return LeadOf(robot.team) < 0 || WouldLeaveNoEnemy(robot) ? "Cannot switch teams: Teams unbalanced"
                                                            : nullptr;
}

void TradeSidesWithBot(const Player& newcomer) {
  const bool canComeBack = Gamemodes::CurrentGamemode().canRespawn || MatchManager::MatchStartingSoon();
  if (!RoomClient::IsOffline() || !Gamemodes::HasEvenTeams() || !canComeBack || LeadOf(newcomer.team) < 2)
    return;
  Player* weakest = nullptr;
  for (Player* bot : Players::All())
    if (bot != &newcomer && bot->team == newcomer.team && (!weakest || bot->score < weakest->score))
      weakest = bot;
  weakest->PublishTeam(1 - newcomer.team);
  // It must not change its colours in the midst of its old side.
  MatchManager::TakeOut(*weakest);
}
