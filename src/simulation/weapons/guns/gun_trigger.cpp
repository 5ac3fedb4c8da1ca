// When a gun fires: its rate, bursts, charging up, and all that holds it back.
#include "base/clock.h"
#include "base/easing.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/weapon.h"
#include "core/screen_state.h"
#include "input/pilot.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/gun_sounds.h"
#include "weapons/guns/recoil_recording.h"

namespace {
// Shots leave in whole frames. Counting on from when one was due keeps the rate the same at any frame rate.
float CountedFrom(float due) {
  return Clock::Since(due) <= Clock::FrameTime() ? due : Clock::Now();
}

float BurstInterval(const Weapon& weapon) {
  return 60 / std::max(weapon.rpmInBurst, weapon.RPM);
}

// A fist or blade holds the other guns still for a moment.
bool HasJustStruck(const Player& robot) {
  constexpr float Calm = .25f;
  return std::ranges::any_of(robot.carGuns, [](const CarGun* gun) {
    return gun->weapon->punch && Clock::Since(gun->timeLastShot) <= Calm;
  });
}
}  // namespace

void CarGun::ControlFire() {
  if (IsControlledByPilot())
    FollowPilot();
  else if (player->IsSimulatedHere())
    FollowShootingFlag();
  else
    FollowOwner();
}

void CarGun::FollowPilot() {
  constexpr float EarlyEnough = .03f, CalmAfterRespawn = .5f;
  const float untilNext = ShotInterval() - Clock::Since(timeLastShotFullBurst);
  const int shotsBefore = shotCount;
  if (recharging || overheated) {
    LetGo();
  } else if (IsHeldBack()) {
    HoldBurst();
  } else if (!ContinueBurst() &&
             (shootAtNextChance || isChargingUp || Pilot::Current().PullsTrigger(weapon->semiAuto))) {
    // A pull that comes a little early is not lost.
    const bool mayFire = untilNext <= 0 && Clock::Since(player->timeLastRespawned) > CalmAfterRespawn &&
                         !HasJustStruck(*player);
    shootAtNextChance = !mayFire && untilNext <= EarlyEnough;
    if (mayFire && FinishCharging()) StartShot();
  }

  if (shotCount != shotsBefore) {
    player->shooting = true;
    RecoilRecording::Shot(*this);
    if (CarSmoothFollow::Instance && !RecoilRecording::IsMaking(*this))
      CarSmoothFollow::Instance->Shot(*weapon);
  } else if (untilNext < 0 && std::exchange(player->shooting, false)) {
    timeLastWasShooting = Clock::Now();
    RecoilRecording::BurstEnded(*this);
  }
}

void CarGun::FollowShootingFlag() {
  const bool isReal = !player->isCustomizationPlayer;
  if (isReal && (recharging || overheated))
    LetGo();
  else if (isReal && (!player->MayAttack() || IsBeingSwitchedTo()))
    HoldBurst();
  else if (!ContinueBurst() && player->shooting && Clock::Since(timeLastShotFullBurst) >= ShotInterval())
    StartShot();
}

// States bring their shots in clumps. These leave in the gun's rhythm, a little faster so as to catch up.
void CarGun::FollowOwner() {
  constexpr float Haste = .9f;
  const float spacing = Haste * std::min(ShotInterval(), BurstInterval(*weapon));
  if (shotsOwed == 0 || Clock::Since(timeLastShotFullBurst) < spacing) return;
  shotsOwed--;
  timeLastShotFullBurst = CountedFrom(timeLastShotFullBurst + spacing);
  Shoot();
}

void CarGun::TakeOwnersShotCount(std::uint8_t count) {
  constexpr int MostOwed = 6;  // after a long silence the rest is old news
  if (ownersShotCount) shotsOwed = std::min(shotsOwed + std::uint8_t(count - *ownersShotCount), MostOwed);
  ownersShotCount = count;
}

// The shots of another machine's gun come unevenly, so its trigger bridges the gaps.
bool CarGun::IsFiringSteadily() const {
  return Clock::Since(timeLastShot) <= ShotInterval() + 2 * Clock::FrameTime() ||
         (!player->IsSimulatedHere() && player->shooting && player->IsAlive() && IsActiveGun());
}

// The pause after a slow gun's shot is the price of its damage, and another gun is no way round it. A quicker
// one may fire after half of it, but then the slow gun needs twice as long.
bool CarGun::IsBeingSwitchedTo() const {
  const float interval = ShotInterval(), sinceOwnShot = Clock::Since(timeLastShotFullBurst);
  const auto holdsThisBack = [&](const CarGun* gun) {
    if (gun == this || gun->weapon->punch) return false;
    const float pause = gun->ShotInterval(), sinceShot = Clock::Since(gun->timeLastShotFullBurst);
    return sinceShot < Clamp(interval, pause / 2, pause) ||
           (sinceShot < sinceOwnShot && sinceOwnShot < 2 * interval);
  };
  return Clock::Since(player->timeLastSwitchedWeapons) <=
             weapon->switchWeaponTime * player->statsChange.switchWeaponTimeMultiplier ||
         std::ranges::any_of(player->carGuns, holdsThisBack);
}

bool CarGun::IsHeldBack() const {
  return !player->MayAttack() || player->InSpawnBox() || IsBeingSwitchedTo() || ScreenState::Current().paused;
}

// Begins where it has not begun, and says whether the shot may leave.
bool CarGun::FinishCharging() {
  if (weapon->chargeUpDelay <= 0) return true;
  if (!std::exchange(isChargingUp, true)) {
    timeToShootOnceChargeUpFinished =
        CountedFrom(timeLastShotFullBurst + ShotInterval()) + weapon->chargeUpDelay;
    if (sounds) sounds->Play(weapon->chargeUpSound);
  }
  isChargingUp = Clock::Now() < timeToShootOnceChargeUpFinished;
  return !isChargingUp;
}

void CarGun::StartShot() {
  const float due = std::max(timeLastShotFullBurst + ShotInterval(), timeToShootOnceChargeUpFinished);
  if (!Shoot()) return;
  timeLastShotFullBurst = CountedFrom(due);
  shotsLeftInBurst = std::max(0, weapon->shotsPerBurst - 1);
  timeOfNextInBurst = timeLastShotFullBurst + BurstInterval(*weapon);
}

// Says whether a burst is running.
bool CarGun::ContinueBurst() {
  if (shotsLeftInBurst == 0) return false;
  if (Clock::Now() < timeOfNextInBurst) return true;
  shotsLeftInBurst--;
  timeOfNextInBurst += BurstInterval(*weapon);
  Shoot();
  return true;
}

// It goes on afterwards. Of the shots that fell due meanwhile it still owes one.
void CarGun::HoldBurst() {
  const float interval = BurstInterval(*weapon);
  for (; shotsLeftInBurst > 1 && Clock::Now() >= timeOfNextInBurst + interval; shotsLeftInBurst--)
    timeOfNextInBurst += interval;
}

void CarGun::LetGo() {
  shootAtNextChance = isChargingUp = false;
  shotsLeftInBurst = 0;
  if (IsActiveGun() && player->IsAlive()) return;  // what its owner fired before a reload is still to be seen
  shotsOwed = 0;
  ownersShotCount.reset();
  if (IsActiveGun() && IsControlledByPilot()) player->shooting = false;
}
