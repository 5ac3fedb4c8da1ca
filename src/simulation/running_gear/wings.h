// A winged robot's jets at the anchors `exhaust_N`, the vapour at `trail_N`, the beat of living wings, and
// the howl with which it passes the listener.
#pragma once
#include "base/clock.h"
#include "running_gear/gear_animator.h"

class TrailRibbon;

class Wings : public GearAnimator {
  MEMBERS(Wings);
  FIELD(std::string, exhaust);  // an effect
  FIELD(std::string, thrusterStartSound);
  FIELD(std::string, thrusterLoopSound);
  FIELD(float, timeWithThrusterBeforeGoesToLoopSound) = 0.8f;
  FIELD(float, flybyDistance) = 20;
  FIELD(float, beatAngle) = 0;  // of the pieces on `wing_N`; those on `tip_N` follow late

  void Animate(const GearFrame& frame) override;

 private:
  struct Joint {
    Ref<SceneObject> object;
    Rotation rest;
    float side, lag;
  };
  std::vector<Joint> joints;
  std::vector<Ref<Particles>> flames;
  std::vector<Ref<TrailRibbon>> wingTrails;
  Ref<SoundSource> startSound, loopSound, flybySound;
  float timeWithThruster = 0, timeLastDidFlyby = LongAgo;
  float beatPhase = 0, effort = 0;

  void Prepare() override;
  void TakeWing(int side);
  void Beat(const GearFrame& frame, bool thrusts);
  void SoundThruster(const GearFrame& frame, bool thrusts);
  bool PassesListener(const GearFrame& frame) const;
};
