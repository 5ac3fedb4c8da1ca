// Keys are known by their place, so that W, A, S, D lie together whatever is printed on them.
#pragma once
#include "device/input.h"

Key KeyAtScancode(int scancode);  // of SDL; None for keys that the game doesn't know
// For the player: "Left Shift", "Right Mouse", and letters as they are printed on this keyboard.
std::string KeyLabel(Key key);

// Has the system show its own keyboard on the screen, or put it away. False where it has none.
bool ShowSystemKeyboard(bool isWanted);
