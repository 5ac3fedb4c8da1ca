// A bar that follows gains at once and losses slowly enough
// to be seen. Its colour is that of the filled part.
#pragma once
#include "widgets/graphic.h"

class BarGauge : public Graphic {
  MEMBERS(BarGauge, Graphic);
  FIELD(float, share) = 1;
  FIELD(Tint, emptyColor);
  FIELD(Tint, notchColor);
  FIELD(float, notchEvery) = 0;  // as a share of the whole
  FIELD(bool, startsRight) = false;
  FIELD(float, lossSeconds) = 0.2f;

  float ShownShare() const;
  void SkipLoss() { lagging = 0; }  // when it turns to another thing
  void Paint(InterfacePainter& painter) override;

 private:
  float lagging = 0;
  void Enabled() override { lagging = 0; }
  void LateUpdate() override;
};
