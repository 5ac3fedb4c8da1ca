#include "match/points/capturing.h"

#include "base/clock.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

COMPONENT(Capturing);

static CaptureStage StageFor(const ConquestPoint& point, int team) {
  constexpr float AsGoodAsTaken = 0.02f;
  if (std::fabs(point.ownerTeamValue - static_cast<float>(team)) < AsGoodAsTaken)
    return CaptureStage::Captured;
  return point.InRadius(team) > point.InRadius(1 - team) ? CaptureStage::Capturing : CaptureStage::Contested;
}

static ConquestPoint* PointAround(const Player& robot) {
  if (!robot.IsOnMap() || !MatchManager::MatchInProgress()) return nullptr;
  for (ConquestPoint* point : MatchManager::Instance->conquestPoints)
    if (point->PlayerInRadius(robot) && !point->IsSettled()) return point;
  return nullptr;
}

// For kills a bot has a flat sum, but a side lives off what all of it do for it.
void PayForObjective(Player& robot, int points) {
  robot.IsBot() ? robot.SetScore(robot.score + points) : robot.AddScore(points);
}

void Capturing::Created() {
  Instance = this;
}

void Capturing::Update() {
  const Player* watched = Player::ActivePlayer();
  point = watched ? PointAround(*watched) : nullptr;
  // Who has just driven in isn't counted yet, which is no contest.
  if (point && point->teamZeroInRadius + point->teamOneInRadius == 0) point = nullptr;
  if (point) stage = StageFor(*point, watched->team);
  // Also where nothing is paid or shown, so that a new master finds every capture half way.
  for (Player* robot : Players::All()) Reward(*robot, efforts[robot->playerID]);
}

void Capturing::Reward(Player& robot, Effort& effort) {
  const Ref<ConquestPoint> wasBeingTaken = std::exchange(effort.beingTaken, nullptr);
  if (!robot.IsOnMap()) return;
  // Asked of the point itself: a crowd may settle it from one check to the next.
  if (wasBeingTaken && StageFor(*wasBeingTaken, robot.team) == CaptureStage::Captured)
    EarnCapture(robot, effort);
  ConquestPoint* around = PointAround(robot);
  if (!around || StageFor(*around, robot.team) != CaptureStage::Capturing) return;
  if (around->OwnerTeam != robot.team) effort.beingTaken = around;
  EarnTick(robot, effort);
}

void Capturing::EarnTick(Player& robot, Effort& effort) {
  constexpr float Interval = 0.7f, LongestBreak = 1.5f;
  const float since = Clock::Since(effort.timeLastReceivedConquestPoints);
  if (since < Interval) return;
  const int points = GameSettings::General().pointsPerCaptureTick;
  effort.capturingPointsForFeed = points + (since > LongestBreak ? 0 : effort.capturingPointsForFeed);
  effort.timeLastReceivedConquestPoints = Clock::Now();
  PayForObjective(robot, points);
  robot.TallyPoints("objective", points);
  if (robot.isMine) tickEarned.Raise(points, effort.capturingPointsForFeed);
}

void Capturing::EarnCapture(Player& robot, Effort& effort) {
  const int points = GameSettings::General().pointsForCapturing;
  effort.timeLastReceivedConquestPoints = Clock::Now();
  PayForObjective(robot, points);
  robot.TallyPoints("objective", points);
  if (robot.isMine) captureEarned.Raise(points);
}
