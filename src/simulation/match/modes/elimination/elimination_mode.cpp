// One life a round. Who takes a place brings back the fallen of its side.
#include "catalogue/points_type.h"
#include "match/match_manager.h"
#include "match/modes/match_mode.h"
#include "match/points/capturing.h"
#include "match/points/conquest_point.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "room/players.h"

class EliminationMode : public MatchMode {
  MEMBERS(EliminationMode);

 private:
  // Sets up the one rule that differs from an ordinary round: the master watches for points
  // changing owner.
  void Created() override;
  bool WaitsForPlayers() const override { return true; }
  bool LinesUp(Player& robot, float seconds) override;
  void RoundOpens() override { MatchManager::Instance->RespawnEveryone(); }
  static void BringBackTeammates(const ConquestPoint& point);
};

MATCH_MODE(Elimination);

// Before the match nobody is out, and some still choose their side or robot.
void EliminationMode::Created() {
  ConquestPoint::ownerChanged.Subscribe(*this, [](ConquestPoint& point, int before) {
    // Only a change from nobody to a side counts. A point that falls back to nobody brings no one
    // back.
    const bool isTaken = before == NoTeam && point.OwnerTeam != NoTeam;
    if (IsMasterClient() && isTaken && !MatchManager::MatchStartingSoon()) BringBackTeammates(point);
  });
}

// Everybody chooses a place anew, unless they have just done so.
bool EliminationMode::LinesUp(Player& robot, float seconds) {
  constexpr float Imminent = 50;
  // Offline, a robot that is alive with 50 seconds or fewer to go stays as it stands. True is
  // returned either way, so nobody comes in by itself.
  if (seconds <= Imminent && robot.IsAlive() && RoomClient::IsOffline()) return true;
  MatchManager::TakeOut(robot);
  robot.view->Call<&Player::RpcShowSpawnScreen>(To::All);
  return true;
}

void EliminationMode::BringBackTeammates(const ConquestPoint& point) {
  constexpr int PointsForEach = 100;
  // Gathered before the first respawn is asked for, so the list can't change while the fallen are
  // brought back.
  std::vector<Player*> capturers;
  for (Player* robot : Players::All())
    if (point.Counts(*robot)) capturers.push_back(robot);
  for (Player* robot : Players::All()) {
    if (robot->team != point.OwnerTeam) continue;
    // Sent ahead of the check for life, so the living of that side get the news too.
    MatchManager::Instance->CallMember<&MatchManager::RpcAnnouncement>(
        robot->playerID, int(AnnouncementType::TeammatesRespawned), point.pointID);
    if (robot->IsAlive()) continue;
    robot->RequestRespawnToMasterClient(point.pointID);
    // Everyone on the list is paid once for each fallen teammate: with three fallen, each capturer
    // gets 300 points.
    for (Player* capturer : capturers) {
      capturer->view->Call<&Player::RpcGotPoints>(To::Owner, int(PointsType::TeammateRespawned),
                                                  PointsForEach);
      PayForObjective(*capturer, PointsForEach);
    }
  }
}
