// The edge of a card, which tells whether its part is worn, owned, and fit for the robot.
#pragma once
#include "objects/component.h"
#include "widgets/theme.h"

struct PlayerCustomizable;

class TypeButton : public Component {
  MEMBERS(TypeButton);
  FIELD(Tint, activeColor);
  FIELD(Tint, inactiveColor);
  FIELD(Tint, wrongClassColor);
  const PlayerCustomizable* playerCustomizable = nullptr;  // none for what isn't a part

  void SetActive(bool isActive);
  void WrongClass();
};
