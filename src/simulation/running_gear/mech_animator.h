// What is seen and heard of legs: the gait on their pieces, the
// sway of what they carry, and each step's thud, servo and dust.
#pragma once
#include "running_gear/gait.h"
#include "running_gear/gear_animator.h"
#include "running_gear/leg.h"
#include "running_gear/stride.h"
#include "sound/sound.h"

class MovementLegs;
class SoundPlayer;

class MechAnimator : public GearAnimator {
  MEMBERS(MechAnimator);
  FIELD(GaitStyle, style);
  FIELD(float, bounce) = 0.09f;  // metres, at a full run
  FIELD(float, waddle) = 2;      // degrees
  FIELD(Asset<Sound>, footstepSound);
  FIELD(Asset<Sound>, servoSound);
  FIELD(Asset<Sound>, servoSoundFoot1);  // of the right feet
  FIELD(Asset<Sound>, landSound);
  FIELD(float, stepWeight) = 1;  // for noise, dust and shake
  FIELD(bool, canSprintSideways) = false;
  FIELD(float, servoSoundDelay) = 0.4f;
  FIELD(float, servoVolume) = 0.7f;
  FIELD(float, maxStepNotMine) = 4;  // metres that the feet of others' robots may reach up or down

  void Animate(const GearFrame& frame) override;
  const Gait& Walking() const { return gait; }
  const std::vector<Leg>& Legs() const { return legs; }

 private:
  Ref<MovementLegs> movementLegs;
  Ref<SceneObject> pelvis;
  Ref<SoundPlayer> soundPlayer;
  std::vector<Leg> legs;
  Gait gait;
  Stride stride;
  float vigour = 0, sprintLean = 0, sink = 0, sinkSpeed = 0, timeInAir = 0;
  float grounderWeight = 1;  // how far feet feel for the ground
  Vector3 lean;

  void Prepare() override;
  void MoveFeet(const GearFrame& frame);
  Pace Walk(const GearFrame& frame);
  float ReachOfFeet(const GearFrame& frame);
  void Land(const GearFrame& frame);
  void CarryBody(const GearFrame& frame);
  void Step(const GearFrame& frame, const Foot& foot);
  void ServoSound(const Asset<Sound>& sound);
};
