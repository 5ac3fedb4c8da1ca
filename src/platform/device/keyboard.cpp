#include "device/keyboard.h"

#include <SDL.h>

#include "base/text.h"

namespace {
// Keys that follow each other in both numberings.
struct KeyRow {
  SDL_Scancode scancode;
  Key key;
  int count = 1;
};

constexpr KeyRow Rows[] = {
    {SDL_SCANCODE_A, Key::A, 26},
    {SDL_SCANCODE_1, Key::Alpha1, 9},
    {SDL_SCANCODE_0, Key::Alpha0},
    {SDL_SCANCODE_F1, Key::F1, 12},
    {SDL_SCANCODE_KP_1, Key::Keypad1, 9},
    {SDL_SCANCODE_KP_0, Key::Keypad0},
    {SDL_SCANCODE_KP_DIVIDE, Key::KeypadDivide, 5},
    {SDL_SCANCODE_KP_PERIOD, Key::KeypadPeriod},
    {SDL_SCANCODE_BACKSPACE, Key::Backspace, 2},
    {SDL_SCANCODE_RETURN, Key::Return},
    {SDL_SCANCODE_PAUSE, Key::Pause},
    {SDL_SCANCODE_ESCAPE, Key::Escape},
    {SDL_SCANCODE_SPACE, Key::Space},
    {SDL_SCANCODE_APOSTROPHE, Key::Quote},
    {SDL_SCANCODE_COMMA, Key::Comma},
    {SDL_SCANCODE_MINUS, Key::Minus},
    {SDL_SCANCODE_PERIOD, Key::Period, 2},
    {SDL_SCANCODE_SEMICOLON, Key::Semicolon},
    {SDL_SCANCODE_NONUSBACKSLASH, Key::Less},
    {SDL_SCANCODE_EQUALS, Key::Equals},
    {SDL_SCANCODE_LEFTBRACKET, Key::LeftBracket},
    {SDL_SCANCODE_BACKSLASH, Key::Backslash},
    {SDL_SCANCODE_RIGHTBRACKET, Key::RightBracket},
    {SDL_SCANCODE_GRAVE, Key::BackQuote},
    {SDL_SCANCODE_DELETE, Key::Delete},
    {SDL_SCANCODE_UP, Key::UpArrow},
    {SDL_SCANCODE_DOWN, Key::DownArrow},
    {SDL_SCANCODE_RIGHT, Key::RightArrow, 2},
    {SDL_SCANCODE_INSERT, Key::Insert, 2},
    {SDL_SCANCODE_END, Key::End},
    {SDL_SCANCODE_PAGEUP, Key::PageUp},
    {SDL_SCANCODE_PAGEDOWN, Key::PageDown},
    {SDL_SCANCODE_CAPSLOCK, Key::CapsLock},
    {SDL_SCANCODE_LSHIFT, Key::LeftShift},
    {SDL_SCANCODE_RSHIFT, Key::RightShift},
    {SDL_SCANCODE_LCTRL, Key::LeftControl},
    {SDL_SCANCODE_RCTRL, Key::RightControl},
    {SDL_SCANCODE_LALT, Key::LeftAlt},
    {SDL_SCANCODE_RALT, Key::RightAlt},
};
}  // namespace

Key KeyAtScancode(int scancode) {
  for (const KeyRow& row : Rows)
    if (const int place = scancode - row.scancode; place >= 0 && place < row.count)
      return static_cast<Key>(static_cast<int>(row.key) + place);
  return Key::None;
}

static SDL_Scancode ScancodeOf(Key key) {
  for (const KeyRow& row : Rows)
    if (const int place = static_cast<int>(key) - static_cast<int>(row.key); place >= 0 && place < row.count)
      return static_cast<SDL_Scancode>(row.scancode + place);
  return SDL_SCANCODE_UNKNOWN;
}

std::string KeyLabel(Key key) {
  constexpr const char* Buttons[] = {"Left Mouse", "Right Mouse", "Middle Mouse", "Mouse 4", "Mouse 5"};
  if (key >= Key::Mouse0 && key <= Key::Mouse4)
    return Buttons[static_cast<int>(key) - static_cast<int>(Key::Mouse0)];
  if (key == Key::Return) return "Enter";  // as most keyboards and the game's buttons call it
  const SDL_Scancode scancode = ScancodeOf(key);
  // The layout is known only once there is a window. Accents that wait for a letter have no name in it, and
  // keyboards of other scripts bear Latin letters, too.
  constexpr SDL_Keycode FirstBeyondLatin = 0x250;
  const SDL_Keycode printed = SDL_WasInit(SDL_INIT_VIDEO) ? SDL_GetKeyFromScancode(scancode) : SDLK_UNKNOWN;
  if (printed == SDLK_UNKNOWN || printed >= FirstBeyondLatin)
    return Replaced(SDL_GetScancodeName(scancode), "Keypad", "Num");  // short, and the same in all languages
  const std::string name = SDL_GetKeyName(printed);
  return printed > SDLK_DELETE ? Upper(name) : name;
}

bool TakeText(bool isWanted) {
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return false;
  isWanted ? SDL_StartTextInput() : SDL_StopTextInput();
  return SDL_HasScreenKeyboardSupport();
}
