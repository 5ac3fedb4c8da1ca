#include "widgets/controls/toggle.h"

#include "base/easing.h"
#include "objects/component_entry.h"

COMPONENT(Toggle);

void Toggle::ValueShown() {
  if (isExclusive && Get() && Object().Parent())
    for (const auto& sibling : Object().Parent()->Children())
      if (Toggle* other = sibling->Find<Toggle>(); other && other != this && other->isExclusive)
        other->Show(false);
  if (shows) shows->SetActive(Get());
}

bool Toggle::Arrange() {
  if (!knob) return false;
  knob->anchorLow.x = knob->anchorHigh.x = knob->pivot.x =
      Blend(StateBefore().isOn, State().isOn, ShareOfChange());
  return false;
}
