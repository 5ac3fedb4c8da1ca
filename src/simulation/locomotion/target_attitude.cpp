#include "locomotion/target_attitude.h"

#include "base/easing.h"
#include "locomotion/rotation_step.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/heli_settings.h"
#include "tuning/wheel_settings.h"
#include "tuning/wing_settings.h"

Rotation FallingAttitude(Rotation own, Vector3 groundUp, Vector3 groundForward, float keptForward,
                         float uprightShare) {
  return Along(Blend(Unit(groundForward), own * Forward, Clamp01(keptForward)),
               Blend(groundUp, Up, Clamp01(uprightShare)));
}

Rotation WingAttitude(Rotation own, Rotation camera, float yawRate, float steepestPitch) {
  const WingSettings& wings = GameSettings::Wings();
  const Vector3 look = EulerOf(camera);
  const float bank = Toward(0, -yawRate * wings.zRotationAmount, wings.maxZAngle);
  const Vector3 up = Euler({Toward(0, NormalizeAngle(look.x), steepestPitch), look.y, bank}) * Up;
  return Along(OnPlane(own * Forward, up), up);
}

Rotation RotorAttitude(Rotation camera, float yawRate) {
  constexpr float NoseUpPerAssist = 1 / 2.f;  // with more a pilot who looks up would no longer get ahead
  const HeliSettings& heli = GameSettings::Heli();
  const Vector3 look = EulerOf(camera);
  const float pitch = heli.xRotationAdd + NormalizeAngle(look.x) * heli.heliXRotationMultiplier;
  const float highest =
      std::min(heli.heliXRotationLimit, NoseUpPerAssist * heli.xRotationMoveForwardAssistAngle);
  return Euler({Clamp(pitch, -highest, heli.heliXRotationLimit), look.y,
                Toward(0, yawRate * heli.rotateZWithYRotationSpeed, heli.rotateZWithYLimit)});
}

static Rotation FlyingAttitude(const RotationStep& step) {
  constexpr float BankOfFullStick = -30;
  SimpleCarController& car = step.car;
  if (step.part.wings)
    return WingAttitude(step.rotation, car.lastCameraRotationWhenMoving, car.rotationSpeed,
                        step.part.groundHighAngle);
  if (step.player.isMine) car.inputCameraRot = RotorAttitude(CameraRotation(), car.rotationSpeed);
  return car.inputCameraRot * About(Forward, BankOfFullStick * car.RawInput().x);
}

static Rotation WithLessRoll(Rotation rotation, float degrees) {
  const Vector3 angles = EulerOf(rotation);
  return Euler({angles.x, angles.y, TowardAngle(angles.z, 0, degrees)});
}

AttitudeTarget ChooseAttitude(const RotationStep& step, ProbedGround ground) {
  const SimpleCarController& car = step.car;
  if (step.player.flying) {
    const Rotation rotation = FlyingAttitude(step);
    return {rotation, rotation * Up, true};
  }
  if (car.hasAnyGround) return {Along(ground.forward, ground.up), ground.up, ground.isUsable};
  Rotation rotation = FallingAttitude(step.rotation, ground.up, ground.forward, car.keepXRotationMultiplier,
                                      step.part.airLerpMixUpValue);
  if (step.Since(car.timeLastHadAnyGround) >= GameSettings::Wheels().rotateZToZeroInAirAfterTime)
    rotation = WithLessRoll(rotation, GameSettings::General().wheelRotateZToZeroAmount);
  return {rotation, ground.up, ground.isUsable};
}

void FollowCameraInFlight(RotationStep& step) {
  constexpr float SecondsAfterRespawn = 0.4f, SteepestRotorPitch = 50, SteepestRotorRoll = 60;
  SimpleCarController& car = step.car;
  if (step.part.helicopter) {
    const Vector3 angles = EulerOf(step.rotation);
    const float pitch = NormalizeAngle(angles.x), roll = NormalizeAngle(angles.z);
    if (std::fabs(pitch) > SteepestRotorPitch || std::fabs(roll) > SteepestRotorRoll)
      step.rotation =
          Euler({Toward(0, pitch, SteepestRotorPitch), angles.y, Toward(0, roll, SteepestRotorRoll)});
    return;
  }
  // With the stick released the player may look around while the wings fly on.
  const bool looksAround = Length(car.RawInput()) <= StickAtRest &&
                           step.Since(step.player.timeLastRespawned) >= SecondsAfterRespawn;
  const Rotation look = step.player.isMine ? CameraRotation() : car.inputCameraRot;
  const float slowTurn = GameSettings::Wings().autoMoveToCameraWhenNoInputSpeed * step.seconds;
  car.lastCameraRotationWhenMoving =
      looksAround ? Toward(car.lastCameraRotationWhenMoving, look, slowTurn) : look;
}
