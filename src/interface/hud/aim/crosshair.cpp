/*
 * Places the crosshair at the local robot's aim and brings its parts up to date from the active
 * gun, the camera and the settings. Place hides everything and stops if there is no gun or the
 * robot is dead, so the methods it calls can rely on a gun. ShowAimBlock may then move the
 * crosshair from the aim to a wall, while the others set only fades, icons and the range.
 */
#include "hud/aim/crosshair.h"

#include "base/clock.h"
#include "base/easing.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/weapon.h"
#include "core/ui_settings.h"
#include "hud/aim/aim_block.h"
#include "hud/aim/aiming_overlay.h"
#include "hud/aim/crosshair_shape.h"
#include "hud/hud_look.h"
#include "locomotion/headings.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"
#include "widgets/label.h"

COMPONENT(Crosshair);

void Crosshair::Place(const HudView& view) {
  const CarGun* gun = view.local.ActiveCarGun();
  center->Object().SetActive(gun && view.local.IsAlive());
  if (!center->Object().IsActive()) return;
  // Has to come before ShowAimBlock, which leaves its cross at this place and may then move the
  // center away.
  center->position = view.Aim();
  ShowAimBlock(view);
  shape->spread = gun->currentSpread;
  shape->isReloading = gun->recharging;
  shape->isShooting = view.local.shooting;
  // Without a sight there is nothing else to aim by.
  shape->opacity = gun->Scope() == SightType::FromWeapon ? 1 : CarSmoothFollow::Instance->crosshairAlpha;
  Fade(view.local);
  ShowSwitch(*gun);
  aimingAtTeammateOverlay->SetActive(CarSmoothFollow::Instance->aimsAtTeammate);
  zoom->SetActive(view.local.aiming && !SightInUse(view.local));
  ShowReload(*gun);
  ShowDirection(view);
  ShowRange();
}

// The crosshair moves to where the shots would stop, and a cross stays in its place.
void Crosshair::ShowAimBlock(const HudView& view) {
  constexpr float FadeRate = 28, Clearance = 20;
  const std::optional<AimBlock> block = FindAimBlock(view.local, view.eye.pose.position);
  // Renewed in each frame without a block, so the time since then is how long the way has been
  // blocked without a break. A single free frame starts the wait anew.
  if (!block) timeAimWasFree = Clock::Now();
  const bool isShown = block &&
                       Clock::Since(timeAimWasFree) >= GameSettings::General().timeAimBlockedBeforeShow &&
                       view.IsAhead(block->muzzle) && view.IsAhead(block->wall);
  aimBlockedImage->alpha = Damp(aimBlockedImage->alpha, isShown ? 1.f : 0.f, FadeRate, Clock::FrameTime());
  aimBlockedImage->OwnPanel().position = center->position;
  aimBlockedLine->Object().SetActive(isShown);
  if (!isShown) return;
  center->position = view.Of(block->wall);
  aimBlockedLine->position = view.Of(block->muzzle);
  const Vector2 way = center->position - aimBlockedLine->position;
  aimBlockedLine->rotation = std::atan2(way.y, way.x) * DegreesPerRadian;
  // From a muzzle at (100, 100) to a wall at (100, 250) the line turns by 90 degrees and is 150 -
  // 20 = 130 long. Under 20 units, as when both points are one, it has no length.
  aimBlockedLine->size.x = std::max(Length(way) - Clearance, 0.f);
}

void Crosshair::Fade(const Player& robot) {
  constexpr float FadeRate = 35;
  const Weapon& weapon = *robot.ActiveWeapon();
  const float seconds = Clock::FrameTime();
  const bool isSwitching = robot.ActiveCarGun()->IsBeingSwitchedTo();
  // Under Vehicle control, a weapon with crosshair set passes only if its type isn't None and it
  // can rotate.
  const bool pointsThere = robot.activeControl != ActiveControlType::Vehicle || !weapon.crosshair ||
                           (weapon.weaponType() != WeaponType::None && weapon.canRotate);
  // Goes to 0 at once under a sight, so the two don't overlap, and fades in again from there
  // afterwards.
  fade->alpha =
      SightInUse(robot) ? 0 : Damp(fade->alpha, pointsThere && !isSwitching ? 1.f : 0.f, FadeRate, seconds);
}

void Crosshair::ShowSwitch(const CarGun& gun) {
  constexpr float FadeRate = 25, Faintest = 0.01f, ScrollSpeed = 70, ArrowWidth = 24;
  // Runs from 0 up to one arrow's width and starts over, which looks endless in a row of equal
  // arrows. After 1 second it is at 70 - 2 * 24 = 22.
  switchingWeaponsScroll->position.x = std::fmod(Clock::Now() * ScrollSpeed, ArrowWidth);
  switchingWeapons->alpha =
      Damp(switchingWeapons->alpha, gun.IsBeingSwitchedTo() ? 1.f : 0.f, FadeRate, Clock::FrameTime());
  // Damping nears 0 without a clear end, so the object is switched off below a threshold. The
  // alpha is still worked out while it is off, which lets it come back.
  switchingWeapons->Object().SetActive(switchingWeapons->alpha > Faintest);
}

void Crosshair::ShowReload(const CarGun& gun) {
  reloadingIcon->Object().Parent()->SetActive(gun.recharging);
  reloadingIcon->share = gun.RechargeShare();
}

void Crosshair::ShowDirection(const HudView& view) {
  arrow->Object().SetActive(UISettings::Current().directionArrow);
  // With the view at 90 degrees and the robot at 60, the arrow is turned by 30.
  arrow->rotation = view.Heading() - HeadingOf(view.local.Object().WorldRotation());
}

void Crosshair::ShowRange() {
  constexpr float Patience = 0.3f;
  const GameGeneralSettings& tuning = GameSettings::General();
  const CarSmoothFollow& camera = *CarSmoothFollow::Instance;
  // One frame without a player under the aim sets this to 0, so the box needs more than 0.3
  // unbroken seconds where the setting asks for a player.
  timeAimingAtEnemy = camera.playerAimingOn ? timeAimingAtEnemy + Clock::FrameTime() : 0;
  rangeBox->Object().SetActive(tuning.showRangeBoxHip &&
                               (!tuning.onlyShowRangeBoxWhenAimingOnPlayer || timeAimingAtEnemy > Patience));
  if (!rangeBox->Object().IsActive()) return;
  rangeBox->text = RangeText(camera.currentGunRange);
  rangeBox->color = camera.playerAimingOn ? ColorOf(*camera.playerAimingOn) : Color();
}
