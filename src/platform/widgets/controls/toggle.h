// On or off. Tabs, and rows of which one is chosen, are toggles too.
#pragma once
#include "widgets/controls/control.h"

class Toggle : public Control<bool> {
  MEMBERS(Toggle, Control<bool>);
  FIELD(bool, isExclusive) = false;  // turns off its exclusive siblings, and no click turns it off
  FIELD(Ref<SceneObject>, shows);    // while it is on
  FIELD(Ref<Panel>, knob);           // goes from the left of the panel around it to the right

  bool Arrange() override;

 private:
  void Act() override { Set(isExclusive || !Get()); }
  bool IsOn() const override { return Get(); }
  void ValueShown() override;
};
