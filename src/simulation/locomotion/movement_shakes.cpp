/*
 * Turns a jump, a turbo, hard braking and a step into jolts of the view, all sent as waves through
 * CarSmoothFollow::JoltView. The player's own jump, turbo and braking come with a fixed distance,
 * so that they feel the same wherever the camera is. A step goes by the place of the foot instead.
 */
#include "locomotion/movement_shakes.h"

#include "camera/car_smooth_follow.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "physics/rigid_body.h"
#include "robot/player.h"
#include "tuning/camera_recoil.h"
#include "tuning/camera_settings.h"
#include "tuning/game_settings.h"

constexpr float JumpPower = 30, OwnDistance = 8;

void ShakeForJump(const Player& jumper) {
  CarSmoothFollow::JoltView({.position = jumper.centerPosition,
                             .power = JumpPower,
                             .fixedDistance = jumper.isMine ? OwnDistance : -1,
                             .isWave = true});
}

void ShakeForTurbo(const Player& own) {
  const CameraSettings& camera = GameSettings::Camera();
  CarSmoothFollow::JoltView({.position = own.centerPosition,
                             .power = camera.turboInstantShake,
                             .fixedDistance = OwnDistance,
                             .isWave = true,
                             .curves = CameraRecoil::Named(camera.turboRecoil)});
}

void ShakeForHardBraking() {
  const CameraSettings& camera = GameSettings::Camera();
  CarSmoothFollow::JoltView({.power = camera.highSlowdownShakeAmount,
                             .fixedDistance = OwnDistance,
                             .isWave = true,
                             .axis = camera.highSlowdownShakeAxis});
}

void ShakeForStep(const Player& own, Vector3 foot) {
  // A robot of 2000 kilograms gives 1.5 * 6 = 9 before the multipliers of its movement and body.
  // From a distance of 40 on, no jolt is sent.
  constexpr float Power = 1.5f, PowerPerKilogram = 6.f / 2000, FeltWithin = 40;
  if (own.distanceFromCamera >= FeltWithin) return;
  CarSmoothFollow::JoltView({.position = foot,
                             .power = Power * PowerPerKilogram * own.rigidbody->mass *
                                      own.movement->camShakeMultiplier * own.body->camShakeMultiplier,
                             .isWave = true});
}
