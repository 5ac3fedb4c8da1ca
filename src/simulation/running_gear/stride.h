// How a walker's legs go, eased from how it moves: which way
// they reach, how quickly they step, and whether it sprints.
#pragma once
#include "base/clock.h"
#include "running_gear/gait.h"

class Stride {
 public:
  struct Motion {
    Vector3 velocity;  // level, as the walker sees it
    float legSize = 1;
    float sprintSpeed = 0;
    bool canSprintSideways = false;
  };
  Pace Advance(const Motion& motion, float seconds);

  // Also for a moment after one that was too short to be seen.
  bool LooksSprinting() const;

 private:
  Vector3 lastLocalXZ, lerpedXZ, moveXZ;
  float timeWithNoSpeed = 0, sprintLerp = 0;
  float timeSprinting = 0, timeStoppedSprinting = LongAgo;
  bool isShortSprint = false;

  void TimeSprint(bool sprints, float seconds);
  void FollowDirection(Vector3 velocity, float legSpeed, float seconds);
};
