// Where and when the person at this machine wants to come in, and on which side.
#include "base/clock.h"
#include "catalogue/saved_loadout.h"
#include "core/colors.h"
#include "core/notices.h"
#include "core/session.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "player/team_switch.h"
#include "robot/player.h"

namespace {
constexpr float LeastTimeBetweenRequests = 0.3f;
constexpr int FirstBase = -1;

bool IsHeldBy(int pointID, int team) {
  // The base, -1, counts as held by nobody here, so callers have to test for it themselves.
  return pointID >= 0 && MatchManager::Instance &&
         MatchManager::Instance->SpawnsAtConquestPoint(pointID, team);
}
}  // namespace

void Pilot::SelectConquestPointToSpawn(int pointID) {
  const Player* robot = Player::LocalPlayer;
  if (!robot) return;
  // A base or a point that the own side holds is taken. A refused point leaves the earlier choice
  // standing, unless that has been lost too; then it falls back to the base.
  if (pointID < 0 || IsHeldBy(pointID, robot->team))
    selectedPointID = pointID;
  else if (!IsHeldBy(selectedPointID, robot->team))
    selectedPointID = FirstBase;
}

void Pilot::RequestRespawn() {
  if (Clock::Since(timeLastRequestRespawn) >= LeastTimeBetweenRequests) RequestRespawnNoDelay();
}

void Pilot::RequestRespawnNoDelay() {
  Player* robot = Player::LocalPlayer;
  if (!robot || !MatchManager::MayComeIn()) return;
  timeLastRequestRespawn = Clock::Now();
  robot->Publish({{"color", Colors::RGBToHex(SavedLoadout::PaintForTeam(robot->team))}});
  // The chosen point may have been lost since it was selected. Selecting it again swaps it for the
  // base before the request goes out.
  SelectConquestPointToSpawn(selectedPointID);
  robot->RequestRespawnToMasterClient(selectedPointID);
}

void Pilot::Respawn() {
  Player* robot = Player::LocalPlayer;
  if (robot && !Session::Current().inTutorial) robot->GiveUp(*robot);
}

// Nobody dies in the tutorial.
void Pilot::BringBack() {
  if (Session::Current().inTutorial)
    Player::LocalPlayer->RespawnThisPlayer(false, -1);
  else
    Respawn();
}

bool Pilot::TrySwitchTeams() {
  Player* robot = Player::LocalPlayer;
  // Without a robot there is nothing to switch, which counts as success.
  if (!robot) return true;
  if (const char* refusal = WhyNoTeamSwitch(*robot)) {
    Notices::chatLine.Raise(refusal);
    return false;
  }
  // Must come before the subtraction below, which only swaps sides 0 and 1.
  if (robot->team == NoTeam) return true;
  robot->PublishTeam(1 - robot->team);
  TradeSidesWithBot(*robot);
  // Respawn does nothing in the tutorial, so there the robot lives on after the switch.
  if (robot->IsAlive()) Respawn();
  return true;
}
