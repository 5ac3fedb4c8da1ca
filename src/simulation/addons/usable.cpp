/*
 * Gives addons their common ground: Created finds the slot and the robot above the object, and the
 * other methods rely on both. Use keeps the time and runs the content's calls, so overrides have
 * to call it themselves.
 */
#include "addons/usable.h"

#include "assembly/addon_on_vehicle.h"
#include "base/clock.h"
#include "catalogue/addon.h"
#include "objects/component_entry.h"
#include "robot/player.h"

COMPONENT(Usable);

void Usable::Created() {
  addonOnVehicle = Object().FindAbove<AddonOnVehicle>();
  owner = Object().FindAbove<Player>();
}

void Usable::Use() {
  timeUsableLastUsed = Clock::Now();
  for (const ContentCall& call : onUse) call.Run(Object());
}

const Addon& Usable::Definition() const {
  return addonOnVehicle->Definition();
}

float Usable::Value(size_t index) const {
  const std::vector<float>& values = Definition().customValues;
  return index < values.size() ? values[index] : 0;
}

bool Usable::ActsHere() const {
  return owner->IsSimulatedHere();
}
