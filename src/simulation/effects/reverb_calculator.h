// Feels how open the place round the local robot is, and makes it sound so.
#pragma once
#include "base/clock.h"
#include "objects/component.h"

struct ReverbRow;

class ReverbCalculator : public Component {
  MEMBERS(ReverbCalculator);
  static const ReverbRow& CurrentReverbPreset();  // that of open land where nobody has felt about

 private:
  float timeLastChecked = LongAgo;

  void Update() override;
  void Disabled() override;
};
