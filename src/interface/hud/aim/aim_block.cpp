#include "hud/aim/aim_block.h"

#include "camera/camera_manager.h"
#include "catalogue/weapon.h"
#include "physics/cast.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

std::optional<AimBlock> FindAimBlock(const Player& robot, Vector3 camera) {
  const GameGeneralSettings& tuning = GameSettings::General();
  CarGun* gun = robot.ActiveCarGun();
  if (!gun || !gun->weaponObject || robot.aiming) return std::nullopt;
  const Vector3 muzzle = gun->GetFutureMuzzlePosition(), way = robot.gunTargetUnassisted - muzzle;
  // A gun that is stuck in a wall doesn't fire at all.
  if (!IsWayClear(robot.centerPosition, muzzle)) return AimBlock{muzzle, muzzle};
  if (gun->weapon->firesLikeMortar) return std::nullopt;  // it shoots over walls
  const float reach =
      std::min(tuning.maxDistanceToShowAimBlock, Length(way) - tuning.aimBlockedMinDifferenceDistance);
  if (reach <= 0) return std::nullopt;
  const CastFilter walls{CameraManager::GeometryRaycastMask()};
  const std::optional<Hit> hit = CastRay({muzzle, Unit(way)}, reach, walls);
  if (!hit || Angle(robot.gunTargetUnassisted - camera, hit->point - camera) <=
                  tuning.aimBlockedOnlyIfAngleGreaterThan)
    return std::nullopt;
  // Past a far corner or edge, instant shots follow the sight.
  if (!CastRay(gun->LineOfFire(robot.gunTargetUnassisted), reach, walls)) return std::nullopt;
  return AimBlock{muzzle, hit->point};
}
