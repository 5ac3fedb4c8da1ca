// Where the player looks.
#include "base/clock.h"
#include "base/easing.h"
#include "camera/aim_assist.h"
#include "camera/aim_ray.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "camera/look_angles.h"
#include "core/frame_context.h"
#include "core/screen_state.h"
#include "picture/camera.h"
#include "robot/player.h"
#include "tuning/camera_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

constexpr float SteepestLook = 88;
constexpr float GainFromBehind = 2;  // over that in the sights; the sensitivities are tuned on it

// Turns input and handed-over deltas into lookDelta, which the sights add to the gun's angles, and
// into angleOffset, which the view from behind follows through lerpedAngleOffset.
void CarSmoothFollow::DoLooking() {
  // The exchange returns the number stored before, so a second call in the same frame ends here.
  if (std::exchange(frameDidLooking, Clock::FrameNumber()) == Clock::FrameNumber()) return;
  const CameraSettings& settings = GameSettings::Camera();
  const float seconds = Clock::FrameTime();
  Player* robot = Player::LocalPlayer;
  if (robot && ownRobot != robot) Respawned(*robot);
  const ActiveControlType control = robot ? robot->activeControl : ActiveControlType::Vehicle;

  const bool isInSights = control == ActiveControlType::Gun || control == ActiveControlType::FPGun;
  Vector3 byHand = lookInput.Read(isInSights, camera->fieldOfView / CameraManager::Default_Game_FOV(),
                                  Clock::UnscaledFrameTime());
  if (control == ActiveControlType::Gun && settings.lookDeltaUseZAds)
    byHand = About(Forward, EulerOf(Lens().rotation).z) * byHand;
  // Has to come before the exchange below, which empties the store: this recoil counts now, while
  // a delta added later waits for the next frame.
  if (CarGun* gun = robot ? robot->ActiveCarGun() : nullptr) AddToLookDelta(gun->HandRecoilToLook());
  const Vector3 handedOver = std::exchange(lookDeltaAddThisFrame, {});
  lookDelta = byHand + handedOver;
  lookDeltaSpeed = seconds > 0 ? lookDelta / seconds : Vector3{};

  // Only the hand's part is doubled: 3 degrees by hand and 1 handed over ask for 7 here, though
  // lookDelta holds 4.
  if (robot && !ScreenState::Current().garageVisible && !FrameContext::Current().isLoading)
    ApplyDeltas(*robot, byHand * GainFromBehind + handedOver);
  lerpedAngleOffset = Blend(lerpedAngleOffset, angleOffset, Clamp01(seconds * settings.angleOffsetLerpSpeed));
}

void CarSmoothFollow::AddToLookDelta(Vector3 delta) {
  lookDeltaAddThisFrame += delta;
}

void CarSmoothFollow::ApplyDeltas(const Player& robot, Vector3 delta) {
  Vector3 angles = LookAngles(angleOffset * Forward) + Vector3{delta.x, delta.y, 0};
  const float kick = GunRecoil(robot).x;
  // The inner clamp bounds the look plus recoil, the outer one the look alone. With a kick of -10,
  // a pitch of -85 would show as -95; it becomes -78, so the view stops at -88, short of the
  // vertical.
  angles.x = Clamp(Clamp(angles.x + kick, -SteepestLook, SteepestLook) - kick, -SteepestLook, SteepestLook);
  angleOffset =
      Euler(WithinSoftLimits(angles, robot.Object().WorldRotation(), *robot.movement, Clock::FrameTime()));
}

void CarSmoothFollow::AssistAim(Player& robot) {
  DoAimAssist(robot, CrosshairRay(Lens(), camera->fieldOfView));
  const bool isInSights = robot.aiming && activeControlBefore == ActiveControlType::Gun;
  const Rotation look = (isInSights ? Euler(SightAngles(robot)) : angleOffset) * Euler(GunRecoil(robot));
  const Vector3 pull = AimAssistPull(robot, {Lens().position, look * Forward}, lookDelta, Clock::FrameTime());
  // ShowSights rebuilds angleOffset from the gun's angles, so in the sights a pull has to go into
  // those or it would be lost.
  if (isInSights)
    robot.gunEulerAngles += pull;
  else if (pull != Vector3{})
    angleOffset = Euler(LookAngles(angleOffset * Forward) + pull);
}

Vector3 CarSmoothFollow::GunRecoil(const Player& robot) {
  const CarGun* gun = robot.ActiveCarGun();
  return gun ? gun->recoilAnglesVisual : Vector3{};
}
