/*
 * Turns pointer and key input into actions and a blended look. Pointer calls count the fingers
 * that hold the control; Adjust, called in each layout that reaches it, works out the state and
 * how far the change from the one before has come.
 */
#include "widgets/controls/pressable.h"

#include "base/clock.h"
#include "base/easing.h"
#include "device/input.h"
#include "widgets/canvas.h"
#include "widgets/focus.h"

bool Pressable::HasFocus() const {
  return KeyboardFocus::Holder() == this;
}

void Pressable::Adjust(PanelManner& manner) {
  const bool isLive = !isOff && manner.isPressable;
  const bool looksPressed = IsHeld() || Clock::Unscaled() - releasedAt < secondsUntilNormal;
  const ControlState now = pretended.value_or(
      ControlState{!isLive, isLive && looksPressed, IsOn(), HasFocus(), isLive && isHovered});
  // One that has just appeared shows its state at once.
  const bool wasShown = std::exchange(lastLayout, Canvas::LayoutNumber()) == Canvas::LayoutNumber() - 1;
  if (now != state || !wasShown) {
    // After a layout without it, both states are the same, which makes the share 1.
    stateBefore = wasShown ? state : now;
    state = now;
    changedAt = Clock::Unscaled();
  }
  const auto passed = static_cast<float>(Clock::Unscaled() - changedAt);
  const auto shareAt = [&](float speed) {
    constexpr float AsGoodAsDone = 0.98f;
    // At a speed of 15, 0.1 seconds make 1 - exp(-1.5), about 0.78; past 0.98 it jumps to 1.
    const float share = 1 - std::exp(-speed * passed);
    return state == stateBefore || share > AsGoodAsDone ? 1 : share;
  };
  shareOfChange = shareAt(colorLerpSpeed);
  manner.swell *=
      Blend(1, pressedScale, Blend(stateBefore.isPressed, state.isPressed, shareAt(sizeLerpSpeed)));
  manner.control = this;
}

void Pressable::Pressed(const PointerMove&) {
  // Further fingers are counted but raise nothing; the hold ends with the last one.
  if (!IsUsable() || holding++ > 0) return;
  touched.Raise(*this);
  HoldChanged(true);
}

void Pressable::Released(const PointerMove&) {
  if (!IsHeld() || --holding > 0) return;
  releasedAt = Clock::Unscaled();
  HoldChanged(false);
}

void Pressable::Clicked() {
  if (!IsUsable()) {
    if (IsRunning()) refused.Raise(*this);
    return;
  }
  used.Raise(*this);
  Act();
}

bool Pressable::TakeKey(const InputEvent& event) {
  const bool isPress = event.key == Key::Return || event.key == Key::KeypadEnter || event.key == Key::Space;
  if (isPress && event.kind == InputEvent::KeyDown) Clicked();
  return isPress;
}

void Pressable::Disabled() {
  // Zeroing the count ends the hold once: a release that comes later finds nothing held and
  // returns.
  if (std::exchange(holding, 0) > 0) HoldChanged(false);
  if (HasFocus()) KeyboardFocus::Give(nullptr);
}
