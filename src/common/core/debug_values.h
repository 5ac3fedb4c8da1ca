// Switches and figures for developers, set and shown by the tools.
#pragma once
#include <string>

#include "base/space.h"

struct DebugValues {
  // Of this machine's robot and its camera.
  Vector2 newInput;  // the stick, seen from the robot
  float heliUpForce = 0;
  Vector3 shakingAngles, otherAddedAngles;
  std::string addstr;  // whatever somebody wants to watch for a while

  bool staysInStartup = false;  // a tool's scene only wants what the first scene brings
  bool showsAllNames = false;   // of living robots, also through walls

  static DebugValues& Current();
};
