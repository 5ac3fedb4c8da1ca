#include "device/input.h"

#include <algorithm>
#include <bitset>

#include "base/clock.h"
#include "base/easing.h"
#include "device/device.h"

namespace {
class KeySet {
 public:
  bool HasAny() const { return bits.any(); }
  bool Has(Key key) const { return IsKnown(key) && bits[static_cast<size_t>(key)]; }
  void Add(const KeySet& other) { bits |= other.bits; }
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
  Vector2 keyAxes;
  CursorWish cursor;
  bool hasFocus = true;
  Vector3 tiltRate;
  std::vector<Touch> touches;
  std::vector<InputEvent> events, waiting;
} state;
}  // namespace

static Touch* TouchOf(int finger) {
  const auto found = std::ranges::find(state.touches, finger, &Touch::finger);
  return found == state.touches.end() ? nullptr : &*found;
}

// A touch shows one phase a frame, so a tap within one frame ends in the next. And each click has a frame for
// itself, since a key or click before it may take away what it would press; but a locked mouse fires as fast
// as it can.
static bool MustWait(const InputEvent& event) {
  if (event.kind == InputEvent::KeyDown)
    return !state.cursor.isLocked &&
           (state.released.Has(event.key) || (event.key == Key::Mouse0 && state.pressed.HasAny()));
  const Touch* touch = TouchOf(event.finger);
  if (!touch) return false;
  if (event.kind == InputEvent::FingerUp)
    return touch->phase == TouchPhase::Began || std::ranges::any_of(state.touches, &Touch::IsOver);
  return event.kind == InputEvent::FingerDown && touch->IsOver();
}

static void TakeFinger(const InputEvent& event) {
  Touch* touch = TouchOf(event.finger);
  if (!touch) {
    if (event.kind == InputEvent::FingerDown)
      state.touches.push_back({event.finger, TouchPhase::Began, event.place, {}, event.place});
    return;
  }
  if (touch->IsOver()) return;
  touch->moved = touch->moved + (event.place - touch->place);
  touch->place = event.place;
  if (event.kind == InputEvent::FingerUp)
    touch->phase = TouchPhase::Ended;
  else if (touch->phase == TouchPhase::Stationary)
    touch->phase = TouchPhase::Moved;
}

// The window will never hear that they were let go.
static void LetGoOfAll() {
  state.released.Add(std::exchange(state.down, {}));
  for (Touch& touch : state.touches)
    if (!touch.IsOver()) touch.phase = TouchPhase::Cancelled;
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
      if (state.hasFocus) state.mouseMoved = state.mouseMoved + event.moved;  // it may pass over this window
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
    case InputEvent::FocusLost:
      state.hasFocus = false;
      return LetGoOfAll();
    case InputEvent::FocusGained:
      state.hasFocus = true;
      return;
    case InputEvent::KeyRepeat:
    case InputEvent::Typed:
      return;
  }
}

static InputEvent MouseAsFinger(const InputEvent& event) {
  const auto finger = [](InputEvent::Kind kind, Vector2 place) {
    return InputEvent{.kind = kind, .place = place, .finger = Input::MouseFinger};
  };
  if (event.kind == InputEvent::MouseMove) return finger(InputEvent::FingerMove, state.mouse = event.place);
  if (event.key != Key::Mouse0) return event;
  return finger(event.kind == InputEvent::KeyUp ? InputEvent::FingerUp : InputEvent::FingerDown, state.mouse);
}

static void TakeWaiting() {
  auto next = state.waiting.begin();
  for (; next != state.waiting.end(); ++next) {
    if (Device::kind == DeviceKind::Phone) *next = MouseAsFinger(*next);
    if (MustWait(*next)) break;
    const bool isHovering = next->kind == InputEvent::FingerMove && !TouchOf(next->finger);
    if (!isHovering) Take(state.events.emplace_back(*next));
  }
  state.waiting.erase(state.waiting.begin(), next);
}

// The opposite key starts from the middle at once, so that steering answers.
static void FollowKeys(float& axis, bool isLower, bool isHigher) {
  constexpr float PerSecond = 8;  // a tap steers a little; any slower, and turns overshoot
  const float goal = isHigher - isLower;
  axis = Toward(axis * goal < 0 ? 0 : axis, goal, PerSecond * Clock::UnscaledFrameTime());
}

void Input::BeginFrame() {
  state.pressed = state.released = {};
  state.mouseMoved = {};
  state.wheel = 0;
  state.events.clear();
  std::erase_if(state.touches, [](const Touch& touch) { return touch.IsOver(); });
  for (Touch& touch : state.touches)
    touch = {touch.finger, TouchPhase::Stationary, touch.place, {}, touch.start};

  TakeWaiting();
  FollowKeys(state.keyAxes.x, IsDown(Key::A) || IsDown(Key::LeftArrow),
             IsDown(Key::D) || IsDown(Key::RightArrow));
  FollowKeys(state.keyAxes.y, IsDown(Key::S) || IsDown(Key::DownArrow),
             IsDown(Key::W) || IsDown(Key::UpArrow));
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
float Input::Wheel() {
  return state.wheel;
}
std::span<const Touch> Input::Touches() {
  return state.touches;
}
Vector3 Input::TiltRate() {
  return state.tiltRate;
}
float Input::Axis(InputAxis axis) {
  constexpr float PerCount = 0.1f;
  switch (axis) {
    case InputAxis::Horizontal:
      return state.keyAxes.x;
    case InputAxis::Vertical:
      return state.keyAxes.y;
    case InputAxis::MouseX:
      return state.mouseMoved.x * PerCount;
    case InputAxis::MouseY:
      return state.mouseMoved.y * PerCount;
    case InputAxis::MouseScrollWheel:
      return state.wheel * PerCount;
  }
  return 0;
}
CursorWish& Input::Cursor() {
  return state.cursor;
}
bool Input::HasFocus() {
  return state.hasFocus;
}
std::span<const InputEvent> Input::Events() {
  return state.events;
}
