// The key of each control that the player may rebind. Bindings outlast the game.
#pragma once
#include "device/input.h"

// Bindings are stored by these numbers.
ENUMERATION(Controls, Jump, UseFrontAddon, UseBackAddon, AimDownSights, Handbrake, ReloadWeapon, Turbo,
            SwitchToWeapon1, SwitchToWeapon2, SwitchToWeapon3, Chat, Shoot);

class KeybindMapper {
 public:
  static Key KeyOf(Controls control);
  static Key SecondKeyOf(Controls control);  // always works too; None for most
  // None of these holds while the keys belong to a text field.
  static bool IsDown(Controls control);
  static bool WasPressed(Controls control);
  static bool WasReleased(Controls control);

  static void BindKeybind(Controls control, Key key);  // controls may share one; None restores the default
  // Of the keys that went down in this frame, the one with the lowest number. Says whether there was any.
  static bool BindPressedKey(Controls control);
};
