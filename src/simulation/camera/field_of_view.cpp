/*
 * Works out how many degrees wide the view should be. currentFOV holds only the zoom, which heads
 * for a width chosen by how the robot is controlled. Advance moves it on and adds the widening for
 * turbo, falls and speed to the returned value alone, so that widening never feeds back into the
 * zoom. For a dead robot the additions are dropped, and the view eases to the caller's width or,
 * without one, to the usual target.
 */
#include "camera/field_of_view.h"

#include "base/clock.h"
#include "base/easing.h"
#include "camera/camera_manager.h"
#include "catalogue/customization.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "input/pilot.h"
#include "robot/player.h"
#include "tuning/camera_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

namespace {
constexpr float FirstPersonWidth = 70;
constexpr float DegreesPerAdsSpeed = 200 / 15.f, DeadRate = 7;
constexpr float TurboWidening = 5, TurboRate = 12, TurboAnimationTime = 3;
constexpr float FallWidening = 10, FallRate = 7, TimeUntilFalling = 0.75f;

// False as soon as leaving the sights is queued, so the view starts to widen while activeControl
// is still Gun.
bool IsInSights(const Player& robot) {
  return robot.activeControl == ActiveControlType::Gun && !Pilot::Current().IsQueueStopADS();
}

// With a long sight, the last of the zoom leads farther in than usual.
float FovFromAimZoom(const Player& robot) {
  const float zoom = Pilot::Current().aimZoomSliderValueSmooth,
              usual = GameSettings::Camera().adsFovCurve.At(zoom);
  const CarGun* gun = robot.ActiveCarGun();
  const WeaponCustomization* sight =
      gun ? PlayerCustomizables::GetCustomization(WeaponCustomizationType::Sight, int(gun->Scope()))
          : nullptr;
  // At zoom 0 this is the usual width, at 1 the sight's, if that is narrower. With a usual 30 and
  // a sight of 10, half the zoom gives 20; a sight of 40 changes nothing.
  return sight ? std::lerp(usual, std::min(usual, sight->adsFOV), zoom) : usual;
}

float TargetOf(const Player& robot) {
  if (robot.activeControl == ActiveControlType::FP) return FirstPersonWidth;
  if (robot.activeControl == ActiveControlType::FPGun) return robot.ActiveWeapon()->adsFOV;
  return IsInSights(robot) ? FovFromAimZoom(robot) : CameraManager::Default_Game_FOV();
}
}  // namespace

float FieldOfView::Advance(const Player& robot, std::optional<float> whileDead, float seconds) {
  if (!robot.IsAlive()) {
    turboFOVAdd = fovFallingAdd = 0;
    // value_or has TargetOf worked out even when a width was given, so an FPGun robot needs its
    // active weapon here too.
    return currentFOV = Damp(currentFOV, whileDead.value_or(TargetOf(robot)), DeadRate, seconds);
  }
  Zoom(robot, seconds);
  return currentFOV + Widening(robot, seconds);
}

// Leaves turboFOVAdd and fovFallingAdd alone, so their widening still fades in its own time.
void FieldOfView::Settle(const Player& robot) {
  currentFOV = TargetOf(robot);
}

void FieldOfView::Zoom(const Player& robot, float seconds) {
  const CameraSettings& settings = GameSettings::Camera();
  const float target = TargetOf(robot);
  // Zooming out within the sights is not backing out: it keeps the weapon's own speed.
  const bool isBackingOut = target > currentFOV && !IsInSights(robot);
  // Without fovUseLerp, an adsSpeed of 15 means 200 degrees a second before the multipliers, or
  // about 3.3 in a frame of 1/60 s.
  const float rate = isBackingOut ? settings.zoomSpeedWhenZoomingBackOut
                                  : robot.ActiveWeapon()->adsSpeed * DegreesPerAdsSpeed;
  // Blend takes a share of the way, hence its clamp: a long frame could otherwise carry the view
  // past the target.
  if (isBackingOut && settings.instantZoomBackOut)
    currentFOV = target;
  else if (settings.fovUseLerp)
    currentFOV = Blend(currentFOV, target, Clamp01(seconds * rate * settings.fovLerpSpeedMultiplier));
  else
    currentFOV =
        Toward(currentFOV, target,
               seconds * rate * settings.adsZoomSpeedMultiplier * settings.adsFOVChangeRate.At(currentFOV) *
                   settings.adsFOVRateVsDistance.At(target - currentFOV));
}

float FieldOfView::Widening(const Player& robot, float seconds) {
  turboFOVAdd = Damp(turboFOVAdd, robot.turboInUse && !robot.aiming ? TurboWidening : 0, TurboRate, seconds);
  const float fallen = robot.timeFallingInAir - TimeUntilFalling;
  const bool isFalling = fallen > 0 && !robot.IsAircraft() && !robot.aiming;
  // In a fall the curve sets the value directly: 1.25 s in the air read it at 0.5. After landing,
  // or on aiming, the last value fades instead of vanishing.
  fovFallingAdd = isFalling ? GameSettings::Graphics().sCurve.At(fallen) * FallWidening
                            : Damp(fovFallingAdd, 0.f, FallRate, seconds);
  if (robot.aiming) return turboFOVAdd + fovFallingAdd;

  const CameraSettings& settings = GameSettings::Camera();
  // The burst goes by the time since turbo began, so letting go of turbo early does not cut it
  // short.
  const float turboStart = robot.timeLastUsedTurboWhenNotUsingBefore, sinceTurbo = Clock::Since(turboStart);
  const float burst =
      turboStart > 0 && sinceTurbo < TurboAnimationTime ? settings.fovAnimationOnTurbo.At(sinceTurbo) : 0;
  const float speed = settings.fovAddVsSpeed.At(Length(robot.smoothVelocity)) *
                      robot.movement->ByKind(settings.fovAddSpeedWheelsMult, settings.fovAddSpeedLegsMult,
                                             settings.fovAddSpeedWingsMult, settings.fovAddSpeedHeliMult);
  return turboFOVAdd + fovFallingAdd + burst + speed;
}
