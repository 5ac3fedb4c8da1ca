// The view from behind: the camera circles a point above the turret, and looks past it.
#include "base/clock.h"
#include "base/easing.h"
#include "camera/aim_ray.h"
#include "camera/car_smooth_follow.h"
#include "camera/follow_sizes.h"
#include "camera/free_spectator.h"
#include "camera/look_angles.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/weapon.h"
#include "picture/camera.h"
#include "robot/player.h"
#include "tuning/camera_settings.h"
#include "tuning/game_settings.h"

namespace {
constexpr float RollShareRate = 10, FlipTime = 1, RespawnRise = 3.2f, SteepestKept = 80;
constexpr float CloseToVehicle = 1.5f, MostOfView = 0.55f;

// From 0, while the view is no steeper than the movement part likes,
// to 1. A robot that climbs may look up by its slope for free.
float LookingUp(const Player& robot, Rotation view) {
  const bool isFlipping = robot.timeLastFlipped > 0 && Clock::Since(robot.timeLastFlipped) <= FlipTime;
  if (isFlipping || IsInFirstPerson(robot)) return 0;
  const Rotation toRobot = Inverse(robot.Object().WorldRotation());
  const float level = LookAngles(toRobot * OnPlane(view * Forward, Up)).x;
  const float pitch = LookAngles(toRobot * (view * Forward)).x - std::min(level, 0.f);
  return std::sin(std::max(0.f, -pitch - robot.movement->cameraHighAngleForMoveUp) / DegreesPerRadian);
}

Rotation PivotTilt(const Player& robot) {
  const CameraSettings& settings = GameSettings::Camera();
  const Vector3 share = robot.movement->ByKind(settings.botRotationMultiplierBeforeCameraHeightWheels,
                                               settings.botRotationMultiplierBeforeCameraHeightLegs,
                                               settings.botRotationMultiplierBeforeCameraHeightWings,
                                               settings.botRotationMultiplierBeforeCameraHeightHeli);
  return Euler(
      Scale(SignedEulerOf(robot.dampedRotation), {Clamp01(share.x), Clamp01(share.y), Clamp01(share.z)}));
}

// Looking down, the camera moves forward over the robot, which would hide the ground otherwise. An aircraft
// leans after the look: its own slope counts for nothing.
Vector3 PushForward(const Player& robot, Rotation view) {
  const float slope = robot.IsAircraft() ? 0 : SignedEulerOf(robot.Object().WorldRotation()).x;
  const Vector3 look = LookAngles(view * Forward);
  const float share = ShareOf(look.x - slope, GameSettings::Camera().PushCameraForwardStartAngle, 90);
  return Euler({slope, look.y, 0}) * Forward * (robot.body->PushCameraForwardWhenAimingDownAmount * share);
}

// How much of the picture's height it would fill in the middle.
float ShareOfView(const Player& robot, const Pose& lens, float fieldOfView) {
  const float distance = Distance(lens.position, robot.centerPosition);
  return SizeSeenBy(lens.rotation, robot).y /
         std::max(0.01f, 2 * distance * std::tan(fieldOfView / 2 / DegreesPerRadian));
}

// The lens looks along the aim, and a roof may have pushed it down to where the robot is before it. Along a
// ceiling the lens bobs, with which a robot that has faded must not flicker.
bool CoversAim(const Player& robot, const Pose& lens, bool hasFaded) {
  constexpr float TurretHeight = 0.5f, Bobbing = 0.3f;
  return Dot(lens.position - robot.AverageTurretPosition(), lens.rotation * Up) <
         TurretHeight + (hasFaded ? Bobbing : 0);
}

Vector3 RiseAfterRespawn(const Player& robot) {
  return Up * (RespawnRise * (1 - std::tanh(2 * Clock::Since(robot.timeLastRespawned))));
}

float FullRoll(const Player& robot, const Curve& curve) {
  const float roll = SignedEulerOf(robot.Object().WorldRotation()).z, quarters = std::abs(roll) / 90;
  return std::copysign(90 * curve.At(quarters > 1 ? 2 - quarters : quarters), roll);
}
}  // namespace

float CarSmoothFollow::PositionFromADSToVehiclePct(const Player& robot) const {
  if (robot.timeLastStoppedAiming <= robot.timeLastRespawned) return 1;
  return Clamp01(
      GameSettings::Camera().adsMoveBackToVehicleVsTime.At(Clock::Since(robot.timeLastStoppedAiming)));
}

void CarSmoothFollow::ShowFromBehind(Player& robot) {
  localPositionInAdsPct = 0;
  Player* watched = WatchedRobot(robot);
  Player& followed = watched ? *watched : robot;
  sway.Advance(followed, Lens().rotation, Clock::FrameTime());

  if (watched) {
    Watch(robot, *watched);
  } else if (!robot.IsAlive() && !robot.hasSpawned) {
    Lens() = FreeSpectator::Current().Place();  // the robot waits below the map
  } else if (!robot.IsAlive()) {
    ShowDeath(robot);
  } else {
    if (activeControlBefore == ActiveControlType::Gun) LeaveSights(robot);
    Follow(robot, lerpedAngleOffset * Euler(GunRecoil(robot)));
    GlideBackFromSights(robot);
  }
  poseWithoutAdjustments = Lens();

  EaseLean(followed);
  CenterOnCrosshair(followed);
  if (robot.IsAlive()) {
    // On the way back from the sights the horizon turns as slowly as the camera moves.
    RollAboutCrosshair(NormalizeAngle(leanBefore - Lean()) * (1 - PositionFromADSToVehiclePct(robot)));
    AimGuns(robot, true);
  }
  Lens().rotation = Lens().rotation * addedRecoilRotation;
  activePlayerLookingAt = followed;
  if (followed.IsOnMap()) ears->MoveTo(followed.AverageTurretPosition());
}

void CarSmoothFollow::Follow(const Player& followed, Rotation view) {
  const float seconds = Clock::FrameTime();
  const FollowSizes sizes = FollowSizesOf(followed, sidewaysCamera);
  const CameraBoom::Wish wish = BoomWish(followed, sizes, view);
  if (boom) {
    boom->Advance(wish, seconds);
  } else {
    boom.emplace(wish);
    playerRotationDampedForAttachZ = followed.Object().WorldRotation();
  }
  upInTurretSpaceValue = Damp(upInTurretSpaceValue, sizes.rollShare, RollShareRate, seconds);
  Lens() = PoseBehind(followed, sizes, *boom);
  cameraCloseToVehicle =
      (boom->IsHeldDown() && CoversAim(followed, Lens(), cameraCloseToVehicle)) ||
      (boom->IsHeldShort() &&
       (boom->Length() < CloseToVehicle || ShareOfView(followed, Lens(), camera->fieldOfView) > MostOfView));
}

CameraBoom::Wish CarSmoothFollow::BoomWish(const Player& followed, const FollowSizes& sizes,
                                           Rotation view) const {
  const Pose place = followed.Object().World();
  const float lookingUp = LookingUp(followed, view);
  const float height = sizes.height + lookingUp * GameSettings::Camera().CameraMoveUpWhenLookingUpFactor;
  const float full = globalVehicleDistanceOffset + sizes.distance;
  const float lengthwise = std::abs(Dot(view * Forward, place.rotation * Forward));
  return {.center = followed.centerPosition,
          .velocity = followed.Velocity(),
          .turret = followed.AverageTurretPosition(),
          .pivot = followed.AverageTurretPositionLerped() + view * cameraFollowVehicleOffset +
                   place.rotation * cameraFollowStuckToVehicleOffset + PivotTilt(followed) * Up * height,
          .view = view,
          .length = Length(followed.Velocity()) * distanceMultiplier +
                    full * Blend(followed.body->cameraDistanceSideViewMult, 1.f, lengthwise),
          .sideways = sizes.sideways,
          .longest = std::max(0.1f, full * (1 - 1.5f * lookingUp))};
}

Pose CarSmoothFollow::PoseBehind(const Player& followed, const FollowSizes& sizes,
                                 const CameraBoom& arm) const {
  Pose lens = arm.End(followed.AverageTurretPosition());
  lens.position = lens * (Vector3{sizes.sideways, 0, std::max(0.f, -sizes.distance)} + sway.shift);
  lens.position += PushForward(followed, lens.rotation) + RiseAfterRespawn(followed);
  const float roll = upInTurretSpaceValue * FullRoll(followed, upInTurretSpaceRotationCurve);
  lens.rotation = lens.rotation * About(Forward, roll) * Euler({sway.angles.x, sway.angles.y, 0});
  lens.position =
      arm.Reachable(lens * (followed.ActiveWeapon()->recoilScriptable.empty() ? shake.pan : shake.shift));
  return lens;
}

// Turns the look to what the gun aimed at. That swings the camera aside, which asks for a wider turn, and
// once more. Over a point that lies right below, it would swing round and round: then the look stays.
void CarSmoothFollow::LeaveSights(const Player& robot) {
  constexpr float FarAway = 10000, Unnoticed = 2;
  leanBefore = Lean();
  // Low cover right before the gun hides what one wanted to see through the sights.
  const bool seesCover = aimsAtNoEnemy && currentGunRange < NearestToKeep;
  const Vector3 eye = Lens().position, hidden = eye + Unit(robot.gunTarget - eye) * glideRange;
  const Vector3 target = PointToKeep(seesCover ? hidden : robot.gunTarget, eye, robot);
  const FollowSizes sizes = FollowSizesOf(robot, sidewaysCamera);
  Rotation look = lerpedAngleOffset;
  Vector3 turn, way, missing;
  for (int turns = 0; turns <= GameSettings::Camera().adsToVehicleFixIterationCount; turns++) {
    look = Euler(LookAngles(look * Forward) + turn);
    const CameraBoom arm(BoomWish(robot, sizes, look * Euler(GunRecoil(robot))));
    const Pose lens = PoseBehind(robot, sizes, arm);
    way = target - lens.position;
    missing = Wrapped(LookAngles(way) - LookAngles(lens.rotation * Forward) - AngleOffsetFromLook());
    turn = missing * (Length(way) / Distance(target, arm.Pivot()));
  }
  const bool isFound = Length(missing) < Unnoticed && std::abs(LookAngles(way).x) < SteepestKept;
  glideRange = isFound ? Length(way) : FarAway;
  if (isFound) angleOffset = lerpedAngleOffset = look;
  boom.reset();
}

// On its way back from the gun, the eye looks at what it will see from behind the robot: the crosshair stays
// on its point.
void CarSmoothFollow::GlideBackFromSights(const Player& robot) {
  const float share = PositionFromADSToVehiclePct(robot);
  if (share == 1) return;
  Pose& lens = Lens();
  const Vector3 look = lens.rotation * Forward, point = lens.position + look * glideRange;
  lens.position = Blend(robot.Object().ToWorld(robot.cameraPosWhenStoppedAiming), lens.position, share);
  const Vector3 way = point - lens.position;
  lens.rotation = About(Cross(look, way), Angle(look, way)) * lens.rotation;
}

void CarSmoothFollow::EaseLean(const Player& followed) {
  const CameraSettings& settings = GameSettings::Camera();
  const float seconds = Clock::FrameTime();
  const Rotation lean = followed.IsAlive() ? followed.Object().WorldRotation() : Rotation{};
  playerRotationDampedForAttachZ =
      Damp(playerRotationDampedForAttachZ, lean, settings.attachZDampSpeed, seconds);
  const float roll = RollSeenFrom(EulerOf(Lens().rotation).y, playerRotationDampedForAttachZ) *
                     followed.movement->ByKind(settings.attachZWheels, settings.attachZLegs,
                                               settings.attachZWings, settings.attachZHeli);
  currentAddZAttach =
      settings.attachZUseSmoothDamp
          ? Spring(currentAddZAttach, roll, currentAddZAttachVelocity, 1 / settings.attachZDampSpeed, seconds)
          : roll;
}

void CarSmoothFollow::CenterOnCrosshair(const Player& followed) {
  const float addX = followed.movement->ByKind(GameSettings::Camera().cameraAddXWheels, 0.f, 0.f, 0.f);
  Lens().rotation = Lens().rotation * CrosshairCentering(camera->fieldOfView) * About(Right, addX);
  RollAboutCrosshair(sway.angles.z + currentAddZAttach);
}

// Of the picture to its side. The lens itself may look down past the vertical, where its angles turn over.
float CarSmoothFollow::Lean() const {
  const Rotation level = Along(CrosshairRay(Lens(), camera->fieldOfView).direction);
  const Vector3 top = Inverse(level) * (Lens().rotation * Up);
  return std::atan2(-top.x, top.y) * DegreesPerRadian;
}

void CarSmoothFollow::RollAboutCrosshair(float degrees) {
  if (!GameSettings::Camera().AdjustCameraToCenterAroundCrosshair) return;
  Lens().rotation = About(CrosshairRay(Lens(), camera->fieldOfView).direction, degrees) * Lens().rotation;
}
