#include "player/team_switch.h"

#include "base/clock.h"
#include "match/match_manager.h"
#include "matchmaking/network_manager.h"
#include "player/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

const char* WhyNoTeamSwitch(const Player& robot) {
  if (MatchManager::InRankedGame()) return "Cannot switch teams in ranked mode";
  if (robot.team == NoTeam) return nullptr;
  if (robot.hasSpawnedForFirstTime &&
      Clock::Now() - robot.timeLastSwitchedTeams < GameSettings::General().switchTeamsCooldown)
    return "You must wait before switching teams again";
  const auto sizeOf = [](int team) {
    return std::ranges::count(NetworkManager::Players(), team, &Player::team);
  };
  return sizeOf(robot.team) < sizeOf(1 - robot.team) ? "Cannot switch teams: Teams unbalanced" : nullptr;
}
