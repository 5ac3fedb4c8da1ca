/*
 * Turns the controls into wheel angles, brake torque and pushes on the body, once in each physics
 * step. Steering, driving and righting run in that order and share the body and the wheels that
 * Created collects.
 */
#include "proving_ground/trial_car.h"

#include "base/clock.h"
#include "base/easing.h"
#include "objects/component_entry.h"
#include "physics/rigid_body.h"
#include "physics/wheel.h"

COMPONENT(TrialCar);

float TrialCar::Speed() const {
  return Dot(body->Velocity(), Object().Ahead());
}

void TrialCar::Created() {
  body = Object().Find<RigidBody>();
  for (SprungWheel* wheel : Object().AllBelow<SprungWheel>()) wheels.push_back(wheel);
  body->SetCentreOfMass(Up * 0.55f);
}

void TrialCar::PhysicsStep() {
  Steer();
  Accelerate();
  KeepUpright();
}

void TrialCar::Steer() {
  constexpr float LocksPerSecond = 5, WheelBase = 2.7f;
  steering = Toward(steering, controls.steering, LocksPerSecond * Clock::StepTime());
  // The angle at which a car with this wheel base turns at turnRate, so the lock narrows with
  // speed. With the default values it is 90 degrees at rest, cut to widestLock, and about 10.6 at
  // a speed of 24.
  const float lock =
      std::atan2(WheelBase * turnRate / DegreesPerRadian, std::fabs(Speed())) * DegreesPerRadian;
  // Only wheels ahead of the car's origin steer.
  for (SprungWheel* wheel : wheels)
    if (wheel->Object().local.position.z > 0) wheel->steerAngle = steering * std::min(lock, widestLock);
}

void TrialCar::Accelerate() {
  constexpr float CoastingShare = 0.15f;
  const float speed = Speed();
  // Throttle against the motion brakes first: -1 at a speed of 5 gives -5 and brakes, at 0.5 it
  // gives -0.5 and already pushes backwards.
  const bool isStopping = controls.isBraking || controls.throttle * speed < -1;
  // The push fades late: at half of topSpeed it is still 15 of 16, at topSpeed nothing.
  const float push = isStopping ? 0
                                : controls.throttle * acceleration *
                                      (1 - std::pow(Clamp01(std::fabs(speed) / topSpeed), 4.f));
  for (SprungWheel* wheel : wheels) {
    wheel->brakeTorque = brakeTorque * (isStopping ? 1 : controls.throttle == 0 ? CoastingShare : 0);
    // Each wheel brings its share only while it touches, so a car with half its wheels in the air
    // gets half the push.
    if (const WheelContact* contact = wheel->Touched())
      body->Push(contact->forward * (push / static_cast<float>(wheels.size())), PushKind::Acceleration);
  }
}

void TrialCar::KeepUpright() {
  constexpr float Overturned = 0.4f, Patience = 2, Levelling = 14, Calming = 4;
  const Vector3 up = Object().Above();
  // Levels the car only in the air. The calming leaves out spin about the vertical, so a jump
  // keeps its turn.
  if (std::ranges::none_of(wheels, [](SprungWheel* wheel) { return wheel->Touched(); }))
    body->Twist(Cross(up, Up) * Levelling - OnPlane(body->Spin(), Up) * Calming, PushKind::Acceleration);

  // Below 0.4 the car leans more than about 66 degrees. One step above that starts the count
  // again, so only lying over without a break gets it set upright.
  secondsOverturned = up.y < Overturned ? secondsOverturned + Clock::StepTime() : 0;
  if (secondsOverturned > Patience)
    body->Place({body->WorldCentreOfMass() + Up, Along(OnPlane(Object().Ahead(), Up))});
}
