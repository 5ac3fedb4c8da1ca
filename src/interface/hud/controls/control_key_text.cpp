// Writes keys into the label below it, as they are printed on this keyboard: those that
// controls are bound to, or some that nobody may rebind.
#include "device/keyboard.h"
#include "input/keybind_mapper.h"
#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "widgets/label.h"

class ControlKeyText : public Component {
  MEMBERS(ControlKeyText);
  FIELD(Controls, control){};
  FIELD(std::vector<Controls>, others);
  FIELD(std::vector<Key>, keys);  // in place of all controls

 private:
  std::vector<Key> shown;

  void Created() override {
    LanguageManager::changed.Subscribe(*this, [this] { shown.clear(); });
  }

  void Update() override {
    std::vector<Key> wanted = keys;
    if (keys.empty()) {
      wanted.push_back(KeybindMapper::KeyOf(control));
      for (const Controls other : others) wanted.push_back(KeybindMapper::KeyOf(other));
    }
    if (wanted == shown) return;
    shown = std::move(wanted);
    std::vector<std::string> names;
    for (const Key key : shown) names.push_back(Translate(KeyLabel(key)));
    Object().FindBelow<Label>()->text = Join(names, " ");
  }
};
COMPONENT(ControlKeyText);
