// Turbo bursts, jumps, flips, and the spins in the air that earn points.
#pragma once

struct TurboJump {
  bool turboInUse = false;
  float timeLastUsedTurbo = -10, timeLastUsedTurboWhenNotUsingBefore = -10, timeLastUsedSuperTurbo = -10;

  bool jumping = false, jumpingLastFrame = false;
  bool hadAllGroundSinceJump = true, hadFlatGroundSinceJump = true;
  float timeLastJumped = -10, timeLastDidVerticalMovement = -10;
  float timeLastThrownAhead = -10;  // by an addon
  float timeLastFlipped = -10;

  float startYAngleWhenComingOffGround = 0, timeLastAwardedAirTime = 0;
  bool completedHalf360 = false, hasTumbled = false;
  int current360count = 0, spinsPaid = 0;  // of this leap
  int mostSpinsPaid = 0;                   // in one leap of this match
  float timeLastPaidSpin = -100;
};
