// Where robots may not be: the other side's base, all beyond the field, and what kills at a touch.
#pragma once
#include <vector>

#include "objects/component.h"

class Player;

struct OutOfBounds {
  Box bounds;
  int allowedTeam = -1;  // nobody
  bool pushPlayerToCenter = false, AutoKillPlayer = false;

  bool IsOutOfBounds(const Player& player) const;  // never a dead one
};

class Zones : public Component {
  MEMBERS(Zones);
  static inline Ref<Zones> Instance;
  std::vector<OutOfBounds> outOfBoundsList;
  std::vector<Box> deadly;

  // Of the local robot.
  bool outOfBounds = false;
  float SecondsToReturn() const;

  void LayOut();  // those of the map that hold in the room's mode

 private:
  float outOfBoundsTime = 0, lastFooting = 0;
  bool outOfBoundsKilled = false, isPushed = false;

  void Created() override;
  void PhysicsStep() override;
  void KeepInBounds(Player& robot);
  void KillInDeadlyZone(Player& robot) const;
};
