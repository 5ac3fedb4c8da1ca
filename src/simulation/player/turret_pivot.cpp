// Where the turret stands, and the point near it that the camera circles.
#include "base/clock.h"
#include "base/easing.h"
#include "camera/follow_sizes.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/turret.h"
#include "core/ui_settings.h"
#include "robot/player.h"
#include "tuning/camera_settings.h"
#include "tuning/game_settings.h"

namespace {
constexpr float LeadTime = 0.018f;
constexpr float GroundToAirTime = 0.4f;
constexpr float GunAngleRate = 12;
constexpr float RigidDampSpeed = 30;  // from here on the pivot sticks to the turret

float LeadFactor(const Player& player, const CameraSettings& camera) {
  return player.body->cameraBotVelocityMultiplier * player.turret->cameraBotVelocityMultiplier *
         camera.cameraBotVelocityMultiplier *
         player.movement->ByKind(
             camera.cameraBotVelocityMultiplierWheels, camera.cameraBotVelocityMultiplierLegs,
             camera.cameraBotVelocityMultiplierWings, camera.cameraBotVelocityMultiplierHeli);
}

void DampTurretOffset(Player& player, const CameraSettings& camera) {
  const float seconds = Clock::FrameTime();
  const float goal =
      player.hasGroundThisFrame || player.flying ? camera.dampToTurretSpeed : camera.dampToTurretSpeedInAir;
  float& speed = player.currentDampToTurretSpeed;
  speed =
      Toward(speed < 0 ? goal : speed, goal,
             seconds * std::abs(camera.dampToTurretSpeedInAir - camera.dampToTurretSpeed) / GroundToAirTime);
  const Vector3 offset = player.activeTurret->Position() - player.Object().Position();
  player.lerpedTurretOffset =
      speed >= RigidDampSpeed ? offset : Damp(player.lerpedTurretOffset, offset, speed, seconds);
}
}  // namespace

void Player::RefreshActiveTurret() {
  activeTurret = turrets.empty() ? nullptr : turrets[0];
  activeTurretDefaultPosition = activeTurret ? activeTurret->local.position : Vector3{};
  hullUnderTurret = Object().WorldRotation();
}

Vector3 Player::AverageTurretPosition() const {
  Vector3 sum;
  float count = 0;
  for (const SceneObject* turret : turrets) {
    if (!turret) continue;
    sum += turret->Position();
    count++;
  }
  return count > 0 ? sum / count : Object().Position();
}

Vector3 Player::AverageTurretPositionLerped() const {
  if (holdingBox) return holdingBox->Position();
  if (!activeTurret) return lerpedPosition;
  const CameraSettings& camera = GameSettings::Camera();
  const Vector3 lead = smoothVelocity * (LeadFactor(*this, camera) * LeadTime);
  const auto& settings = UISettings::Current();
  if (movement->attachCamToTurret || IsInFirstPerson(*this) ||
      (settings.customCameraSettings && settings.cameraAttachPoint == 1))
    return activeTurret->Position() + lead;
  return lerpedPosition + lerpedTurretOffset + lead;
}

void Player::EaseForCamera() {
  const CameraSettings& camera = GameSettings::Camera();
  const float seconds = Clock::FrameTime();
  const Pose place = Object().World();
  const float onGround = camera.vehiclePositionLerpSpeedCamera,
              inAir = camera.vehiclePositionLerpSpeedCameraInAir;
  currentPosLerpSpeedCam =
      hasGroundThisFrame || flying
          ? Toward(currentPosLerpSpeedCam, onGround, seconds * std::abs(onGround - inAir) / GroundToAirTime)
          : inAir;
  lerpedPosition =
      Spring(lerpedPosition, place.position, currentLerpPosVelocity, currentPosLerpSpeedCam, seconds);
  if (activeTurret) DampTurretOffset(*this, camera);
  dampedRotation = Damp(dampedRotation, place.rotation, camera.playerRotationDampSpeedForCamera, seconds);
  easedGunRotation = Damp(easedGunRotation, Euler(gunEulerAngles), GunAngleRate, seconds);
  isGroundedSmooth = Toward(isGroundedSmooth, hasGroundThisFrame, seconds * camera.isGroundedSmoothSpeed);
}

void Player::SettleForCamera() {
  lerpedPosition = Object().Position();
  currentLerpPosVelocity = {};
  currentPosLerpSpeedCam = GameSettings::Camera().vehiclePositionLerpSpeedCamera;
  lerpedTurretOffset = AverageTurretPosition() - lerpedPosition;
  dampedRotation = Object().WorldRotation();
}
