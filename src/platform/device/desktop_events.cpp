/*
 * Passes SDL's events on to the game's input in the game's own terms. Poll first brings the cursor
 * in line with what the game wants, then empties SDL's queue through Take, which sorts events by
 * type. Mouse and finger positions both go through PixelAt, so they share one coordinate system:
 * pixels of the display, counted from the bottom left.
 */
#include "device/desktop_events.h"

#include <SDL.h>

#include "device/device.h"
#include "device/input.h"
#include "device/keyboard.h"
#include "objects/game.h"
#include "picture/display.h"
#include "picture/gl/context.h"

// SDL counts from the top, and in points, which on a dense screen are larger than pixels.
static Vector2 PixelAt(float shareFromLeft, float shareFromTop) {
  // On a display 1080 high, a quarter from the top gives 0.75 * 1080 = 810.
  return {shareFromLeft * Display::Size().x, (1 - shareFromTop) * Display::Size().y};
}

static Vector2 MouseAt(SDL_Window* window, int x, int y) {
  // While the mouse is locked its position means nothing, so the middle of the screen stands for
  // it; movement is still told by `moved`.
  if (SDL_GetRelativeMouseMode()) return PixelAt(0.5f, 0.5f);
  int width = 1, height = 1;
  SDL_GetWindowSize(window, &width, &height);
  // Dividing by the window's size in points cancels the unit: x 200 of 800 points is 0.25, or
  // pixel 400 on a display 1600 wide.
  return PixelAt(static_cast<float>(x) / width, static_cast<float>(y) / height);
}

static Key KeyOfButton(int button) {
  // SDL counts left, middle, right from 1, while here the right button is Mouse1 and the middle
  // one Mouse2, hence the swapped order. Buttons past the table become None.
  constexpr Key Buttons[] = {Key::None, Key::Mouse0, Key::Mouse2, Key::Mouse1, Key::Mouse3, Key::Mouse4};
  return button < std::ssize(Buttons) ? Buttons[button] : Key::None;
}

// The game wants small numbers, which are used again once a finger is lifted.
static void TakeFinger(const SDL_TouchFingerEvent& event, InputEvent::Kind kind) {
  // The index in this array is the finger's number, so touches stay below MouseFinger. It lasts
  // between calls, because a finger must keep its number from touch to lift.
  static std::array<std::optional<SDL_FingerID>, Input::MouseFinger> fingers;
  auto finger = std::ranges::find(fingers, std::optional(event.fingerId));
  // Only a new touch may take an empty place, the lowest one: if fingers 0 and 1 are down and 0
  // lifts, the next touch becomes 0.
  if (finger == fingers.end() && kind == InputEvent::FingerDown)
    finger = std::ranges::find(fingers, std::optional<SDL_FingerID>());
  // Leaves out a touch for which no place was free, and with it its later moves and its lift.
  if (finger == fingers.end()) return;
  *finger = kind == InputEvent::FingerUp ? std::nullopt : std::optional(event.fingerId);
  Input::Feed({{.kind = kind, .place = PixelAt(event.x, event.y), .finger = int(finger - fingers.begin())}});
}

static void TakeKey(const SDL_KeyboardEvent& event) {
  // A scancode tells where a key sits on the keyboard, not which letter the chosen layout gives
  // it.
  const Key key = KeyAtScancode(event.keysym.scancode);
  const auto kind = event.type == SDL_KEYUP ? InputEvent::KeyUp
                    : event.repeat          ? InputEvent::KeyRepeat
                                            : InputEvent::KeyDown;
  if (key != Key::None) Input::Feed({{kind, key}});
}

static void Take(const SDL_Event& event, SDL_Window* window) {
  switch (event.type) {
    case SDL_QUIT:
      return Game::Quit();
    case SDL_WINDOWEVENT:
      if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) Input::Feed({{InputEvent::FocusGained}});
      if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) Input::Feed({{InputEvent::FocusLost}});
      return;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      return TakeKey(event.key);
    case SDL_TEXTINPUT:
      return Input::Feed({{.kind = InputEvent::Typed, .text = event.text.text}});
    case SDL_MOUSEMOTION:
      // SDL's vertical movement grows downwards, so it is negated to agree with positions that
      // count from the bottom.
      return Input::Feed({{.kind = InputEvent::MouseMove,
                           .place = MouseAt(window, event.motion.x, event.motion.y),
                           .moved = {float(event.motion.xrel), float(-event.motion.yrel)}}});
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      return Input::Feed(
          {{event.button.state == SDL_PRESSED ? InputEvent::KeyDown : InputEvent::KeyUp,
            KeyOfButton(event.button.button), MouseAt(window, event.button.x, event.button.y)}});
    case SDL_MOUSEWHEEL:
      // Needs no minus, as SDL already counts turning the wheel away from the user as positive.
      return Input::Feed(
          {{.kind = InputEvent::MouseWheel, .moved = {event.wheel.preciseX, event.wheel.preciseY}}});
    case SDL_FINGERDOWN:
      return TakeFinger(event.tfinger, InputEvent::FingerDown);
    case SDL_FINGERMOTION:
      return TakeFinger(event.tfinger, InputEvent::FingerMove);
    case SDL_FINGERUP:
      return TakeFinger(event.tfinger, InputEvent::FingerUp);
  }
}

static void ApplyCursor() {
  const bool isFinger = Device::kind == DeviceKind::Phone;  // which has to be seen and to reach everything
  const SDL_bool isLocked = Input::Cursor().isLocked && !isFinger ? SDL_TRUE : SDL_FALSE;
  // Runs at each poll, so SDL is told only of a change.
  if (isLocked != SDL_GetRelativeMouseMode()) SDL_SetRelativeMouseMode(isLocked);
  SDL_ShowCursor(Input::Cursor().isShown || isFinger);
}

// A touch would count twice if it also came as a click.
static const bool areTouchesApart = SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");

// What is typed to write Chinese or Japanese is shown by the input method until it is chosen: our fields only
// take the result.
static const bool isTypingSeen = SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");

void DesktopEvents::Poll() {
  SDL_Window* window = GlContext::Window();
  // Without a window there is nothing to measure mouse positions against, so events are left in
  // SDL's queue.
  if (!window) return;
  // Comes before the events, since MouseAt asks whether the mouse is locked.
  ApplyCursor();
  for (SDL_Event event; SDL_PollEvent(&event);) Take(event, window);
}
