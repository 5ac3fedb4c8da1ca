// The beam of a gun that mends: it clings to the teammate nearest to the aim, and heals with each pulse.
#pragma once
#include "base/clock.h"
#include "objects/component.h"
#include "objects/update_order.h"

class CarGun;
class Particles;
class Player;

class HealingBeam : public Component {
  MEMBERS(HealingBeam);
  static constexpr int order = UpdateOrder::Beams;  // after its gun
  Ref<Player> beamTarget;

  void Pulse() { isPulseDue = true; }  // with each shot

 private:
  Ref<CarGun> gun;
  Ref<Particles> ray, signs;
  float timeLastCheckedBeamTarget = LongAgo;
  bool isPulseDue = false;

  void Created() override;
  void LateUpdate() override;
  bool CanHeal(const Player& robot) const;
  Player* FindTarget(const Ray& aim) const;
  void Show(Vector3 end, const Player* healed);
};
