// How fast a robot should go after this frame. Speed is set, not earned by torque: that is what makes the
// robots answer at once.
#pragma once

struct Movement;

float TopSpeedOnSteeredTracks(float top, float steerDegrees);

// Speeds are forward, in metres a second.
struct SpeedSituation {
  float speed = 0, top = 0, acceleration = 0;
  float steerDegrees = 0;
  bool hasContact = true;  // with the ground, or on wings with the air
  bool isBraking = false;
  bool isCoasting = false;  // no throttle, and no turbo of late
  bool isOnSlowGround = false;
};

bool IsSwitchingDirection(const SpeedSituation& situation);
float NextSpeed(const SpeedSituation& situation, const Movement& part, float seconds);
