// The panel beside it answers the pointer only within its circle.
#pragma once
#include "widgets/panel.h"

class CircleGraphic : public Component {
  MEMBERS(CircleGraphic);

  bool Holds(Vector2 pixel) const {
    const Panel& panel = Panel::Of(Object());
    return Length(panel.ToLocal(pixel) - panel.Extent() * 0.5f) < panel.Extent().x / 2;
  }
};
