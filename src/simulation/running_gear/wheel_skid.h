// What a wheel does to the ground and the ground to it: marks and dust, grip and speed.
#pragma once
#include "effects/skidmarks.h"
#include "running_gear/gear_animator.h"

class Wheel;
struct WheelContact;

// How hard a wheel scrubs: by its sideways speed, and at low speeds by how far its tread lags or races.
float SkidIntensity(float forwardSpeed, float sidewaysSpeed, float treadSpeed);

class WheelSkid : public GearAnimator {
  MEMBERS(WheelSkid);
  const GroundKind& GroundType() const;  // that it touched last

  void Animate(const GearFrame& frame) override;
  // Dust of this colour from a wheel that stands still, for the garage.
  void ShowSkid(Color color) { shownColor = color; }
  void StopShowSkid() { shownColor.reset(); }

 private:
  Ref<Wheel> wheel;
  Ref<Particles> dust, clumps;
  const GroundKind* currentGroundType = nullptr;
  SkidChain chain;
  bool hadGround = false;
  std::optional<Color> shownColor;

  void Created() override;
  void Prepare() override;
  void FeelGround();
  void LayMark(const GearFrame& frame, const WheelContact& contact, std::optional<Color> color);
  float DustRate(const Player& player) const;
  void RaiseDust(const GearFrame& frame, const WheelContact& contact, float rate, std::optional<Color> color);
};
