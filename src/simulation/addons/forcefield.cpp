// Keeps out all that others throw at its robot, for some seconds after its button was pressed.
#include "addons/usable.h"
#include "assembly/addon_on_vehicle.h"
#include "objects/component_entry.h"
#include "robot/player.h"

class Forcefield : public Usable {
  MEMBERS(Forcefield, Usable);

  void Stop() override {
    if (owner) owner->forceFieldActive = false;
  }

 private:
  void LateUpdate() override {
    owner->forceFieldActive = owner->IsAlive() && IsAtWork(*owner, AddonType::Forcefield);
  }
};
COMPONENT(Forcefield);
