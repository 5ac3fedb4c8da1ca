// Bends below the guns while they point at it, and springs up again.
#pragma once
#include "objects/component.h"

class Player;

class WhipAntenna : public Component {
  MEMBERS(WhipAntenna);

 private:
  Ref<Player> player;
  float lean = 0;  // degrees

  void Created() override;
  void LateUpdate() override;
};
