// The point that the local robot's guns aim at: whatever lies under the crosshair.
#include "assembly/player_part_collider.h"
#include "base/easing.h"
#include "camera/aim_ray.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/weapon.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "picture/camera.h"
#include "robot/player.h"
#include "tuning/game_settings.h"
#include "tuning/gun_settings.h"
#include "weapons/guns/car_gun.h"

namespace {
constexpr float FarAway = 10000;

struct Sighting {
  Ray ray;
  float distance;  // to what it meets
  Vector3 gun;
  const Player& shooter;
};

Player* LivingRobotWith(const Collider& collider) {
  const PlayerPartCollider* part = collider.Object().Find<PlayerPartCollider>();
  return part && part->player && part->player->IsAlive() ? part->player.Get() : nullptr;
}

// Shots leave beside the camera and meet its line at one distance only. With an enemy near that line, they
// shall meet it there and not at the hills behind.
std::optional<Vector3> TargetBesideEnemy(const Sighting& sighting, bool hasLimits) {
  const GunSettings& settings = GameSettings::Guns();
  const Ray& ray = sighting.ray;
  const float radius =
      hasLimits ? settings.rayThicknessVsDistance.At(sighting.distance) : settings.adsTargetRayThickness;
  const auto isOfEnemy = [&](const Collider& collider) {
    const Player* robot = LivingRobotWith(collider);
    return robot && !robot->SameTeamAs(sighting.shooter);
  };
  const std::optional<Hit> hit = CastSphere(ray, radius, std::min(sighting.distance, FarAway),
                                            {.layers = CameraManager::OnlyPlayerRaycastMask(),
                                             .skippedBody = sighting.shooter.rigidbody,
                                             .accepts = isOfEnemy});
  if (!hit) return std::nullopt;
  const float along = Dot(hit->point - ray.start, ray.direction);
  if (along <= 0 || along > sighting.distance) return std::nullopt;
  if (hasLimits &&
      Distance(hit->point, ray.At(along)) > settings.rayMaxDistanceFromCenterVsDistance.At(along))
    return std::nullopt;

  const Vector3 plain = ray.At(sighting.distance) - sighting.gun, abreast = ray.At(along) - sighting.gun;
  const float mostTurn = hasLimits ? settings.rayMaxAngleFromOriginVsDistance.At(Length(abreast)) : 180;
  if (Angle(plain, abreast) > mostTurn && !settings.moveAngleToMaxIfTooFar) return std::nullopt;
  const float farthest = settings.clampDistanceToOriginalHitDistance ? sighting.distance : FarAway;
  const Vector3 wanted = ray.At(std::min(along + settings.rayAddDistance, farthest)) - sighting.gun;
  const Rotation turned = Toward(Along(plain), Along(wanted), mostTurn);
  return sighting.gun + Blend(Along(plain), turned, Clamp01(settings.lerpBetweenOriginalAndNewAngle)) *
                            Forward * Length(abreast);
}
}  // namespace

Vector3 CarSmoothFollow::GetGunTarget(bool setAndUseLimits, bool useSpherecast) {
  Ray ray = CrosshairRay(Lens(), camera->fieldOfView);
  Player* robot = Player::LocalPlayer;
  if (!robot) return ray.At(FarAway);
  const GunSettings& settings = GameSettings::Guns();
  const Vector3 gun = GunPosition(*robot);
  ray.start = ray.At(Distance(ray.start, gun));  // what lies between camera and gun is no target

  const CastFilter filter{CameraManager::PlayerRaycastMask(), robot->rigidbody};
  const float radius = settings.thicknessOfGunTargetCast;
  const std::optional<Hit> hit =
      radius > 0 ? CastSphere(ray, radius, FarAway, filter) : CastRay(ray, FarAway, filter);
  MarkAimedAt(hit ? LivingRobotWith(*hit->collider) : nullptr, *robot);

  const Sighting sighting{ray, hit ? hit->distance : FarAway, gun, *robot};
  std::optional<Vector3> besideEnemy;
  if (!playerAimingOn && useSpherecast && settings.castOtherRayForPlayers)
    besideEnemy = TargetBesideEnemy(sighting, setAndUseLimits);
  aimsAtNoEnemy = !besideEnemy && (!playerAimingOn || aimsAtTeammate);
  const Vector3 target = besideEnemy.value_or(ray.At(sighting.distance));
  if (setAndUseLimits) robot->gunTarget = robot->gunTargetUnassisted = target;
  return target;
}

// The crosshair stays on it while the eye moves between the gun and its place behind the robot. For one right
// before the muzzle that would turn the view to the sky or the ground; only enemies may turn it a little.
Vector3 CarSmoothFollow::PointToKeep(Vector3 target, Vector3 eye, const Player& robot) const {
  constexpr float NearestEnemy = 5;
  const Vector3 way = Unit(target - eye);
  const float nearest = Dot(GunPosition(robot) - eye, way) + (aimsAtNoEnemy ? NearestToKeep : NearestEnemy);
  return eye + way * std::max(Distance(eye, target), nearest);
}

void CarSmoothFollow::AimGuns(Player& robot, bool useSpherecast) {
  const Vector3 way = GetGunTarget(true, useSpherecast) - GunPosition(robot);
  currentGunRange = Length(way);
  if (robot.aiming) return;  // the look turns the gun itself
  robot.gunEulerAngles = EulerOf(Along(way));
  if (CarGun* gun = robot.ActiveCarGun()) gun->aim = Along(way);
}

void CarSmoothFollow::MarkAimedAt(Player* aimedAt, const Player& robot) {
  if (playerAimingOn) playerAimingOn->aimingDirectlyOnThisPlayer = false;
  playerAimingOn = aimedAt;
  if (aimedAt) centerAimedOn = aimedAt->centerPosition;
  const bool isTeammate = aimedAt && aimedAt->SameTeamAs(robot);
  aimsAtTeammate = isTeammate && !robot.ActiveWeapon()->beam;  // beams heal
  if (aimedAt) aimedAt->aimingDirectlyOnThisPlayer = !isTeammate;
}

Vector3 CarSmoothFollow::GunPosition(const Player& robot) {
  const CarGun* gun = robot.ActiveCarGun();
  return gun ? gun->Object().Position() : robot.AverageTurretPosition();
}
