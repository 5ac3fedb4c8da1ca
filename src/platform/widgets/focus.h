// The one control that hears the keys. Tab and the arrows move on to others; a click gives it to fields only,
// so that the keys of the game never press a button that was clicked before.
#pragma once

class PointerListener;
class Pressable;

class KeyboardFocus {
 public:
  static Pressable* Holder();
  static void Give(Pressable* control);  // or to nobody
  // A field takes the keys, or took the one that ended it in this frame: the game should not act on them.
  static bool IsTyping();
  static inline bool isTabIgnored = false;  // while that key means something else

  static void Dispatch();  // for the frame loop
  static void PointerPressed(const PointerListener* on);
};
