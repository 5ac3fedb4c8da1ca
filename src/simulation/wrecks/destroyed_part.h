// The hull of a wreck, which may go up once more: in a hard crash, or after a while.
#pragma once
#include "objects/component.h"
#include "physics/contact.h"

class FollowFakeChild;
class Player;
class Ragdoll;

class DestroyedPart : public Component, public ContactListener {
  MEMBERS(DestroyedPart);
  FIELD(float, explosionForce) = 90000;  // the impulse of a crash
  bool airVehicle = false;
  Ref<Player> robot;                        // that it was
  Ref<Ragdoll> legs;                        // that hang on it
  std::vector<Ref<FollowFakeChild>> dents;  // that still glow on it

  void ExplodeAfterTime(float time) { After(time, &DestroyedPart::ExplodeCompletely); }

 private:
  void ExplodeCompletely();
  void Disabled() override;
  void TouchBegan(const Contact& contact) override;
};
