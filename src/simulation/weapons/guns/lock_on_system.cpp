/*
 * Keeps a list of markers on the enemies that a guided gun could seek, and winds up the lock on
 * one of them. Track takes its steps in order: it drops markers that no longer qualify, casts for
 * sight, chooses the nearest, then writes the choice onto the robot. CurrentTarget and
 * LockedTarget read what the last Track left; a pointer from CurrentTarget leads into the list, so
 * it holds only until the markers change.
 */
#include "weapons/guns/lock_on_system.h"

#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/weapon.h"
#include "core/frame_context.h"
#include "match/match_manager.h"
#include "objects/per_game.h"
#include "physics/cast.h"
#include "robot/player.h"
#include "room/players.h"
#include "weapons/bullets/guided_shots.h"
#include "weapons/guns/car_gun.h"

namespace {
// Between the two a robot is marked without being locked on: at 12 degrees it gains no progress,
// at 9 it does if it is the nearest.
constexpr float MarkedWithin = 16, ChosenWithin = 10;  // degrees from the crosshair
constexpr float BetweenSightChecks = .1f;

// Close before the sights a robot fills them, and its middle may lie far off the crosshair.
float DegreesOff(const Player& target) {
  return target.aimingDirectlyOnThisPlayer ? 0 : target.angleFromCamera;
}

// When this fails, as while the gun recharges, Track clears the markers, so a later lock starts
// from 0 again.
bool CanSeek(const CarGun& gun) {
  return gun.player->IsAlive() && gun.weapon->UsesGuidedBullets() && !gun.recharging &&
         !MatchManager::ShootingDisabled();
}

bool Qualifies(const Player& target, const CarGun& gun) {
  const Weapon& weapon = *gun.weapon;
  const bool isAircraft = target.IsAircraft();
  return &target != gun.player && !target.SameTeamAs(*gun.player) && target.IsAlive() &&
         target.inCameraView && target.renderersShown && !target.forceFieldActive &&
         !GuidedShots::IsDazzled(target) && DegreesOff(target) < MarkedWithin &&
         target.distanceFromCamera < weapon.guidedBulletMaxDistance &&
         (isAircraft ? weapon.guidedTowardsAirTargets : weapon.guidedTowardsGroundTargets);
}

bool IsInSight(const Player& target) {
  return IsWayClear(FrameContext::Current().cameraPose.position, target.centerPosition);
}
}  // namespace

LockOnSystem& LockOnSystem::Current() {
  return PerGame<LockOnSystem>();
}

const LockOnSystem::Marker* LockOnSystem::CurrentTarget() const {
  const auto chosen = std::ranges::find_if(markers, &Marker::lockingOn);
  return chosen == markers.end() ? nullptr : &*chosen;
}

Player* LockOnSystem::LockedTarget() const {
  const Marker* target = CurrentTarget();
  return target && target->ReadyToFire() ? target->targetPlayer.Get() : nullptr;
}

void LockOnSystem::Track(const CarGun& activeGun) {
  CanSeek(activeGun) ? RefreshMarkers(activeGun) : markers.clear();
  ChooseTarget();
  Player& robot = *activeGun.player;
  const Marker* target = CurrentTarget();
  robot.playerLockingOnto = target ? target->targetPlayer : nullptr;
  robot.playerIDLockingOnto = target ? target->targetPlayer->playerID : -1;
}

void LockOnSystem::RefreshMarkers(const CarGun& gun) {
  // Done in each frame, before ChooseTarget reads through targetPlayer, which may have become
  // empty.
  std::erase_if(markers, [&](const Marker& marker) {
    return !marker.targetPlayer || !Qualifies(*marker.targetPlayer, gun);
  });
  // Between two checks of sight a marker outlasts its robot's step behind a wall, and a newcomer
  // waits for its own.
  if (Clock::Since(timeLastRaycasted) <= BetweenSightChecks) return;
  timeLastRaycasted = Clock::Now();
  for (Player* robot : Players::All()) {
    if (!Qualifies(*robot, gun)) continue;
    const auto isIts = [&](const Marker& marker) { return marker.targetPlayer == robot; };
    if (!IsInSight(*robot))
      std::erase_if(markers, isIts);
    else if (std::ranges::none_of(markers, isIts))
      markers.push_back({robot});
  }
}

void LockOnSystem::ChooseTarget() {
  const auto angleOf = [](const Marker& marker) { return DegreesOff(*marker.targetPlayer); };
  const auto nearest = std::ranges::min_element(markers, {}, angleOf);
  for (Marker& marker : markers) {
    // With no markers, nearest is the end of the list, but then the loop doesn't run and nothing
    // is read through it.
    marker.lockingOn = &marker == &*nearest && angleOf(marker) < ChosenWithin;
    // A whole lock takes 1.4 seconds: .7 seconds bring it to .5, and it falls at the same pace
    // once another robot is nearer.
    marker.progress = Toward(marker.progress, marker.lockingOn, Clock::FrameTime() / SecondsToLock);
  }
}

// A peer can name anybody as its target, whatever it carries.
bool LockOnSystem::IsLockingOnto(const Player& hunter, const Player& prey) {
  return hunter.playerLockingOnto == &prey && &hunter != &prey && !hunter.SameTeamAs(prey) &&
         hunter.IsAlive() && hunter.ActiveCarGun()->weapon->UsesGuidedBullets();
}
