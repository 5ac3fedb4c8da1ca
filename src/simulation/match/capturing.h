// How the robot in view stands in a conquest point, and what the player at this machine earns there.
#pragma once
#include "base/event.h"
#include "objects/component.h"

class ConquestPoint;
class Player;

enum class CaptureStage { Capturing, Contested, Captured };

class Capturing : public Component {
  MEMBERS(Capturing);
  static inline Ref<Capturing> Instance;
  // Both are in the score by then.
  static inline Event<int, int> tickEarned;  // its points, and their sum since the last break
  static inline Event<int> captureEarned;

  Ref<ConquestPoint> point;  // none unless the robot stands in one that can change hands
  CaptureStage stage{};

 private:
  Ref<ConquestPoint> beingTaken;  // by the local robot, in the last frame
  float timeLastReceivedConquestPoints = 0;
  int capturingPointsForFeed = 0;

  void Created() override;
  void Update() override;
  void EarnTick(Player& robot);
  void EarnCapture(Player& robot);
};
