// What is seen and heard of a robot's turbo, jumps and flips, on every machine.
#pragma once
#include <string>
#include <vector>

#include "objects/component.h"

class Particles;
class Player;

class ThrusterEffects : public Component {
  MEMBERS(ThrusterEffects);
  void StartTurbo();
  void StopTurbo();
  void Cough();    // a turbo or a jump was refused
  void TakeOff();  // the jets and the dust of a jump

 private:
  Ref<Player> player;
  std::vector<Ref<Particles>> jets;
  float shownJump = 0, shownFlip = 0;  // their times
  float timeLastDidGroundEmitForJump = 0;
  float timeJetsEnd = 0;
  bool isRolling = false;

  void Created() override;
  void LateUpdate() override;
  void Play(const std::string& name);
  bool AreJumpsShown() const;
  void FireJets(float seconds);
  void StopJets();
  void RaiseDust(std::string_view effect);
  void EmitDustWhileRising();
  void RollWings();
};
