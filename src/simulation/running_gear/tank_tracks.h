// Two belts of treads that run round the front and rear wheels and tilt with their springs. Pieces on the
// anchors `belt_0` and `belt_1` tilt with them; the one on `treads` stands in for all treads from afar.
#pragma once
#include <array>

#include "objects/template.h"
#include "running_gear/gear_animator.h"

class Wheel;

// Two half circles and the straights between them, in the plane x = 0 around the origin.
struct TrackLoop {
  float wheelBase = 0, radius = 0;
  float Length() const;
  // From the rear end of the top, forwards; any way is good. Its +y looks out of the loop.
  Pose At(float way) const;
};

class TankTracks : public GearAnimator {
  MEMBERS(TankTracks);
  FIELD(std::string, treadPrefab);
  FIELD(int, treadCount) = 15;  // on each side
  FIELD(float, pitch) = 1;      // of its rattle

  void Animate(const GearFrame& frame) override;

 private:
  struct Belt {
    Ref<SceneObject> object, treads;
    float offsetDistanceAlongTrack = 0;
  };
  std::array<Belt, 2> belts;  // left, right
  Ref<SceneObject> stillTreads;
  Ref<SoundSource> rattle;

  void Prepare() override;
  void Run(Belt& belt, const Wheel& front, const Wheel& rear, const Wheel* middle, float seconds);
};
