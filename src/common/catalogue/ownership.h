// What the player's account may use.
#pragma once
#include <string>
#include <vector>

struct Customization;
struct PlayerCustomizable;
struct RobotAccessory;
struct UnlockRequirement;

class Ownership {
 public:
  static bool Unlocked(const PlayerCustomizable& part);
  static bool Unlocked(const Customization& option, const PlayerCustomizable& part);  // bought for each part
  static bool Unlocked(const RobotAccessory& accessory);

  static std::vector<UnlockRequirement> UnmetUnlockRequirements(const PlayerCustomizable& part);
  static std::string UnlockRequirementsString(const PlayerCustomizable& part);  // a line for each
};
