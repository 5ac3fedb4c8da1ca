// Writes the key that a control is bound to into the label below it.
#include "device/keyboard.h"
#include "input/keybind_mapper.h"
#include "objects/component_entry.h"
#include "widgets/label.h"

class ControlKeyText : public Component {
  MEMBERS(ControlKeyText);
  FIELD(Controls, control){};

 private:
  std::optional<Key> shown;

  void Update() override {
    const Key key = KeybindMapper::KeyOf(control);
    if (std::exchange(shown, key) != key) Object().FindBelow<Label>()->text = KeyLabel(key);
  }
};
COMPONENT(ControlKeyText);
