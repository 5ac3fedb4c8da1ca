#include "camera/aim_ray.h"

#include "camera/camera_manager.h"
#include "core/frame_context.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "tuning/camera_settings.h"
#include "tuning/game_settings.h"

Vector2 CrosshairRestPosition() {
  const Vector2 screen = Display::Size();
  const Vector2 share = GameSettings::Camera().CrosshairRestPositionReal(screen.x / screen.y);
  return {share.x * screen.x, share.y * screen.y};
}

Ray CrosshairRay() {
  if (const Camera* camera = CameraManager::MainCamera()) return camera->Through(CrosshairRestPosition());
  return CrosshairRay(FrameContext::Current().cameraPose, FrameContext::Current().fieldOfView);
}

Ray CrosshairRay(const Pose& camera, float fieldOfView) {
  return Viewpoint{camera, Display::Size(), fieldOfView}.Through(CrosshairRestPosition());
}

Vector3 AngleOffsetFromScreenCenter(float fieldOfView) {
  const Vector3 way = CrosshairRay(Origin, fieldOfView).direction;
  return Vector3{-std::atan2(way.y, way.z), std::atan2(way.x, way.z), 0} * DegreesPerRadian;
}

Vector3 AngleOffsetFromLook() {
  return GameSettings::Camera().AdjustCameraToCenterAroundCrosshair
             ? Vector3{}
             : AngleOffsetFromScreenCenter(CameraManager::Default_Game_FOV());
}

Rotation CrosshairCentering(float fieldOfView) {
  const Vector3 usual = AngleOffsetFromScreenCenter(CameraManager::Default_Game_FOV());
  const Vector3 forZoom =
      (AngleOffsetFromScreenCenter(fieldOfView) - usual) * GameSettings::Camera().fovCrosshairFixMultiplier;
  return Euler(forZoom - usual + AngleOffsetFromLook());
}
