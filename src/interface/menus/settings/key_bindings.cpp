// The list of controls with their keys, and the question for a new one.
#include <algorithm>

#include "base/clock.h"
#include "device/keyboard.h"
#include "input/keybind_mapper.h"
#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "objects/reference.h"
#include "widgets/controls/button.h"
#include "widgets/controls/popup.h"
#include "widgets/focus.h"
#include "widgets/label.h"

// What these do in a match can't be changed.
constexpr Key FixedKeys[] = {Key::W,         Key::A,         Key::S,          Key::D,   Key::UpArrow,
                             Key::LeftArrow, Key::DownArrow, Key::RightArrow, Key::F,   Key::G,
                             Key::B,         Key::L,         Key::P,          Key::Tab, Key::F11};

struct ListedControl {
  MEMBERS(ListedControl);
  FIELD(Controls, control){};
  FIELD(std::string, caption);
  FIELD(std::string, number);  // for the caption's [x]
  Ref<SceneObject> object;

  std::string Caption() const { return Translate(caption, number); }
  std::string KeyName() const { return Translate(KeyLabel(KeybindMapper::KeyOf(control))); }
};

class KeyBindings : public Component {
  MEMBERS(KeyBindings);
  FIELD(std::vector<ListedControl>, rows);
  FIELD(Asset<Template>, row);
  FIELD(Ref<SceneObject>, list);
  FIELD(Ref<Popup>, question);
  FIELD(Ref<Label>, questionControl);
  FIELD(Ref<Label>, keepText);

  // Each row's control is given Key::None, then the rows are drawn again, because the key names
  // they show come from what KeybindMapper reports afterwards.
  void ResetAll() {
    for (const ListedControl& one : rows) KeybindMapper::BindKeybind(one.control, Key::None);
    Refresh();
  }
  OPERATION(ResetAll)

 private:
  Controls asked{};
  std::int64_t askedInFrame = 0;

  void Created() override {
    // The rows' buttons hold references into this vector, so it must not grow, shrink or be
    // reordered once they are subscribed.
    for (ListedControl& one : rows) {
      one.object = row->PlaceUnder(*list);
      one.object->name = NameOf(one.control);
      one.object->FindBelow<Button>(Which::InactiveToo)->pressed.Subscribe(*this, [this, &one] { Ask(one); });
    }
    LanguageManager::changed.Subscribe(*this, &KeyBindings::Refresh);
  }
  void Enabled() override { Refresh(); }

  // Writes captions, key names and marks anew for all rows, since one new binding can start or end
  // a clash in another row.
  void Refresh() {
    for (const ListedControl& one : rows) {
      const Key key = KeybindMapper::KeyOf(one.control);
      // A key clashes if it is in FixedKeys, or is the first or second key of another listed
      // control. A control bound to F is marked even if no other row uses F. Controls are compared
      // rather than rows, so none clashes with itself.
      const bool isShared =
          std::ranges::count(FixedKeys, key) > 0 ||
          std::ranges::any_of(rows, [&](const ListedControl& other) {
            return other.control != one.control && (KeybindMapper::KeyOf(other.control) == key ||
                                                    KeybindMapper::SecondKeyOf(other.control) == key);
          });
      one.object->At("Text")->Find<Label>()->text = one.Caption();
      one.object->At("Key/Text")->Find<Label>()->text = one.KeyName();
      one.object->At("Shared")->SetActive(isShared);
    }
  }

  void Ask(const ListedControl& one) {
    asked = one.control;
    // The press that opened the question is still among this frame's events; LateUpdate skips the
    // frame so as not to take it for the answer.
    askedInFrame = Clock::FrameNumber();
    questionControl->text = one.Caption();
    keepText->text = Translate("Keep [x]", one.KeyName());
    KeyboardFocus::Give(nullptr);  // or Space would press the row again
    question->Open();
  }

  void LateUpdate() override {
    if (!question->IsRunning() || Clock::FrameNumber() == askedInFrame || Input::Events().empty()) return;
    // Escape, or a button held in the question, is not offered as a new key: the test below then
    // returns before BindPressedKey is called.
    const bool declines = Input::WasPressed(Key::Escape) ||
                          std::ranges::any_of(question->Object().AllBelow<Button>(), &Button::IsHeld);
    // If nothing could be bound, the question stays open and later input is tried for the same
    // control.
    if (declines || !KeybindMapper::BindPressedKey(asked)) return;
    question->Close();
    Refresh();
  }
};
COMPONENT(KeyBindings);
