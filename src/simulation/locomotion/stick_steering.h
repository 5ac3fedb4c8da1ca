// From a stick to steering and throttle: like a car's pad, or towards where the stick points on the screen.
#pragma once
#include "robot/controller_state.h"

Vector2 LikeCarPad(Vector2 touchStick);

enum class Travel { OnGround, InAir, OnWings, OnRotor };

struct StickSituation {
  Vector2 stick;
  bool isTouch = false;
  MovementSetting setting = MovementSetting::MoveToJoystick;
  Travel travel = Travel::OnGround;
  Rotation robot{}, camera{};
  float headingFromCamera = 0;
  float forwardSpeed = 0;
};

struct StickSteering {
  Vector2 input;
  float turnLeft = DrivingInput::NoHeadingAsked;  // degrees
  bool isOnCourse = false;                        // the wheels may then straighten at once
};

StickSteering SteerTowardsStick(const StickSituation& situation);
