// The half of moving that runs once a frame: how the robot turns, lines up, and how fast it goes.
#include "locomotion/rotation_step.h"

#include "base/clock.h"
#include "base/easing.h"
#include "locomotion/headings.h"

// Frames may come faster than physics steps, so it goes on from the turn that still waits for one.
RotationStep::RotationStep(Player& player)
    : DrivenRobot(player, Clock::FrameTime()),
      input(car.ShapedInput()),
      wanted(car.IntendedRotation()),
      rotation(body.NextRotation()),
      tilt(Angle(rotation * Up, Up)) {}

// Only the roll is eased to zero; pitch and yaw keep their values. From 85 degrees of tilt on it
// stays out, so a robot on its side or roof is not rolled back here.
static void LevelRollInAir(RotationStep& step) {
  const float rate = step.part.speedAlwaysLerpZToZero;
  if (step.car.hasAnyGround || rate <= 0 || Angle(step.rotation * Up, Up) >= 85) return;
  const Vector3 angles = EulerOf(step.rotation);
  step.rotation = Damp(step.rotation, Euler({angles.x, angles.y, 0}), rate, step.seconds);
}

static bool IsLeftToSprings(const RotationStep& step) {
  return step.car.hasAllGround && step.Since(step.player.timeLastDidVerticalMovement) >= 0.5f;
}

// The step comes by value, so the stages turn a copy, and the body learns of it only through
// TurnTo at the end.
static void MoveBody(RotationStep step) {
  if (step.FallsBack()) return;
  // Each pass uses the whole frame time: a count of 2 applies the turn rate and the smoothing
  // twice over.
  for (int i = 0; i < step.car.groundIterations; i++) {
    ApplyTurnRate(step);
    LevelRollInAir(step);
    if (!IsLeftToSprings(step)) SmoothAttitude(step, ChooseAttitude(step, ProbeGround(step)));
  }
  if (step.player.flying) FollowCameraInFlight(step);
  // Comes after the turning, because the climb is measured on the rotation that the stages have
  // reached.
  const SpeedChange change = ModelSpeed(step);
  ApplyDrive(step, change);
  StopAtWall(step, change);
  if (step.rotation != step.body.NextRotation()) step.body.TurnTo(Unit(step.rotation));
}

void SimpleCarController::DoMoveRotation() {
  if (playerControlledByClient && Clock::FrameTime() > 0) MoveBody(RotationStep(*player));
  // Stored after the move and for robots driven elsewhere too, so the speed model still reads the
  // value of the frame before.
  rotationLastFixedUpdate = vehicleRigidbody->Exact().rotation;
}

// Lays the camera's heading on the robot's own ground plane and turns it by the stick: {0, 1}
// gives the camera's heading, {1, 0} a quarter turn to its right.
Rotation SimpleCarController::IntendedRotation() const {
  const Rotation own = vehicleRigidbody->Exact().rotation;
  const Vector2 stick = intendedMovementDirection;
  if (!useIntendedRotations || stick == Vector2{} || player->flying) return own;
  const Vector3 up = own * Up;
  const Rotation cameraOnGround = Along(OnPlane(LevelYaw(CameraRotation()) * Forward, up), up);
  return Along(cameraOnGround * Vector3{stick.x, 0, stick.y}, up);
}
