// Where the camera stands behind a robot, by its parts or by the player's own settings.
#pragma once

class Player;

struct FollowSizes {
  float distance, height;  // behind the pivot, and of that above the turret
  float sideways;
  float rollShare;  // of the robot's roll
};

bool IsInFirstPerson(const Player& robot);  // by the player's choice, and only the own robot
FollowSizes FollowSizesOf(const Player& robot, float usualSideways);
