/*
 * Turns the robot's motion into a shift and a tilt of the camera. Each configured movement
 * measures one number, from which each of its outputs derives a strength and eases towards its own
 * goal; the eased values are then summed and scaled. Easing state is matched to outputs by
 * position alone, so reordering the settings during play would hand it to the wrong output.
 */
#include "camera/camera_sway.h"

#include "base/easing.h"
#include "catalogue/movement.h"
#include "robot/player.h"
#include "tuning/camera_settings.h"
#include "tuning/game_settings.h"

namespace {
constexpr float RemoteRotationShare = 0.5f;  // what comes over the network is less smooth

Vector3 Quantity(CameraInputType type, const Player& robot) {
  switch (type) {
    case CameraInputType::Velocity:
      return robot.Velocity();
    case CameraInputType::Acceleration:
      return robot.acceleration;
    case CameraInputType::AccelerationSmoothed:
      return robot.accelerationSmoothed;
    case CameraInputType::AngularVelocity:
      return robot.angularVelocity;
  }
  return {};
}

float Measure(const CameraInput& input, const Player& robot, Rotation camera) {
  const Vector3 quantity = Quantity(input.inputType, robot);
  // A magnitude has no direction, so the axis and both of its frames of reference are ignored.
  if (input.useMagnitude) return Length(quantity);
  // The camera's angles are scaled one by one before the axis is turned: a multiplier of (0, 1, 0)
  // keeps the heading and drops pitch and roll.
  if (input.relativeToCamera)
    return Dot(Euler(Scale(EulerOf(camera), input.relativeToCameraAnglesMult)) * input.axis, quantity);
  return Dot(input.axisIsRelative ? robot.Object().WorldRotation() * input.axis : input.axis, quantity);
}

float Strength(const CameraMovementOutput& output, float measure, const Player& robot) {
  const float bounded = std::min(std::max(measure, output.valueMinMax.x), output.valueMinMax.y);
  const float grounded = Player::LocalPlayer ? Clamp01(Player::LocalPlayer->isGroundedSmooth) : 1;
  // The sign goes after bounding: with limits of -3 and 3, a measure of -5 becomes -3 and then 3.
  return (output.absoluteValue ? std::abs(bounded) : bounded) * output.modifier *
         Blend(output.modifierUnGrounded, output.modifierGrounded, grounded) *
         robot.movement->ByKind(output.modifierWheels, output.modifierLegs, output.modifierWings,
                                output.modifierHeli);
}
}  // namespace

void CameraSway::Advance(const Player& robot, Rotation camera, float seconds) {
  const CameraSettings& settings = GameSettings::Camera();
  shift = angles = {};
  size_t count = 0;
  for (const CameraMovement& movement : settings.cameraMovements) {
    const float measure = Measure(movement.input, robot, camera);
    for (const CameraMovementOutput& output : movement.outputs) {
      if (count == outputs.size()) outputs.emplace_back();
      Output& state = outputs[count++];
      // The slot is already counted, which keeps later outputs matched to their state. Clearing it
      // makes the output start from rest when switched on again.
      if (output.modifier <= 0) {
        state = {};
        continue;
      }
      const float strength =
          Strength(output, measure, robot) * (robot.isMine ? 1 : movement.input.notMineMultiplier);
      const auto ease = [&](Eased& eased, Vector3 goal) {
        // Spring carries a speed from frame to frame, so it needs the stored one; Damp works from
        // the value alone.
        return eased.value = output.useSmoothDamp
                                 ? Spring(eased.value, goal, eased.speed, output.lerpSpeed, seconds)
                                 : Damp(eased.value, goal, output.lerpSpeed, seconds);
      };
      shift += ease(state.shift, output.cameraRelativePositionOutput * strength);
      angles += ease(state.angles, output.cameraRotationOutput * strength);
    }
  }
  shift *= settings.globalPositionMultiplier;
  angles *= settings.globalRotationMultiplier * (robot.IsSimulatedHere() ? 1 : RemoteRotationShare);
  // Only the result is cleared; the easing goes on underneath.
  if (robot.InSpawnBox()) shift = angles = {};
}
