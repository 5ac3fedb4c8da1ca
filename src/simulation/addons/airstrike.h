// Shells from the sky on the place that the person at this machine points out and shoots at. The campaign, in
// which one robot stands against many, gives one for each life.
#pragma once
#include "objects/component.h"

class Airstrike : public Component {
  MEMBERS(Airstrike);
  static inline Ref<Airstrike> Instance;  // none outside a match

  bool IsOffered() const;
  bool IsAiming() const { return isAiming; }
  void UseAirstrike();  // points it out; asked again, it is put off

 private:
  bool isSpent = false, isAiming = false;
  bool isGunStillFiring = false;  // since before the aiming, so that it doesn't mean the strike
  int shotsLeft = 0;
  Vector3 target;

  void Created() override;
  void Update() override;
  void StopAiming();
  void Fire();
};
