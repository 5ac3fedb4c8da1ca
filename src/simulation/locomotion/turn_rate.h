// How fast a robot turns, in degrees a second to the right. It turns like a bicycle: by speed over radius.
#pragma once

struct Movement;

float YawRate(float speed, float steerDegrees, float wheelBase, float leastRadius = 0);

struct TurnContact {
  int wheelsGrounded;
  bool hasFrontAndRear;
  float secondsOnGround;
};
// The share of the rate that this much contact with the ground can give.
float TurnShare(const Movement& part, TurnContact contact);
