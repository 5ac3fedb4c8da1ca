// The slot of what a robot moves on.
#pragma once
#include "assembly/customized_part.h"

class MovementPart : public CustomizedPart {
  MEMBERS(MovementPart, CustomizedPart);

 private:
  void Fitted() override;
};
