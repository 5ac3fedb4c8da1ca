// What an addon does when its button is pressed. It stands on the addon's object, beside its shape.
//
// Every machine calls Use. All show it; pushes, damage
// and calls are left to the one that simulates the robot.
#pragma once
#include <vector>

#include "base/clock.h"
#include "objects/component.h"
#include "objects/content_call.h"

struct Addon;
class AddonOnVehicle;
class Player;

class Usable : public Component {
  MEMBERS(Usable);
  FIELD(std::vector<ContentCall>, onUse);

  float timeUsableLastUsed = LongAgo;

  virtual void Use();
  virtual void ReleaseButton() {}          // at the machine of the person who held it
  virtual void Stop() {}                   // its robot has died, or wears it no longer
  virtual int Yield() const { return 1; }  // how much one use throws, lays or fires at most

 protected:
  Ref<AddonOnVehicle> addonOnVehicle;
  Ref<Player> owner;

  void Created() override;
  void Disabled() override { Stop(); }
  const Addon& Definition() const;
  float Value(size_t index) const;  // of the catalogue's customValues, and 0 where it gives none
  bool ActsHere() const;
};
