// A robot's side, and what follows from it.
#include "base/clock.h"
#include "core/colors.h"
#include "match/match_manager.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/gamemodes.h"

constexpr Vector3 Nowhere{0, -10000, 0};

void Player::PublishTeam(int newTeam) {
  // An owner who is just arriving or leaving has no properties; the master tries again in the next frame.
  if (IsInRoom() && (!OwnerMember() || !(isMine || IsMasterClient()))) return;
  team = newTeam;
  refreshTeam = true;
  Publish({{"team", newTeam}});
}

bool Player::SameTeamAs(const Player& other) const {
  return playerID == other.playerID || (team == other.team && Gamemodes::TwoTeams());
}

static Vector3 BaseOf(int team) {
  const MatchManager* match = MatchManager::Instance;
  if (!match || team == NoTeam || !Gamemodes::TwoTeams() || match->teamCenters[team].empty()) return Nowhere;
  return match->teamCenters[team].front();
}

void Player::RefreshTeamNow() {
  refreshTeam = false;
  const int before = std::exchange(lastRefreshedTeam, team);
  // Being given a first side is no switch, or nobody could choose the other one for a minute.
  if (team != before && before != NoTeam) timeLastSwitchedTeams = Clock::Now();
  teamCenter = BaseOf(team);
  if (isMine) Colors::SetLocalTeam(team);

  SameTeamAsLocalPlayer = LocalPlayer && SameTeamAs(*LocalPlayer);
  for (Player* robot : Players::All()) {
    robot->SameTeamAsLocalPlayer = LocalPlayer && robot->SameTeamAs(*LocalPlayer);
    robot->UpdatePlayerLists();
  }
  if (team != before) teamChanged.Raise(*this);
}

void Player::UpdatePlayerLists() {
  teamList.clear();
  enemyList.clear();
  for (Player* robot : Players::All()) (SameTeamAs(*robot) ? teamList : enemyList).push_back(robot);
}
