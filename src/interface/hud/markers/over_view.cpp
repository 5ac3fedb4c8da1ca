/*
 * Turns places in the world into canvas units, angles and bearings, and starts the drawing over
 * the view. Once the camera is placed, ViewPlaced bundles the local robot, that camera's view and
 * the canvas scale into a HudView and hands it to the derived class's Place.
 */
#include "hud/markers/over_view.h"

#include "base/clock.h"
#include "base/easing.h"
#include "camera/aim_ray.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "locomotion/headings.h"
#include "picture/camera.h"
#include "robot/player.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "widgets/canvas.h"

Vector2 HudView::Of(Vector3 world) const {
  const Vector3 pixel = eye.ToScreen(world);
  return OfPixel({pixel.x, pixel.y});
}

Vector2 HudView::Aim() const {
  const bool isInside =
      local.activeControl == ActiveControlType::FP || local.activeControl == ActiveControlType::FPGun;
  return OfPixel(isInside ? eye.size * 0.5f + CarSmoothFollow::Instance->fpLookDelta
                          : CrosshairRestPosition());
}

bool HudView::IsAhead(Vector3 world) const {
  return Dot(eye.pose.rotation * Forward, world - eye.pose.position) > eye.nearest;
}

float HudView::AngleTo(Vector3 world) const {
  return Angle(eye.pose.rotation * Forward, world - eye.pose.position);
}

float HudView::BearingOf(Vector3 world) const {
  const Vector3 way = world - eye.pose.position;
  // With x before z the angle runs clockwise from +z: heading 90, a place due +x gives 90 - 90 =
  // 0.
  return NormalizeAngle(std::atan2(way.x, way.z) * DegreesPerRadian - Heading());
}

float HudView::Heading() const {
  return HeadingOf(eye.pose.rotation);
}

const Player& HudView::Followed() const {
  const Player* watched = CarSmoothFollow::Instance->spectatingPlayer;
  return watched ? *watched : local;
}

Vector3 HudView::FollowedPlace() const {
  const Player& robot = Followed();
  if (robot.IsAlive()) return robot.WhereItIsOrWillBe();
  return robot.deaths > 0 ? robot.killedPosition : eye.pose.position;
}

// An override has to call this, as NameTags does, or its Place is never reached.
void OverView::Created() {
  CarSmoothFollow::viewPlaced.Subscribe(*this, &OverView::ViewPlaced);
}

void OverView::ViewPlaced() {
  if (!IsRunning() || !Player::LocalPlayer) return;
  // Looked up on first use and then kept; without a canvas or a main camera, nothing is placed
  // this time.
  if (!canvas) canvas = Object().FindAbove<Canvas>();
  if (const Camera* camera = CameraManager::MainCamera(); camera && canvas)
    Place({*Player::LocalPlayer, camera->View(), canvas->PixelsPerUnit()});
}

float LowerAlphaNotInFocus(float angleFromCamera) {
  const GameGraphicsSettings& tuning = GameSettings::Graphics();
  return angleFromCamera > tuning.angleFromCameraToLowerOpacity ? tuning.angleFromCameraLowOpacity : 1;
}
