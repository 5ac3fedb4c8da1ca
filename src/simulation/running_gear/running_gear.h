// On the shape of a movement part. Once the robot has moved it decides how much its looks and sounds are
// worth, turns the wheels, and runs the animators beside and below it. All of that goes by the robot's pose,
// velocity and inputs, so it is the same for robots of other machines.
#pragma once
#include "running_gear/gear_animator.h"

class RunningGear : public Component {
  MEMBERS(RunningGear);

 private:
  Ref<Player> player;
  std::vector<Ref<GearAnimator>> animators;
  float timeLastAnimated = 0, smoothedSteering = 0;
  bool wasNoticed = false, wasSeen = false;
  Pose poseBefore;

  void Created() override;
  void LateUpdate() override;
  void PrepareAnimators();
  GearFrame Judge() const;
  void TurnWheels(const GearFrame& frame);
  float ShownSteering() const;
};
