/*
 * Answers which key a control has and whether it is down, was just pressed or was just released.
 * Keybinds fills its array from the sealed store when it is built, and from then on each lookup
 * reads the array. A rebinding goes to the store first and is then loaded back into the array, so
 * the two agree.
 */
#include "input/keybind_mapper.h"

#include "base/store.h"
#include "base/text.h"
#include "core/screen_state.h"
#include "objects/per_game.h"

namespace {
// Indexed by the number of the control, so the order must follow Controls: Turbo is number 6 and
// gets LeftShift.
constexpr std::array DefaultKeys{Key::Space,       Key::Q,      Key::E,         Key::Mouse1,
                                 Key::LeftControl, Key::R,      Key::LeftShift, Key::Alpha1,
                                 Key::Alpha2,      Key::Alpha3, Key::T,         Key::Mouse0};

std::string StoredName(size_t control) {
  return Text("control_", control);
}

Key LoadKeybind(size_t control) {
  // A stored number that names no key counts as None, and None falls back to the default.
  const Key stored = EnumeratorOf<Key>(SealedStore().Read(StoredName(control), 0)).value_or(Key::None);
  return stored == Key::None ? DefaultKeys[control] : stored;
}

struct Keybinds {
  Keybinds() {
    for (size_t control = 0; control < keys.size(); control++) keys[control] = LoadKeybind(control);
  }
  std::array<Key, DefaultKeys.size()> keys;
};
}  // namespace

Key KeybindMapper::KeyOf(Controls control) {
  return PerGame<Keybinds>().keys[size_t(control)];
}

Key KeybindMapper::SecondKeyOf(Controls control) {
  switch (control) {
    case Controls::Turbo:
      return Key::RightShift;
    case Controls::SwitchToWeapon1:
      return Key::Keypad1;
    case Controls::SwitchToWeapon2:
      return Key::Keypad2;
    case Controls::SwitchToWeapon3:
      return Key::Keypad3;
    default:
      return Key::None;
  }
}

bool KeybindMapper::IsDown(Controls control) {
  return !ScreenState::Current().typing && Input::IsDown(KeyOf(control));
}

bool KeybindMapper::WasPressed(Controls control) {
  // The second key counts for a press alone; IsDown and WasReleased ask the first key only.
  return !ScreenState::Current().typing &&
         (Input::WasPressed(KeyOf(control)) || Input::WasPressed(SecondKeyOf(control)));
}

bool KeybindMapper::WasReleased(Controls control) {
  return !ScreenState::Current().typing && Input::WasReleased(KeyOf(control));
}

void KeybindMapper::BindKeybind(Controls control, Key key) {
  SealedStore().Write(StoredName(size_t(control)), int(key));
  // Loaded back rather than set to the key, because None has to become the default here.
  PerGame<Keybinds>().keys[size_t(control)] = LoadKeybind(size_t(control));
}

bool KeybindMapper::BindPressedKey(Controls control) {
  for (const auto& [name, number] : NamesOf(Key{}).All()) {
    // None is passed over, since binding it would restore the default.
    if (Key(number) == Key::None || !Input::WasPressed(Key(number))) continue;
    BindKeybind(control, Key(number));
    return true;
  }
  return false;
}
