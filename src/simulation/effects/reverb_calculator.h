// Feels how open the place round the local robot is, and makes it sound so.
#pragma once
#include "objects/component.h"

struct ReverbRow;

class ReverbCalculator : public Component {
  MEMBERS(ReverbCalculator);
  static const ReverbRow& CurrentReverbPreset();  // that of open land where nobody has felt about

 private:
  float timeLastChecked = -100;

  void Update() override;
  void Disabled() override;
};
