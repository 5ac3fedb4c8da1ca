#include "camera/camera_boom.h"

#include "base/easing.h"
#include "camera/camera_manager.h"
#include "camera/look_angles.h"
#include "physics/cast.h"
#include "tuning/camera_settings.h"
#include "tuning/game_settings.h"

namespace {
constexpr float LensRadius = 0.25f;  // a thin ray would miss what the edge of the picture cuts into
constexpr float WallGap = 0.3f, RoofGap = 0.4f, ShortestLength = 0.05f, LeastHeadroom = 0.1f;
constexpr float SinkRate = 2.5f, RiseRate = 0.8f, GrowRate = 6, TurnSmoothing = 30;
constexpr float RoofForesight[] = {0, 0.1f, 0.2f, 0.3f}, WallForesight[] = {0.07f, 0.14f, 0.21f, 0.28f};
constexpr float LongEnoughToSettle = 10;
constexpr float RigidTime = 0.3f;  // after a wall, since damping would leave the camera in it

// The share of the way that keeps this gap from what a ray meets.
float ShareBefore(Vector3 from, Vector3 way, float gap) {
  const float length = Length(way);
  if (length <= 0) return 1;
  const std::optional<Hit> hit = CastRay({from, way}, length + gap, {CameraManager::GeometryRaycastMask()});
  return hit ? Clamp01((hit->distance - gap) / length) : 1;
}

// The ray is for walls that the sphere touches from the start, and so passes.
float FreeShare(Vector3 from, Vector3 way) {
  const float length = Length(way);
  if (length <= 0) return 1;
  const std::optional<Hit> hit =
      CastSphere({from, way}, LensRadius, length, {CameraManager::GeometryRaycastMask()});
  return std::min(hit ? hit->distance / length : 1, ShareBefore(from, way, WallGap));
}
}  // namespace

CameraBoom::CameraBoom(const Wish& wish) : length(wish.length), lastAngles(LookAngles(wish.view * Forward)) {
  LowerPivot(wish, LongEnoughToSettle);
  Advance(wish, 0);
  Trail(wish, LongEnoughToSettle);
}

void CameraBoom::Advance(const Wish& wish, float seconds) {
  LowerPivot(wish, seconds);
  KeepInSight(wish, seconds);
  const float room = wish.length * FreeShare(pivot, wish.Back(wish.view));
  const float shortening = Shortening(wish, seconds);
  const float eased = shortening > 0 ? length - shortening : Damp(length, room, GrowRate, seconds);
  length = std::max(ShortestLength, std::min({wish.longest, room, eased, wish.length * sight}));
  isHeldShort = length < std::min(wish.longest, wish.length) - 0.1f;
  Trail(wish, seconds);
}

// What is damped is the offset from the turret, so that speed alone leaves nothing behind.
void CameraBoom::Trail(const Wish& wish, float seconds) {
  const CameraSettings& settings = GameSettings::Camera();
  if (isHeldShort) timeLastHadCamPush = Clock::Now();
  const bool isRigid = Clock::Since(timeLastHadCamPush) < RigidTime;
  const Vector3 offset = pivot - wish.view * Forward * length - wish.turret;
  posRelativeToPlayer =
      isRigid ? offset : Damp(posRelativeToPlayer, offset, settings.cameraPositionLerpSpeed, seconds);
  rotationDamped =
      Damp(rotationDamped, Along(wish.view * Forward), settings.cameraRotationLerpSpeed, seconds);
}

Vector3 CameraBoom::Reachable(Vector3 place) const {
  return Blend(pivot, place, FreeShare(pivot, place - pivot));
}

void CameraBoom::LowerPivot(const Wish& wish, float seconds) {
  const Vector3 rise = wish.pivot - wish.center;
  float room = 1;
  for (const float ahead : RoofForesight) {
    const Vector3 soon = wish.center + wish.velocity * ahead;
    if (!IsWayClear(wish.center, soon)) break;
    room = std::min(room, ShareBefore(soon, rise, RoofGap));
  }
  if (room < headroom) {
    headroom = Toward(headroom, room, SinkRate * seconds);
  } else if (room > headroom) {
    // The robot leaves a roof before the camera does.
    const float raised = Toward(headroom, room, RiseRate * seconds);
    if (FreeShare(wish.center + rise * raised + Unit(rise) * WallGap, wish.Back(wish.view)) == 1)
      headroom = raised;
  }
  headroom = std::max(LeastHeadroom, std::min(headroom, ShareBefore(wish.center, rise, WallGap)));
  pivot = wish.center + rise * headroom;
}

// The arm may pass over a container or a rock behind which the robot is hidden. What is passed in a moment
// isn't worth a move, so this is slow.
void CameraBoom::KeepInSight(const Wish& wish, float seconds) {
  constexpr float Roof = 0.2f, Rate = 0.6f;  // the roof's height is a share of the pivot's
  const Vector3 roof = Blend(wish.center, pivot, Roof);
  sight = Toward(sight, ShareBefore(roof, pivot + wish.Back(wish.view) - roof, WallGap), Rate * seconds);
}

// What this frame must give up to be short enough when the walls arrive, if view and robot go on as they do.
float CameraBoom::Shortening(const Wish& wish, float seconds) {
  if (seconds <= 0) return 0;
  const Vector3 angles = LookAngles(wish.view * Forward);
  turnRate =
      Damp(turnRate, Wrapped(angles - std::exchange(lastAngles, angles)) / seconds, TurnSmoothing, seconds);
  const Vector3 rise = wish.pivot - wish.center;
  float most = 0;
  for (const float ahead : WallForesight) {
    const Vector3 center = wish.center + wish.velocity * ahead;
    if (!IsWayClear(wish.center, center)) break;
    // By then a roof that the robot passes under has lowered the pivot.
    const Vector3 soon = center + rise * std::min(headroom, ShareBefore(center, rise, RoofGap));
    const float share = FreeShare(soon, wish.Back(Euler(angles + turnRate * ahead)));
    if (share < 1) most = std::max(most, (length - wish.length * share) * std::min(1.f, seconds / ahead));
  }
  return most;
}
