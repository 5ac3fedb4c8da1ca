// The round opening of a sight, as large as its panel: a ring with marks, and the dark around it.
#pragma once
#include "widgets/graphic.h"

class SightRing : public Graphic {
  MEMBERS(SightRing, Graphic);
  FIELD(Tint, markColor);
  FIELD(Tint, nearShade);
  FIELD(Tint, farShade);
  bool isShaded = true;
  float roll = 0;  // turns the marks

  void Paint(InterfacePainter& painter) override;
};
