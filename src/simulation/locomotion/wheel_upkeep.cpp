// Springs, brakes and steering of the wheels, fitted to the robot's mass.
#include "base/easing.h"
#include "locomotion/physics_step.h"
#include "physics/wheel.h"
#include "room/players.h"

// Only the deviation from the default mass is weighted: twice that mass with a factor of 0.5 gives
// 1 + (2 - 1) * 0.5 = 1.5. Without a positive default there is nothing to divide by, and the value
// stays unscaled.
static float ScaleForMass(float mass, float defaultMass, float factor) {
  return defaultMass > 0 ? 1 + (mass / defaultMass - 1) * factor : 1;
}

// The wheels of another machine's robot are only for the eye.
static bool NeedsWheels(const DrivenRobot& robot) {
  constexpr float Near = 50, AimedAt = 30;
  const Player& player = robot.player;
  const bool isSeenWell = player.renderersShown && player.inCameraView &&
                          (player.distanceFromCamera < Near || player.angleFromCamera < AimedAt ||
                           &player == Players::ClosestOrFocusPlayer());
  // The client's own robot keeps its wheels whatever the camera sees, and so does the local
  // player's killer, even dead or out of view.
  return robot.car.playerControlledByClient || (player.IsAlive() && isSeenWell) ||
         player.IsLocalPlayerKiller();
}

void KeepUpWheels(const DrivenRobot& robot) {
  constexpr float HandBrakeApplicationSpeed = 1.5f, IdleTorque = 100, UndampedAfterJump = 0.5f;
  SimpleCarController& car = robot.car;
  const Player& player = robot.player;
  const Movement& part = robot.part;
  const float brakeRate = player.handBraking ? HandBrakeApplicationSpeed : car.brakeApplicationSpeed;
  // Builds up step by step, at 1.5 a second in full after about 0.67 seconds, but drops to 0 at
  // once on release. The handbrake only changes the pace: without braking set it does nothing
  // here.
  car.brakeIntensity = player.braking ? Toward(car.brakeIntensity, 1, brakeRate * robot.seconds) : 0;
  car.UpdateWheelSteeringAngles();

  const float mass = robot.body.mass;
  const float spring =
      part.wheelSpringValue * ScaleForMass(mass, part.springFactorDefaultMass, part.springMassFactor);
  const float damper =
      robot.Since(player.timeLastDidVerticalMovement) < UndampedAfterJump
          ? 0
          : part.wheelDamperValue * ScaleForMass(mass, part.damperFactorDefaultMass, part.damperMassFactor);
  const bool isNeeded = NeedsWheels(robot);
  for (size_t i = 0; i < car.wheels.size(); i++) {
    SprungWheel& wheel = *car.wheels[i];
    // Switched only on a change. The values below are written to disabled wheels too, so one that
    // comes back is up to date.
    if (wheel.IsEnabled() != isNeeded) wheel.SetEnabled(isNeeded);
    wheel.spring = spring;
    wheel.damper = damper;
    wheel.travel = part.wheelSuspensionDistance * robot.hull.wheelSuspensionDistanceMultiplier;
    wheel.dampingRate = Blend(0.2f, 0.6f, car.brakeIntensity);
    wheel.motorTorque = car.wheelWorking[i] ? IdleTorque : 0;
    // Grows with mass, so that a heavy robot doesn't brake more weakly.
    wheel.brakeTorque = car.wheelWorking[i] ? car.brakeTorque * car.brakeIntensity * mass / UsualMass : 0;
  }
}
