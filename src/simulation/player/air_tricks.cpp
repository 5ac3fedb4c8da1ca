// Points for spins in the air, and for staying up there.
#include "base/clock.h"
#include "base/easing.h"
#include "base/text.h"
#include "physics/rigid_body.h"
#include "player/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

// Each further spin of one flight pays more, in whole tens.
static int PointsForSpin(int count) {
  // Rounding happens between the division and the multiplication by 10, which gives the whole
  // tens. With pointsFor360 at 50, the first spin pays 50, the second 2^0.65 * 5 = 7.8, so 80, and
  // the third 100.
  return 10 * static_cast<int>(Round(std::pow(count, 0.65f) * GameSettings::General().pointsFor360 / 10));
}

void Player::UngroundedNow() {
  startYAngleWhenComingOffGround = EulerOf(rigidbody->Exact().rotation).y;
  completedHalf360 = false;
  current360count = 0;
}

void Player::CountSpins() {
  constexpr float HalfWayRound = 135, BackAgain = 20;
  const float away =
      std::fabs(WrapAngle(startYAngleWhenComingOffGround - EulerOf(rigidbody->Exact().rotation).y));
  // A spin is counted in two steps: the heading must first be more than 135 degrees away from
  // where it was at take-off, then come back within 20. Swaying about the start therefore pays
  // nothing.
  if (away > HalfWayRound) completedHalf360 = true;
  if (!completedHalf360 || away >= BackAgain) return;
  completedHalf360 = false;
  current360count++;
  AwardPoints(Text("MID-AIR 360 (", current360count, "X)"), PointsForSpin(current360count));
}

void Player::RewardAirTricks() {
  constexpr float LongFlight = 5, SecondsBetweenAwards = 1;
  if (HasGroundAnimation() || !IsAlive()) return;
  if (!flying) CountSpins();
  if (airTime <= LongFlight || Clock::Now() - timeLastAwardedAirTime < SecondsBetweenAwards) return;
  timeLastAwardedAirTime = Clock::Now();
  AwardPoints("AIRTIME BONUS", GameSettings::General().pointsForAirtime);
}
