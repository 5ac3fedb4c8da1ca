// The view through the sights: the camera sits at the gun, and the look turns the gun.
#include "base/clock.h"
#include "base/easing.h"
#include "camera/aim_ray.h"
#include "camera/car_smooth_follow.h"
#include "camera/look_angles.h"
#include "catalogue/movement.h"
#include "picture/camera.h"
#include "picture/ground.h"
#include "robot/player.h"
#include "tuning/camera_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gun_settings.h"
#include "weapons/guns/car_gun.h"

constexpr float SteepestAim = 85, ShareThatHidesGun = 0.75f;

static float ShareTurnedToGun(float timeEntered) {
  const float duration = GameSettings::Camera().moveToNewGunAnglesWhenADSSpeed;
  return duration > 0 ? Clamp01(Clock::Since(timeEntered) / duration) : 1;
}

void CarSmoothFollow::ShowSights(Player& robot) {
  const CameraSettings& settings = GameSettings::Camera();
  const float seconds = Clock::FrameTime();
  if (activeControlBefore != ActiveControlType::Gun) EnterSights(robot);
  if (gunInSights != robot.ActiveCarGun()) AimNextGun(robot);

  localPositionInAdsPct = Damp(localPositionInAdsPct, 1.f, settings.adsMoveToPositionSpeed, seconds);

  Vector3 aim = robot.gunEulerAngles + Vector3{lookDelta.x, lookDelta.y, 0};
  aim = Wrapped(WithinSoftLimits(aim, robot.Object().WorldRotation(), *robot.movement, seconds));
  aim.x = Clamp(aim.x, -SteepestAim, SteepestAim);
  robot.gunEulerAngles = aim;
  lerpedEulerAngles +=
      Wrapped(robot.gunEulerAngles - lerpedEulerAngles) * Clamp01(seconds * settings.angleOffsetLerpSpeed);
  angleOffset = lerpedAngleOffset = Euler(SightAngles(robot));  // robots steer by these

  playerRotationDampedForAttachZ = Damp(playerRotationDampedForAttachZ, robot.Object().WorldRotation(),
                                        settings.attachZDampSpeedADS, seconds);
  sway.Advance(robot, Lens().rotation, seconds);
  hideGun = localPositionInAdsPct > ShareThatHidesGun;
  cameraCloseEnoughToAim =
      localPositionInAdsPct > 1 - GameSettings::Graphics().cameraCloseEnoughToAimDistance;

  ApplyCameraRotationInGun(false);
  AimGuns(robot, GameSettings::Guns().useSpherecastWhileAiming);
  poseWithoutAdjustments = {Lens().position, angleOffset};
  ApplyCameraRotationInGun(true);
  if (cameraCloseEnoughToAim) HoldSightMesh(robot);
}

// Before the lens and round the crosshair, as large at any zoom. Each shot pushes it towards the eye. A
// scope's picture would hide it.
void CarSmoothFollow::HoldSightMesh(const Player& robot) {
  constexpr float PushOfShot = 0.006f, ReturnRate = 16;
  const CarGun* gun = robot.ActiveCarGun();
  const bool isSeen = gun && gun->weaponObject && gun->Scope() == SightType::FromWeapon;
  aimDownSightsMesh->SetActive(isSeen);
  if (!isSeen) return;
  const Rotation aim = Euler(AngleOffsetFromScreenCenter(camera->fieldOfView));
  const float push = PushOfShot * std::exp(-ReturnRate * Clock::Since(gun->timeLastShot));
  aimDownSightsMesh->local = {aim * Forward * (defaultADSMeshDistance - push), aim};
  aimDownSightsMesh->localScale =
      Vector3{1, 1, 1} * (defaultADSMeshDistance * std::tan(camera->fieldOfView / 2 / DegreesPerRadian));
}

void CarSmoothFollow::EnterSights(Player& robot) {
  const GunSettings& guns = GameSettings::Guns();
  const Vector3 target =
      PointToKeep(guns.useThickGunTargetOnADS ? GetGunTarget(false, true) : robot.gunTargetUnassisted,
                  Lens().position, robot);
  // The gun sees the target under other angles than the camera did.
  const Vector3 fromGun = LookAngles(target - GunPosition(robot)) - GunRecoil(robot) - AngleOffsetFromLook();
  robot.gunEulerAngles = lerpedEulerAngles =
      guns.adsUseDirectionNotRaycast ? LookAngles(lerpedAngleOffset * Forward) : Wrapped(fromGun);
  localCamPositionWhenStartedAiming = robot.Object().ToLocal(Lens().position);
  localPositionInAdsPct = 0;
  glideRange = std::max(Distance(target, GunPosition(robot)), 1.f);
  timeEntered = Clock::Now();
  leanBefore = Lean();
  gunInSights = robot.ActiveCarGun();
  activeControlBefore = ActiveControlType::Gun;
}

// It sits elsewhere on the robot, and the crosshair shall stay on its point. For a wall right before the
// muzzle that would turn the view too far.
void CarSmoothFollow::AimNextGun(Player& robot) {
  const CarGun* before = std::exchange(gunInSights, robot.ActiveCarGun());
  if (!before) return;
  const Vector3 way = Euler(SightAngles(robot)) * Forward * std::max(currentGunRange, NearestToKeep);
  const Vector3 shift = GunPosition(robot) - before->Object().Position();
  const Vector3 turn = Wrapped(LookAngles(way - shift) - LookAngles(way));
  robot.gunEulerAngles += turn;
  lerpedEulerAngles += turn;
}

Vector3 CarSmoothFollow::EyeInSights(const Player& robot) const {
  return Blend(robot.Object().ToWorld(localCamPositionWhenStartedAiming), GunPosition(robot),
               localPositionInAdsPct);
}

// On its way to the gun, the eye looks at what the gun points at: the crosshair stays on its point.
Vector3 CarSmoothFollow::SightAngles(const Player& robot) const {
  const Vector3 aim = Euler(lerpedEulerAngles) * Forward;
  return LookAngles(GunPosition(robot) + aim * glideRange - EyeInSights(robot));
}

void CarSmoothFollow::ApplyCameraRotationInGun(bool addShake) {
  const Player* robot = Player::LocalPlayer;
  if (!robot || !robot->aiming || activeControlBefore != ActiveControlType::Gun) return;
  const CameraSettings& settings = GameSettings::Camera();
  const Rotation aim = Along(Euler(SightAngles(*robot)) * Euler(GunRecoil(*robot)) * Forward);
  Lens() = {EyeInSights(*robot),
            aim * (addShake ? addedRecoilRotation : Rotation{}) * CrosshairCentering(camera->fieldOfView)};
  // A robot on its roof has its gun in the ground.
  constexpr float LeastAbove = 0.2f;
  Lens().position = Ground::LiftOut(Lens().position, LeastAbove);

  const float lean = RollSeenFrom(EulerOf(aim).y, playerRotationDampedForAttachZ) *
                     robot->movement->ByKind(settings.attachZWheelsADS, settings.attachZLegsADS,
                                             settings.attachZWingsADS, settings.attachZHeliADS);
  const float eased = GameSettings::Graphics().smoothLerpZeroToOneOfSpeed.At(ShareTurnedToGun(timeEntered));
  RollAboutCrosshair(BlendAngle(leanBefore, lean + sway.angles.z, Clamp01(eased)));
}
