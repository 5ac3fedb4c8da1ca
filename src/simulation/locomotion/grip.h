// Grip: each physics step takes away some of what a robot slides sideways.
#pragma once

struct Movement;

struct GripSituation {
  float slide = 0;  // metres a second to the right
  float forwardSpeed = 0;
  float drift = 0;  // from 0 to 1, where there is no grip left
  float slopeDegrees = 0;
  bool isBraking = false;
  bool hasJustCollided = false;
};

float CancelledSlide(const GripSituation& situation, const Movement& part, float seconds);
