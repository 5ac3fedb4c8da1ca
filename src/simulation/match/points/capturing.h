// How the robot in view stands in a conquest point, and what robots earn there: the master pays it, and each
// machine shows its own.
#pragma once
#include <map>

#include "base/event.h"
#include "objects/component.h"

class ConquestPoint;
class Player;

void PayForObjective(Player& robot, int points);

enum class CaptureStage { Capturing, Contested, Captured };

class Capturing : public Component {
  MEMBERS(Capturing);
  static inline Ref<Capturing> Instance;
  // Of the robot of this machine.
  static inline Event<int, int> tickEarned;  // its points, and their sum since the last break
  static inline Event<int> captureEarned;

  Ref<ConquestPoint> point;  // none unless the robot stands in one that can change hands
  CaptureStage stage{};

 private:
  struct Effort {
    Ref<ConquestPoint> beingTaken;  // in the last frame
    float timeLastReceivedConquestPoints = 0;
    int capturingPointsForFeed = 0;
  };
  std::map<int, Effort> efforts;  // by playerID

  void Created() override;
  void Update() override;
  static void Reward(Player& robot, Effort& effort);
  static void EarnTick(Player& robot, Effort& effort);
  static void EarnCapture(Player& robot, Effort& effort);
};
