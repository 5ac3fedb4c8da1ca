// Keys are known by their place, so that W, A, S, D lie together whatever is printed on them.
#pragma once
#include "device/input.h"

Key KeyAtScancode(int scancode);  // of SDL; None for keys that the game doesn't know
// For the player: "Left Shift", "Right Mouse", and letters as they are printed on this keyboard.
std::string KeyLabel(Key key);

// While text is wanted, the system's input method gets the letters before the game does, and would keep those
// that drive. True where the system also shows a keyboard of its own on the screen.
bool TakeText(bool isWanted);
