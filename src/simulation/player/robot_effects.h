// What is seen and heard of a robot's condition: scorch, smoke and fire, its force field, its arrival, and
// how distance dulls its sounds. It reads the robot and decides nothing.
#pragma once
#include "objects/component.h"
#include "objects/content_call.h"
#include "objects/reference.h"

class Particles;
class Player;

// Between two percentages of health and shield.
struct HealthEffect {
  MEMBERS(HealthEffect);
  FIELD(float, minHealth) = 0;
  FIELD(float, maxHealth) = 20;
  FIELD(std::vector<ContentCall>, onEnter);
  FIELD(std::vector<ContentCall>, onExit);
  FIELD(std::vector<Ref<Particles>>, clearImmediate);  // gone at once when the robot is hidden
};

class RobotEffects : public Component {
  MEMBERS(RobotEffects);
  FIELD(std::vector<HealthEffect>, healthEffects);  // the first that fits holds
  FIELD(Ref<Particles>, healthEffectsParent);       // what they play on
  FIELD(bool, useForcefield) = true;                // shows what protects it
  int currentHealthEffectIndex = -1;
  bool isForceFieldShown = false;

  void RefreshHealthEffects(bool bypassCheck);  // else only when it can be seen, and has changed
  void Hidden();                                // with its robot

  void ShowDamage(const std::string& effect);  // an alien has its own, whose name ends in _Alien
  OPERATION(ShowDamage)
  void HideDamage();
  OPERATION(HideDamage)
  void LosePlates();  // unless it was mended
  OPERATION(LosePlates)

 private:
  Ref<Player> player;
  Ref<Particles> flames, forceField, halo, activeGunFlare;
  float shownShield = 0, healthBefore = 0, healthWhenLastRefreshedHealthEffects = -100;
  float timeOfShownParts = 0;

  void Created() override;
  void LateUpdate() override;
  void ShowSide();
  void ShowRim();
  void LookForFire();
  void ShowFlames();
  void ShowFailingShield();
  void ShowBreaking(const std::string& effect, Color tint) const;
  void RefreshForceField();
  void ShowArrival();
  void UpdateAudioMixer();
};
