/*
 * Answers what other code asks about the view and passes on what the camera shows. The viewpoints
 * for menu and garage are kept per game; their setters also make sure that a camera exists, and
 * ScreenState decides which of them counts. The cursor and FrameContext are shared state that the
 * two update methods overwrite. UpdateCachedPosRot copies the pose as it stands at the call, so it
 * has to run after the camera is placed, or readers get the previous view.
 */
#include "camera/camera_manager.h"

#include "base/easing.h"
#include "camera/car_smooth_follow.h"
#include "camera/free_spectator.h"
#include "core/frame_context.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "device/device.h"
#include "device/input.h"
#include "objects/per_game.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/camera_settings.h"
#include "tuning/game_settings.h"

namespace {
constexpr float AuthoredAspect = 16 / 9.f;

struct Viewpoints {
  Ref<SceneObject> menu, garage;
};

float HalfWidthAngle(float fieldOfView, float aspect) {
  return std::atan(std::tan(fieldOfView / 2 / DegreesPerRadian) * aspect);
}
}  // namespace

Camera* CameraManager::MainCamera() {
  return Camera::Main();
}

float CameraManager::Default_Game_FOV() {
  return UISettings::Current().fov;
}

float CameraManager::AdjustedFOVForScreen(float regularFOV) {
  const Vector2 screen = Display::Size();
  if (regularFOV <= 0 || screen.x <= 0 || screen.y <= 0) return regularFOV;
  // The angle grows by the ratio of the two half widths. At a full screenAdjustFOVAmount, 60
  // degrees become about 73 on a 4:3 screen and stay 60 at 16:9.
  const float equallyWide = regularFOV * HalfWidthAngle(regularFOV, AuthoredAspect) /
                            HalfWidthAngle(regularFOV, screen.x / screen.y);
  return Blend(regularFOV, equallyWide, Clamp01(GameSettings::Camera().screenAdjustFOVAmount));
}

void CameraManager::SetMenuViewpoint(SceneObject& viewpoint) {
  CarSmoothFollow::Provide();
  PerGame<Viewpoints>().menu = viewpoint;
}

void CameraManager::SetGarageViewpoint(SceneObject& viewpoint) {
  CarSmoothFollow::Provide();
  PerGame<Viewpoints>().garage = viewpoint;
}

SceneObject* CameraManager::ScreenViewpoint() {
  const ScreenState& screens = ScreenState::Current();
  // The garage wins if both screens are marked visible.
  if (screens.garageVisible) return PerGame<Viewpoints>().garage;
  return screens.mainMenuVisible ? PerGame<Viewpoints>().menu.Get() : nullptr;
}

LayerMask CameraManager::GeometryRaycastMask() {
  static const LayerMask mask = Layers::Mask({"Default"});
  return mask;
}

LayerMask CameraManager::OnlyPlayerRaycastMask() {
  static const LayerMask mask = Layers::Mask({"LocalPlayer", "NonLocalPlayer", "Wheel"});
  return mask;
}

LayerMask CameraManager::PlayerRaycastMask() {
  return GeometryRaycastMask() | OnlyPlayerRaycastMask();
}

float CameraManager::NametagSmallestCameraAngle() {
  // Also the answer without a local robot, so callers can compare it with a limit without a
  // special case.
  float smallest = 1000;
  if (!Player::LocalPlayer) return smallest;
  for (const Player* robot : Players::All())
    if (robot->IsOnMap() && !robot->isMine && robot->SameTeamAs(*Player::LocalPlayer))
      smallest = std::min(smallest, robot->angleFromCamera);
  return smallest;
}

void CameraManager::UpdateCursorMode() {
  const ScreenState& screens = ScreenState::Current();
  // Locking needs something to look around with: a local robot or the free camera. Otherwise, or
  // as soon as a screen needs the pointer, it is released and shown.
  const bool looksAround = Device::kind == DeviceKind::Desktop && !screens.CoversMatch() &&
                           !screens.wantsCursor && (Player::LocalPlayer || FreeSpectator::Spectating());
  Input::Cursor() = {.isLocked = looksAround, .isShown = !looksAround};
}

void CameraManager::UpdateCachedPosRot() {
  const Camera* camera = MainCamera();
  // Without a camera the last pose and field of view stay in FrameContext.
  if (!camera) return;
  FrameContext::Current().cameraPose = camera->Object().World();
  FrameContext::Current().fieldOfView = camera->fieldOfView;
}
