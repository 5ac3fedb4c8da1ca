/*
 * Shifts a robot's trail backward each frame at a steady speed, and switches itself off at the
 * start if robot or trail is missing or the robot is not on display.
 */
#include "effects/fake_trail.h"

#include "base/clock.h"
#include "objects/component_entry.h"
#include "picture/ribbons.h"
#include "robot/player.h"

COMPONENT(FakeTrail);

void FakeTrail::FirstFrame() {
  robot = Object().FindAbove<Player>();
  trail = Object().Find<TrailRibbon>();
  SetEnabled(robot && trail && robot->IsOnDisplay());
}

void FakeTrail::Update() {
  constexpr float Speed = 4.5f;
  if (robot && trail) trail->Shift(robot->Object().Ahead() * (-Speed * Clock::FrameTime()));
}
