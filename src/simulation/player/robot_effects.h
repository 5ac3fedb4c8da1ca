// What is seen and heard of a robot's condition: scorch, smoke and fire, its force field, its arrival, its
// ability, and how distance dulls its sounds. It reads the robot and decides nothing.
#pragma once
#include "objects/component.h"

class Particles;
class Player;

// Between two percentages of health and shield.
struct HealthEffect {
  MEMBERS(HealthEffect);
  FIELD(float, minHealth) = 0;
  FIELD(float, maxHealth) = 0;
  FIELD(std::string, effect);
  FIELD(std::string, alienEffect);
};

class RobotEffects : public Component {
  MEMBERS(RobotEffects);
  FIELD(std::vector<HealthEffect>, healthEffects);  // the first that fits holds
  FIELD(bool, useForcefield) = true;                // shows what protects it
  int currentHealthEffectIndex = -1;
  bool isForceFieldShown = false;

 private:
  Ref<Player> player;
  Ref<Particles> smoke, flames, forceField, halo, activeGunFlare;
  float shownShield = 0, shownPercent = 0;

  void Created() override;
  void LateUpdate() override;
  void ShowSide();
  void RefreshHealthEffects();
  void LookForFire();
  void ShowFlames();
  void ShowFailingArmour();
  void RefreshForceField();
  void ShowArrival();
  void ShowAbility();
  void UpdateAudioMixer();
};
