// Writes the keys that controls are bound to into the label below it.
#include "device/keyboard.h"
#include "input/keybind_mapper.h"
#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "widgets/label.h"

class ControlKeyText : public Component {
  MEMBERS(ControlKeyText);
  FIELD(Controls, control){};
  FIELD(std::vector<Controls>, others);

 private:
  std::vector<Key> shown;

  void Created() override {
    LanguageManager::changed.Subscribe(*this, [this] { shown.clear(); });
  }

  void Update() override {
    std::vector<Key> keys{KeybindMapper::KeyOf(control)};
    for (const Controls other : others) keys.push_back(KeybindMapper::KeyOf(other));
    if (keys == shown) return;
    shown = std::move(keys);
    std::vector<std::string> names;
    for (const Key key : shown) names.push_back(Translate(KeyLabel(key)));
    Object().FindBelow<Label>()->text = Join(names, " ");
  }
};
COMPONENT(ControlKeyText);
