#include "menus/garage/camera_pan.h"

#include "base/clock.h"
#include "base/easing.h"
#include "camera/camera_manager.h"
#include "objects/component_entry.h"
#include "picture/camera.h"
#include "picture/display.h"

COMPONENT(CameraPan);

namespace {
constexpr float DegreesAcrossScreen = 768, SteepestPitch = 89;
constexpr float TurnRate = 15, GlideTime = 0.2f, MetresPerNotch = 0.7f;
}  // namespace

void CameraPan::Enabled() {
  CameraManager::SetGarageViewpoint(camera->Object());  // the ears are on the game's camera
  lookAngles = defaultAngles;
  givenDistance = 0;
  isDragged = isBehind = false;
  isCut = true;
}

void CameraPan::LookAt(SceneObject& target, float distance) {
  targetTransform = target;
  if (std::exchange(givenDistance, distance) != distance) Zoom(distance);
  if (isCut) Update();
}

void CameraPan::LookFromBehind(bool isWanted) {
  if (std::exchange(isBehind, isWanted) != isWanted) lookAngles = isWanted ? rearAngles : defaultAngles;
}

void CameraPan::Zoom(float distance) {
  lookDistance = Clamp(distance, Nearest, Farthest);
}

void CameraPan::Dragged(const PointerMove& move) {
  const Vector2 degrees = move.moved * (DegreesAcrossScreen / Display::Size().x);
  lookAngles = {Clamp(lookAngles.x - degrees.y, 0, SteepestPitch), lookAngles.y + degrees.x, 0};
  if (Length(degrees) > 0) isDragged = true;
}

void CameraPan::Released(const PointerMove& move) {
  constexpr float ShareOfTap = 0.007f;
  isDragged = false;
  if (Length(move.place - move.start) < ShareOfTap * Display::Size().x) tapped.Raise(move.place);
}

bool CameraPan::Scrolled(float notches) {
  Zoom(lookDistance - notches * MetresPerNotch);
  return true;
}

void CameraPan::Update() {
  if (!targetTransform) return;
  const Vector3 target = targetTransform->Position();
  constexpr float FarthestGlide = 5;
  if (Distance(target, lookAtWorldPosLerped) > FarthestGlide) lookAtWorldPosLerped = target;
  if (std::exchange(isCut, false)) {
    lookAnglesLerped = Euler(lookAngles);
    lookDistanceLerped = lookDistance;
    lookAtWorldPosLerped = target;
  }
  const float seconds = Clock::UnscaledFrameTime();
  lookAnglesLerped = Damp(lookAnglesLerped, Euler(lookAngles), TurnRate, seconds);
  lookDistanceLerped = Spring(lookDistanceLerped, lookDistance, currentDistSpeed, GlideTime, seconds);
  lookAtWorldPosLerped = Spring(lookAtWorldPosLerped, target, currentCamSpeed, GlideTime, seconds);
  camera->Object().MoveTo(
      {lookAtWorldPosLerped - lookAnglesLerped * Forward * lookDistanceLerped, lookAnglesLerped});
}
