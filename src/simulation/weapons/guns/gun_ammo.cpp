// What a shot costs: a gun either empties its charge and reloads, or heats up and cools down.
#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/movement.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "match/modes/match_mode.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/gun_sounds.h"

// In such modes Recharge refuses to start and MindsAmmo is false.
static bool HasEndlessCharges() {
  return MatchMode::Current().FindsParts();
}

void CarGun::FillAmmo() {
  // The store is counted in shots, not charges: 3 charges of 30 make 90.
  shotsStored = weapon->chargesToStartWith * ShotsPerCharge();
}

void CarGun::PickedUpCharges(int chargeCount) {
  // The starting stock is also the limit: with 80 of 90 left, a charge of 30 brings it to 90, and
  // the rest is lost.
  shotsStored =
      std::min(shotsStored + chargeCount * ShotsPerCharge(), weapon->chargesToStartWith * ShotsPerCharge());
}

// May be called at any time: it does nothing during a reload, with a full charge, or for a gun
// that heats up instead.
void CarGun::Recharge() {
  if (recharging || !weapon->usesReload() || shotsRemainingInCharge >= ShotsPerCharge() ||
      HasEndlessCharges())
    return;
  LetGo();
  recharging = true;
  timeLastStartedRecharge = Clock::Now();
  timeRechargeWillFinish = Clock::Now() + ReloadTime();
  if (sounds) sounds->Play(weapon->reloadSound);
  // Its owner's word that the reload is over may come before this machine's watch says so.
  if (!player->IsSimulatedHere()) shotsRemainingInCharge = ShotsPerCharge();
}

// Called by KeepAmmoAndHeat when the time is up. It fills the charge and leaves shotsStored alone.
void CarGun::RechargeNow() {
  shotsRemainingInCharge = ShotsPerCharge();
  recharging = false;
}

void CarGun::CancelRecharge() {
  recharging = false;
}

float CarGun::RechargeShare() const {
  return recharging ? ShareOf(Clock::Now(), timeLastStartedRecharge, timeRechargeWillFinish) : 0;
}

// Can go slightly above 1, since PayForShot lets heat reach the limit rounded up: 8 over a limit
// of 7.5 is about 1.07.
float CarGun::HeatShare() const {
  return weapon->usesReload() ? 0 : currentOverheatValue / ShotsBeforeOverheat();
}

// Another machine's gun is stopped over there.
bool CarGun::MindsAmmo() const {
  return weapon->usesReload() && !weapon->closeRangeDamage && player->IsSimulatedHere() &&
         !player->isCustomizationPlayer && !HasEndlessCharges();
}

void CarGun::PayForShot() {
  if (!weapon->usesReload()) {
    // Each shot adds one unit of heat. With a limit of 7.5 the eighth shot brings 8 and overheats
    // the gun.
    currentOverheatValue = std::min(currentOverheatValue + 1, std::ceil(ShotsBeforeOverheat()));
    if (currentOverheatValue >= ShotsBeforeOverheat()) overheated = true;
  } else if (!weapon->punch && !player->isCustomizationPlayer) {
    // Guns elsewhere count down too, but MindsAmmo keeps them from starting a reload here.
    shotsRemainingInCharge = std::max(0, shotsRemainingInCharge - 1);
    if (shotsRemainingInCharge == 0 && MindsAmmo()) Recharge();
  }
}

void CarGun::KeepAmmoAndHeat() {
  constexpr float ShownRate = 20, PauseBeforeCooling = .1f;
  const float now = Clock::Now(), seconds = Clock::FrameTime();
  if (recharging && now >= timeRechargeWillFinish) RechargeNow();

  currentOverheatValueSmooth = Damp(currentOverheatValueSmooth, currentOverheatValue, ShownRate, seconds);
  const bool isCold = currentOverheatValue <= 0 && !overheated;  // some kills take the heat at once
  // Cooling waits a whole shot interval, two frames and a tenth of a second, so a gun fired at its
  // full rate does not cool between shots.
  if (isCold || now - timeLastShot <= ShotInterval() + 2 * seconds + PauseBeforeCooling) return;
  const float rate = (overheated ? weapon->overheatedDecreaseRate : weapon->overheatDecreaseRate) *
                     player->turret->overheatDecreaseSpeedMultiplier *
                     player->movement->overheatDecreaseRateMultiplier;
  currentOverheatValue = Toward(currentOverheatValue, 0, rate * seconds);
  // An overheated gun stays so until all its heat is gone, not just until it falls below the
  // limit.
  if (currentOverheatValue <= 0) overheated = false;
}
