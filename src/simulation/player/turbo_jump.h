// Turbo bursts, jumps, flips, and the spins in the air that earn points.
#pragma once
#include "base/space.h"

struct TurboJump {
  bool turboInUse = false, turboBefore = false, hadGroundSinceTurboEnded = false;
  float timeLastUsedTurbo = 0, timeLastUsedTurboWhenNotUsingBefore = 0, timeLastUsedSuperTurbo = 0;
  Vector3 velocityBeforeTurbo, turboDirection;
  float speedBeforeTurbo = 0;
  float timeLastDidLightSpeed = -10;

  bool jumping = false, jumpingLastFrame = false;
  bool hadAllGroundSinceJump = true, hadFlatGroundSinceJump = true;
  float timeLastJumped = -10, timeLastDidVerticalMovement = -10;
  float timeLastFlipped = 0, flipAngles = 0;

  float startYAngleWhenComingOffGround = 0, percent360Completed = 0, timeLastAwardedAirTime = 0;
  bool completedHalf360 = false;
  int current360count = 0;
};
