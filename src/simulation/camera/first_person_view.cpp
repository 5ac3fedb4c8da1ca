// The view from the driver's seat: a free crosshair that the view leans after, or through the sights a view
// that turns with the crosshair in its middle.
#include "base/clock.h"
#include "base/log.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "camera/look_angles.h"
#include "catalogue/body.h"
#include "physics/cast.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "robot/player.h"

namespace {
// Ten degrees of look move the crosshair by 50 pixels, and those lean the view by 5 degrees. On a
// picture 1920 wide the crosshair can go 384 pixels from the middle.
constexpr float PixelsPerDegree = 5, LeanPerPixel = 0.1f, ReachAsShareOfWidth = 0.2f;
constexpr float SightGain = 0.5f, CenteringRate = 15, SightRange = 10000;

template <class Vector>
Vector AtMost(Vector vector, float length) {
  return Length(vector) > length ? vector * (length / Length(vector)) : vector;
}

float Reach() {
  return Display::Size().x * ReachAsShareOfWidth;
}

// Crosshair pixels count upwards but a negative pitch looks up, hence the minus.
Rotation LeanAfter(Vector2 crosshair) {
  return Euler(Vector3{-crosshair.y, crosshair.x, 0} * LeanPerPixel);
}

// From the seat, with the free crosshair this far from the middle.
Vector3 AnglesUnder(Vector2 crosshair) {
  // The crosshair's angles are the lean plus its offset within the leaned picture, so they come
  // from a ray and not from the lean alone.
  const Viewpoint view{{{}, LeanAfter(crosshair)},
                       Display::Size(),
                       CameraManager::AdjustedFOVForScreen(CameraManager::Default_Game_FOV())};
  return LookAngles(view.Through(view.size * 0.5f + crosshair).direction);
}
}  // namespace

void CarSmoothFollow::FirstFrame() {
  const Vector3 farthest = AnglesUnder({Reach(), 0});
  Log::Info("max look angle ", farthest.y, " ", farthest.x, ", ", farthest.y, ", ", farthest.z);
}

void CarSmoothFollow::ShowFirstPerson(Player& robot) {
  const float reach = Reach();
  Rotation head;
  if (robot.activeControl == ActiveControlType::FP) {
    // activeControlBefore is still that of the last frame, as ShowRobot sets it only after this.
    if (activeControlBefore != ActiveControlType::FP) fpLookDelta = {};
    fpLookDelta = AtMost(fpLookDelta + Vector2{lookDelta.y, -lookDelta.x} * PixelsPerDegree, reach);
    head = LeanAfter(fpLookDelta);
  } else {
    // The aim takes over where the free crosshair pointed, so it does not jump on entering the
    // sights.
    if (activeControlBefore == ActiveControlType::FP) fpAimAngles = AnglesUnder(fpLookDelta);
    fpAimAngles =
        AtMost(fpAimAngles + Vector3{lookDelta.x, lookDelta.y, 0} * SightGain, AnglesUnder({reach, 0}).y);
    // The rest of the offset shrinks to about 78% in a frame of 1/60 s. The exponential makes the
    // glide to the middle equally fast at other frame rates.
    fpLookDelta = fpLookDelta * std::exp(-CenteringRate * Clock::FrameTime());
    head = Euler(fpAimAngles);
  }
  const Pose seat{robot.AverageTurretPosition(), robot.Object().WorldRotation()};
  poseWithoutAdjustments = Lens() = seat * Pose{Up * robot.body->fpsFollowHeight, head};
  // A later view from behind then begins afresh rather than easing from where it last stood.
  boom.reset();

  // Cast before the recoil is added below, so this frame's kick turns the picture but not
  // gunTarget.
  const Ray ray = camera->Through(Display::Size() * 0.5f + fpLookDelta);
  const std::optional<Hit> hit =
      CastRay(ray, SightRange, {CameraManager::PlayerRaycastMask(), robot.rigidbody});
  robot.gunTarget = robot.gunTargetUnassisted = hit ? hit->point : ray.At(SightRange);
  robot.gunEulerAngles = LookAngles(robot.gunTarget - GunPosition(robot));
  Lens().rotation = Lens().rotation * addedRecoilRotation;
}
