// How long a sight must rest on a robot until it knows who that is.
#pragma once
#include <optional>

enum class TargetStage { None, Acquiring, Acquired, Lost };

struct TargetSighting {
  int playerID;
  float angle, closeAngle;  // it must come within the second, and may then stray to three times that
};

class TargetTracker {
 public:
  TargetStage Advance(std::optional<TargetSighting> sighting, float seconds);

 private:
  TargetStage stage = TargetStage::None;
  std::optional<int> held;
  float timeAimingAtSameTarget = 0, timeSinceLostTarget = 0;
};
