// Lowers the piece of a part that its shape's anchor `transformOnGround` hangs on, until that touches the
// ground between the wheels, however large these are.
#pragma once
#include "objects/component.h"

class SetToGroundPos : public Component {
  MEMBERS(SetToGroundPos);
  void UpdateGroundPos();
};
