// An ornament that hangs on a robot. On the garage's robot
// it has a box on the layer "AccessoryRobot" to tap on.
#pragma once
#include "objects/component.h"

class AccessoryOnBot : public Component {
  MEMBERS(AccessoryOnBot);
  int accessoryIndex = 0;
};
