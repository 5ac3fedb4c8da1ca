/*
 * Passes presses and holds on, to listeners first and then to the content's calls.
 */
#include "widgets/controls/button.h"

#include "objects/component_entry.h"

COMPONENT(Button);

void Button::Press() {
  pressed.Raise();
  press.Run(Object());
}

void Button::HoldChanged(bool isHeld) {
  held.Raise(isHeld);
  (isHeld ? down : up).Run(Object());
}
