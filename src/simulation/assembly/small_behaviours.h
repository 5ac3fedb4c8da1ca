// Small things that templates and pools add to an object.
#pragma once
#include "objects/component.h"

// Hides its object a while after each time it was shown.
class GameObjectDecay : public Component {
  MEMBERS(GameObjectDecay);
  FIELD(float, decayTime) = 10;
  void Hide() { Object().SetActive(false); }
  OPERATION(Hide)

 private:
  void Enabled() override;
};

// Brings back what has fallen out of the world, before its numbers grow too coarse for the physics.
class FixRigidbodyWhenFarAway : public Component {
  MEMBERS(FixRigidbodyWhenFarAway);

 private:
  void PhysicsStep() override;
};
