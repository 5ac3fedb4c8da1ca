/*
 * Each frame finds the unsettled point around the active robot and how its team stands there. If
 * that robot is this machine's own and alive, it earns ticks while capturing, and a further reward
 * once a point it was taking is captured. One timestamp paces the ticks and is renewed by both
 * rewards.
 */
#include "match/capturing.h"

#include "base/clock.h"
#include "match/conquest_point.h"
#include "match/match_manager.h"
#include "objects/component_entry.h"
#include "player/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

COMPONENT(Capturing);

static CaptureStage StageFor(const ConquestPoint& point, int team) {
  constexpr float AsGoodAsTaken = 0.02f;
  // Team 1 holds the point from above 0.98, team 0 from below 0.02.
  if (std::fabs(point.ownerTeamValue - static_cast<float>(team)) < AsGoodAsTaken)
    return CaptureStage::Captured;
  // Equal numbers count as contested.
  return point.InRadius(team) > point.InRadius(1 - team) ? CaptureStage::Capturing : CaptureStage::Contested;
}

static ConquestPoint* PointAround(const Player& robot) {
  if (!robot.IsAlive() || !MatchManager::MatchInProgress()) return nullptr;
  for (ConquestPoint* point : MatchManager::Instance->conquestPoints)
    if (point->PlayerInRadius(robot) && !point->IsSettled()) return point;
  return nullptr;
}

void Capturing::Created() {
  Instance = this;
}

void Capturing::Update() {
  Player* robot = Player::ActivePlayer();
  // Emptied first, so that any early return below forgets the point and a capture is paid once.
  const Ref<ConquestPoint> wasBeingTaken = std::exchange(beingTaken, nullptr);
  point = robot ? PointAround(*robot) : nullptr;
  if (point) stage = StageFor(*point, robot->team);
  if (!robot || !robot->isMine || !robot->IsAlive()) return;

  // Asked of the point itself: a crowd may settle it from one check to the next.
  if (wasBeingTaken && StageFor(*wasBeingTaken, robot->team) == CaptureStage::Captured) EarnCapture(*robot);
  if (!point || stage != CaptureStage::Capturing) return;
  // A point that its own team still owns brings ticks but no capture reward.
  if (point->OwnerTeam != robot->team) beingTaken = point;
  EarnTick(*robot);
}

void Capturing::EarnTick(Player& robot) {
  constexpr float Interval = 0.7f, LongestBreak = 1.5f;
  const float since = Clock::Now() - timeLastReceivedConquestPoints;
  if (since < Interval) return;
  const int points = GameSettings::General().pointsPerCaptureTick;
  // At 10 points a tick, a second one after 1 second shows 20; after 2 seconds the sum starts
  // again at 10.
  capturingPointsForFeed = points + (since > LongestBreak ? 0 : capturingPointsForFeed);
  timeLastReceivedConquestPoints = Clock::Now();
  robot.PublishScore(robot.score + points);
  robot.TallyPoints("objective", points);
  tickEarned.Raise(points, capturingPointsForFeed);
}

void Capturing::EarnCapture(Player& robot) {
  const int points = GameSettings::General().pointsForCapturing;
  // Holds back the next tick too, even one due in this same frame.
  timeLastReceivedConquestPoints = Clock::Now();
  robot.PublishScore(robot.score + points);
  robot.TallyPoints("objective", points);
  captureEarned.Raise(points);
}
