// The engine as it is heard, its exhaust, and the noise of the ground under the own robot's wheels.
#pragma once
#include "base/clock.h"
#include "running_gear/gear_animator.h"

struct Body;
struct GroundKind;

class Engine : public GearAnimator {
  MEMBERS(Engine);
  void Animate(const GearFrame& frame) override;

 private:
  Ref<SoundSource> drivingAudioSource, groundAudioSource;
  Ref<Particles> exhaust;
  const Body* heardBody = nullptr;
  const GroundKind* heardGround = nullptr;
  float speed = 0;  // that it turns for, which in the air is not the robot's
  float lastForwardVelocityOnGround = 0, lastAverageWheelSpeedOnGround = 0;
  float revsInGear = 1;
  float lastAccelLerped = 0, timeLastPuff = LongAgo, timeNextEnginePuff = 0;

  void Prepare() override;
  void FollowLoad(const GearFrame& frame);
  void ShiftGears(const GearFrame& frame);
  float Pitch(const Player& player) const;
  void SoundEngine(const GearFrame& frame);
  void Smoke(const GearFrame& frame);
  void Puff(const Body& body);
  void SoundGround(const GearFrame& frame);
};
