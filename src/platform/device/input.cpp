#include "device/input.h"

#include <algorithm>
#include <bitset>

namespace {
class KeySet {
 public:
  bool Has(Key key) const { return IsKnown(key) && bits[static_cast<size_t>(key)]; }
  void Set(Key key, bool isIn) {
    if (IsKnown(key)) bits[static_cast<size_t>(key)] = isIn;
  }

 private:
  std::bitset<512> bits;
  bool IsKnown(Key key) const { return key != Key::None && static_cast<size_t>(key) < bits.size(); }
};

struct State {
  KeySet down, pressed, released;
  Vector2 mouse, mouseMoved;
  float wheel = 0;
  Vector3 tiltRate;
  std::vector<Touch> touches;
  std::vector<InputEvent> events, waiting;
} state;
}  // namespace

static Touch* TouchOf(int finger) {
  const auto found = std::ranges::find(state.touches, finger, &Touch::finger);
  return found == state.touches.end() ? nullptr : &*found;
}

// A touch shows one phase a frame, so a tap within one frame ends in the next.
static bool MustWait(const InputEvent& event) {
  const Touch* touch = TouchOf(event.finger);
  return touch && ((event.kind == InputEvent::FingerUp && touch->phase == TouchPhase::Began) ||
                   (event.kind == InputEvent::FingerDown && touch->phase == TouchPhase::Ended));
}

static void TakeFinger(const InputEvent& event) {
  Touch* touch = TouchOf(event.finger);
  if (!touch) {
    if (event.kind == InputEvent::FingerDown)
      state.touches.push_back({event.finger, TouchPhase::Began, event.place, {}});
    return;
  }
  touch->moved = touch->moved + (event.place - touch->place);
  touch->place = event.place;
  if (event.kind == InputEvent::FingerUp)
    touch->phase = TouchPhase::Ended;
  else if (touch->phase == TouchPhase::Stationary)
    touch->phase = TouchPhase::Moved;
}

static void Take(const InputEvent& event) {
  switch (event.kind) {
    case InputEvent::KeyDown:
      if (!state.down.Has(event.key)) state.pressed.Set(event.key, true);
      return state.down.Set(event.key, true);
    case InputEvent::KeyUp:
      if (state.down.Has(event.key)) state.released.Set(event.key, true);
      return state.down.Set(event.key, false);
    case InputEvent::MouseMove:
      state.mouse = event.place;
      state.mouseMoved = state.mouseMoved + event.moved;
      return;
    case InputEvent::MouseWheel:
      state.wheel += event.moved.y;
      return;
    case InputEvent::FingerDown:
    case InputEvent::FingerMove:
    case InputEvent::FingerUp:
      return TakeFinger(event);
    case InputEvent::Tilt:
      state.tiltRate = event.tiltRate;
      return;
    case InputEvent::KeyRepeat:
    case InputEvent::Typed:
      return;
  }
}

void Input::BeginFrame() {
  state.pressed = state.released = {};
  state.mouseMoved = {};
  state.wheel = 0;
  state.events.clear();
  std::erase_if(state.touches, [](const Touch& touch) { return touch.phase == TouchPhase::Ended; });
  for (Touch& touch : state.touches) touch = {touch.finger, TouchPhase::Stationary, touch.place, {}};

  auto next = state.waiting.begin();
  for (; next != state.waiting.end() && !MustWait(*next); ++next) Take(state.events.emplace_back(*next));
  state.waiting.erase(state.waiting.begin(), next);
}

void Input::Feed(const std::vector<InputEvent>& events) {
  state.waiting.insert(state.waiting.end(), events.begin(), events.end());
}
void Input::Reset() {
  state = {};
}

bool Input::IsDown(Key key) {
  return state.down.Has(key);
}
bool Input::WasPressed(Key key) {
  return state.pressed.Has(key);
}
bool Input::WasReleased(Key key) {
  return state.released.Has(key);
}
Vector2 Input::Mouse() {
  return state.mouse;
}
Vector2 Input::MouseMoved() {
  return state.mouseMoved;
}
float Input::Wheel() {
  return state.wheel;
}
std::span<const Touch> Input::Touches() {
  return state.touches;
}
Vector3 Input::TiltRate() {
  return state.tiltRate;
}
std::span<const InputEvent> Input::Events() {
  return state.events;
}
