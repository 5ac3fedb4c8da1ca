// Keys, mouse, fingers and tilt, as they stand in this frame. Places are pixels from the lower left.
#pragma once
#include <span>
#include <string>
#include <vector>

#include "base/enumeration.h"
#include "base/space.h"

// Key bindings are stored by these numbers. Letters and digits are the keys at their places on a US keyboard,
// and Less is the one beside the left Shift that it lacks.
// clang-format off
ENUMERATION(Key, None = 0, Backspace = 8, Tab = 9, Return = 13, Pause = 19, Escape = 27, Space = 32, Quote = 39,
            Comma = 44, Minus, Period, Slash, Alpha0, Alpha1, Alpha2, Alpha3, Alpha4, Alpha5, Alpha6, Alpha7,
            Alpha8, Alpha9, Semicolon = 59, Less, Equals, LeftBracket = 91, Backslash, RightBracket,
            BackQuote = 96, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
            Delete = 127, Keypad0 = 256, Keypad1, Keypad2, Keypad3, Keypad4, Keypad5, Keypad6, Keypad7, Keypad8,
            Keypad9, KeypadPeriod, KeypadDivide, KeypadMultiply, KeypadMinus, KeypadPlus, KeypadEnter,
            UpArrow = 273, DownArrow, RightArrow, LeftArrow, Insert, Home, End, PageUp, PageDown,
            F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, CapsLock = 301, RightShift = 303, LeftShift,
            RightControl, LeftControl, RightAlt, LeftAlt, Mouse0 = 323, Mouse1, Mouse2, Mouse3, Mouse4);
// clang-format on

struct InputEvent {
  enum Kind {
    KeyDown,
    KeyRepeat,
    KeyUp,
    MouseMove,
    MouseWheel,
    FingerDown,
    FingerMove,
    FingerUp,
    Tilt,
    Typed,
    FocusLost,  // lets go of all that is held
    FocusGained
  };
  Kind kind;
  Key key = Key::None;
  Vector2 place{}, moved{};  // a locked mouse moves without changing its place; the wheel has only moved
  int finger = 0;
  Vector3 tiltRate{};
  std::string text{};
};

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
  int finger;
  TouchPhase phase;
  Vector2 place, moved, start;
  bool IsOver() const { return phase == TouchPhase::Ended || phase == TouchPhase::Cancelled; }
};

// Horizontal and Vertical follow W, A, S, D and the arrows, from -1 to 1. The others are a tenth of the
// counts or notches of this frame.
enum class InputAxis { Horizontal, Vertical, MouseX, MouseY, MouseScrollWheel };

struct CursorWish {
  bool isLocked = false;  // in the middle, hidden, and moving without bounds
  bool isShown = true;
};

class Input {
 public:
  static bool IsDown(Key key);
  static bool WasPressed(Key key);  // in this frame, even if it is up again
  static bool WasReleased(Key key);

  static Vector2 Mouse();
  static float Wheel();  // notches, away from the hand
  static std::span<const Touch> Touches();
  static Vector3 TiltRate();          // radians a second
  static float Axis(InputAxis axis);  // keys take an eighth of a second from rest to full, and back
  static CursorWish& Cursor();
  static bool HasFocus();
  // All of this frame in order, for whoever takes text.
  static std::span<const InputEvent> Events();

  // On a phone the left mouse button is this finger, and no key. Real fingers have lower numbers.
  static constexpr int MouseFinger = 10;

  static void Feed(const std::vector<InputEvent>& events);  // for the next frame, as if from a person
  static void BeginFrame();                                 // for the frame loop
  static void Reset();                                      // nothing is held, nothing waits
};
