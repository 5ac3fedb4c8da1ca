// The window in which keys are rebound, and labels that name the key of a control.
#include "base/clock.h"
#include "camera_input/keybind_mapper.h"
#include "device/keyboard.h"
#include "objects/component_entry.h"
#include "objects/template.h"
#include "widgets/controls/button.h"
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

class KeybindWindow : public Component {
  MEMBERS(KeybindWindow);
  FIELD(Ref<SceneObject>, prompt);  // covers the rows, so that a mouse button can be bound
  FIELD(Ref<Label>, promptedName);

 private:
  std::optional<Controls> awaited;
  std::int64_t frameAsked = 0;

  void Created() override {
    for (ControlKeyText* key : Object().AllBelow<ControlKeyText>(Which::InactiveToo))
      key->Object().Find<Button>()->pressed.Tell(*this, [this, key] { SetNewKeybind(*key); });
  }

  void SetNewKeybind(const ControlKeyText& key) {
    awaited = key.control;
    frameAsked = Clock::FrameNumber();
    promptedName->text = key.Object().Parent()->FindBelow<Label>()->text;
    prompt->SetActive(true);
  }

  // The press that asked is not the answer, and the answer presses nothing else.
  void Update() override {
    if (!awaited) return prompt->SetActive(false);
    if (Clock::FrameNumber() > frameAsked && KeybindMapper::BindPressedKey(*awaited)) awaited.reset();
  }

  void Disabled() override { awaited.reset(); }
};
COMPONENT(KeybindWindow);
