// Points for spins in the air, and for staying up there. The owner tells of them, and the master pays for
// those that fit the flight that it has seen.
#include "base/clock.h"
#include "base/easing.h"
#include "base/text.h"
#include "language/language_manager.h"
#include "network/rooms/network_view.h"
#include "objects/layers.h"
#include "physics/cast.h"
#include "physics/rigid_body.h"
#include "player/network/lag_allowance.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
constexpr float HalfWayRound = 135, LongFlight = 5, SecondsBetweenAwards = 1, RestAfterSpin = 15;

// Each further spin of one flight pays more, in whole tens.
int PointsForStunt(int spinCount) {
  const GameGeneralSettings& general = GameSettings::General();
  if (spinCount == 0) return general.pointsForAirtime;
  return 10 * static_cast<int>(Round(std::pow(spinCount, 0.65f) * general.pointsFor360 / 10));
}

float YawOf(const Player& robot) {
  return EulerOf(robot.rigidbody->Exact().rotation).y;
}

// Head over heels, its heading leaps round by itself.
bool IsOnItsHead(const Player& robot) {
  return (robot.rigidbody->Exact().rotation * Up).y < 0;
}

bool IsAloft(const Player& robot) {
  constexpr float Clearance = 0.4f;
  return robot.IsOnMap() && !robot.flying &&
         !CastRay({robot.BaseOfWheelPosition() + Up, -Up}, 1 + Clearance,
                  {.layers = Layers::Mask({"Default"})});
}

// After a rest, as the most of the match, or as the next of the same leap. Else hopping in circles would pay
// more than any fight.
bool IsSpinDue(Player& robot, int spinCount, int& paidInLeap) {
  // The master may have heard late of the last one, and what the owner was shown must be paid.
  const float rest = RestAfterSpin - (robot.IsSimulatedHere() ? 0 : LongestLag);
  const bool goesOn = paidInLeap > 0 && spinCount == paidInLeap + 1;
  if (!goesOn && Clock::Since(robot.timeLastPaidSpin) < rest && spinCount <= robot.mostSpinsPaid)
    return false;
  paidInLeap = spinCount;
  robot.timeLastPaidSpin = Clock::Now();
  robot.mostSpinsPaid = std::max(robot.mostSpinsPaid, spinCount);
  return true;
}

// One that is believed is booked, so that the same turn or second isn't paid twice.
bool BelieveStunt(Player& robot, int spinCount) {
  SeenFlight& flight = robot.seenFlight;
  if (spinCount < 0 || Clock::Since(flight.timeLastAloft) > LongestLag) return false;
  if (spinCount == 0) {
    const float due = std::max(robot.timeLastAwardedAirTime + SecondsBetweenAwards,
                               std::max(flight.timeTookOff + LongFlight, Clock::Now()) - LongestLag);
    if (Clock::Now() < due) return false;
    robot.timeLastAwardedAirTime = due;
    return true;
  }
  const float seenOfLast = flight.degreesTurned - 360 * static_cast<float>(spinCount - 1);
  if (seenOfLast < HalfWayRound || !IsSpinDue(robot, spinCount, flight.spinsPaid)) return false;
  flight.degreesTurned -= std::max(0.f, seenOfLast - 2 * HalfWayRound);  // what was too much is no next turn
  return true;
}
}  // namespace

void Player::UngroundedNow() {
  startYAngleWhenComingOffGround = YawOf(*this);
  completedHalf360 = hasTumbled = false;
  current360count = spinsPaid = 0;
}

void Player::CountSpins() {
  constexpr float BackAgain = 20;
  hasTumbled = hasTumbled || IsOnItsHead(*this);
  if (hasTumbled) return;
  const float away = std::fabs(NormalizeAngle(startYAngleWhenComingOffGround - YawOf(*this)));
  if (away > HalfWayRound) completedHalf360 = true;
  if (!completedHalf360 || away >= BackAgain) return;
  completedHalf360 = false;
  current360count++;
  if (IsSpinDue(*this, current360count, spinsPaid))
    ClaimStunt(Translate("MID-AIR 360 ([x]X)", Text(current360count)), current360count);
}

void Player::RewardAirTricks() {
  if (HasGroundAnimation() || !IsAlive()) return;
  if (!flying) CountSpins();
  if (airTime <= LongFlight || Clock::Since(timeLastAwardedAirTime) < SecondsBetweenAwards) return;
  timeLastAwardedAirTime = Clock::Now();
  ClaimStunt(Translate("AIRTIME BONUS"), 0);
}

void Player::ClaimStunt(std::string reason, int spinCount) {
  AwardPoints({std::move(reason), PointsForStunt(spinCount)});
  if (IsInRoom() && !IsMasterClient()) view->Call<&Player::RpcDidStunt>(To::Master, spinCount);
}

void Player::WatchForStunts() {
  if (IsSimulatedHere()) return;
  const float yaw = YawOf(*this), turn = NormalizeAngle(yaw - std::exchange(seenFlight.yaw, yaw));
  if (!IsAloft(*this)) return;
  if (Clock::Since(seenFlight.timeLastAloft) > LongestLag)
    seenFlight = {.timeTookOff = Clock::Now(), .yaw = yaw};
  seenFlight.timeLastAloft = Clock::Now();
  seenFlight.hasTumbled = seenFlight.hasTumbled || IsOnItsHead(*this);
  if (!seenFlight.hasTumbled) seenFlight.degreesTurned += std::fabs(turn);
}

void Player::RpcDidStunt(int spinCount) {
  if (BelieveStunt(*this, spinCount)) AddScore(PointsForStunt(spinCount));
}
