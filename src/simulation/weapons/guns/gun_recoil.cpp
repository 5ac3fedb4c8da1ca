// How shots and driving spoil the aim, and how it recovers.
#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/recoil_recording.h"

namespace {
// Callers must check this before PatternStep, which cannot take an empty pattern.
bool FollowsPattern(const Weapon& weapon) {
  return !weapon.recoilPattern.empty() && PlayerCustomizables::Rules().useRecoilPatterns;
}

// Pitch, yaw and spread that this shot of a burst adds.
Vector3 PatternStep(const Weapon& weapon, int shot) {
  // The pattern holds running totals, so a shot's share is the difference from the entry before.
  // With pitches 0, -1, -3 the shots add 0, -1, -2, and shots past the end repeat the last -2.
  const int index = std::clamp<int>(shot, 0, weapon.recoilPattern.size() - 1);
  return weapon.recoilPattern[index] - weapon.recoilPattern[std::max(index - 1, 0)];
}

// The movement settings choose the measure: speed, limited to one and a half times the weapon's
// maximum, or smoothed acceleration, limited to the maximum itself. Aiming lessens both.
float MovementSpread(const Weapon& weapon, const Player& robot) {
  const float factor = weapon.movementSpread * robot.movement->movementSpreadMultiplier;
  if (robot.movement->movementSpreadBasedOnSpeed)
    return std::min(Length(robot.VelocityForSpread()) * factor * 1.7f * (robot.aiming ? .6f : 1),
                    1.5f * weapon.maxMovementSpread);
  return std::min(Length(robot.accelerationSmoothed) * factor * (robot.aiming ? .4f : 1),
                  weapon.maxMovementSpread);
}
}  // namespace

void CarGun::AddRecoil() {
  if (RecoilRecording::IsMaking(*this)) return;
  // The multipliers of parts count only for the player's own robot; others get 1.
  const float ofParts =
      player->isMine ? CustomizationStatsChange().recoilMultiplier * player->turret->recoilMultiplier : 1;
  const Vector3 kick = FollowsPattern(*weapon)
                           ? PatternStep(*weapon, shotsInCurrentBurst) * weapon->recoilPatternMultiplier
                           : Vector3{-weapon->muzzleClimb, weapon->muzzleClimbSideways, 0};
  // The pattern's third value is spread and is left out here, because AddSpread takes it.
  recoilAngles +=
      Vector3{kick.x, kick.y, 0} * (ofParts * (player->aiming ? 1 : weapon->hipfireRecoilMultiplier));
}

void CarGun::AddSpread() {
  const float ofParts = (player->isMine ? CustomizationStatsChange().spreadIncreaseMultiplier : 1) *
                        player->movement->spreadIncreasePerShotMultiplier *
                        player->statsChange.spreadIncreaseMultiplier;
  if (FollowsPattern(*weapon)) {
    // A pattern sets its own course, so maxSpread does not limit it.
    addSpread += ofParts * PatternStep(*weapon, shotsInCurrentBurst).z;
    return;
  }
  const float step =
      weapon->spreadIncreasePerShot * (player->aiming ? weapon->spreadIncreasePerShotADSMultiplier : 1);
  addSpread = std::min(addSpread + ofParts * step, weapon->maxSpread);
}

void CarGun::HandleGunSpread() {
  constexpr float Breath = .05f, RecoilPerSpread = 6;
  const bool isInBurst = shotsLeftInBurst > 0 && Clock::Now() < timeOfNextInBurst;
  const bool isFiring = isInBurst || (player->shooting && IsActiveGun());  // one that is laid aside rests
  if (!isFiring && Clock::Since(timeLastWasShooting) > Breath) {
    const float calm = Clock::FrameTime() * weapon->spreadDecreasePerSecond;
    // Spread recovers to the pattern's first entry and not to zero, since PatternStep adds only
    // differences. From a first entry of .5, a step of .3 reaches the .8 that the second one
    // names.
    addSpread = std::max(addSpread - calm, weapon->recoilPattern.empty() ? 0 : weapon->recoilPattern[0].z);
    // A pilot sees the recoil ease off, 6 degrees for each unit of spread lost. For other robots
    // it is dropped at once.
    recoilAngles = IsControlledByPilot() ? Toward(recoilAngles, {}, calm * RecoilPerSpread) : Vector3{};
  }
  // With a pattern the minimum is left out, as the first entry already serves as one.
  currentSpread = addSpread + (FollowsPattern(*weapon) ? 0 : weapon->minSpread) +
                  (player->IsSimulatedHere() ? MovementSpread(*weapon, *player) : 0);
}

// The view stays where the kick has left it: the new gun stands in until the look takes that over.
void CarGun::TakeOverRecoil(CarGun& before) {
  // Moved and not copied, so the same kick is not shown by both guns. The flag then keeps
  // UpdateRotation from easing it away before HandRecoilToLook is called.
  recoilAnglesVisual = std::exchange(before.recoilAnglesVisual, {});
  before.recoilAngles = {};
  isRecoilForLook = IsControlledByPilot();
}

// Gives the kick out once: the flag and the angles are cleared together, so a second call returns
// zero and does not turn the view twice.
Vector3 CarGun::HandRecoilToLook() {
  return std::exchange(isRecoilForLook, false) ? std::exchange(recoilAnglesVisual, {}) : Vector3{};
}
