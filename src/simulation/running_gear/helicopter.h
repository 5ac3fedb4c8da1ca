// Rotors that run up to a blur, their noise, and the dust that they raise. They are the pieces on the anchors
// `rotor_N` and `tail_rotor`, and turn about y.
#pragma once
#include "picture/model.h"
#include "running_gear/gear_animator.h"

class Helicopter : public GearAnimator {
  MEMBERS(Helicopter);
  FIELD(Asset<Model>, slowShape);
  FIELD(Asset<Model>, fastShape);
  FIELD(std::string, sound);
  FIELD(float, fastSpinSpeed) = 0.6f;  // from which the blades blur
  FIELD(float, pitchByClimb) = 0;      // for each metre a second

  void Animate(const GearFrame& frame) override;

 private:
  std::vector<Ref<Visual>> rotors;
  Ref<SceneObject> tailRotor;
  Ref<SoundSource> helicopterAudio;
  Ref<Particles> wash;
  float currentSpinSpeed = 0;  // from 0 to 1

  void Prepare() override;
  void Spin(const GearFrame& frame);
  void RaiseDust(const GearFrame& frame);
};
