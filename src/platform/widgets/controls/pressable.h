// What all controls share: the states that their graphics show, and being pressed by pointer or key.
#pragma once
#include "widgets/pointer.h"

struct InputEvent;

struct ControlState {
  bool isOff = false, isPressed = false, isOn = false, hasFocus = false, isHovered = false;
  bool operator==(const ControlState&) const = default;
};

class Pressable : public PointerListener {
  MEMBERS(Pressable);
  FIELD(bool, isOff) = false;
  FIELD(bool, takesFocus) = true;
  FIELD(bool, leavesFocus) = false;  // a press on it doesn't end the typing elsewhere
  FIELD(float, pressedScale) = 1;
  FIELD(std::string, sound) = "click";  // only passed on: what it means is up to whoever hears of presses

  // How quickly they follow their state, as the part of the way that is made in a second at first.
  static inline float colorLerpSpeed = 15, sizeLerpSpeed = 20;
  static inline float secondsUntilNormal = 0;  // for which one still looks pressed after its release

  // A person has pressed one, just before it acts.
  static inline Event<const Pressable&> used;
  static inline Event<const Pressable&> touched;  // the pointer went down on it
  static inline Event<const Pressable&> refused;  // it was clicked while it is off

  bool IsUsable() const { return IsRunning() && !isOff && OwnPanel().Manner().isPressable; }
  bool IsHeld() const { return holding > 0; }
  bool HasFocus() const;

  // For graphics, which blend from the one to the other.
  const ControlState& State() const { return state; }
  const ControlState& StateBefore() const { return stateBefore; }
  float ShareOfChange() const { return shareOfChange; }
  std::optional<ControlState> pretended;  // shown instead of the true state

  virtual void FocusChanged(bool /*hasFocus*/) {}
  virtual bool TakesText() const { return false; }
  virtual bool TakeKey(const InputEvent& event);  // says whether the key meant something to it

  void Adjust(PanelManner& manner) override;
  void Hovered(bool isOver) override { isHovered = isOver; }
  void Pressed(const PointerMove&) override;
  void Released(const PointerMove&) override;
  void Clicked() override;

 protected:
  virtual void Act() {}
  virtual void HoldChanged(bool /*isHeld*/) {}
  virtual bool IsOn() const { return false; }
  void Disabled() override;

 private:
  ControlState state, stateBefore;
  double changedAt = 0, releasedAt = -1e9;
  float shareOfChange = 1;
  int holding = 0;  // fingers
  int lastLayout = -1;
  bool isHovered = false;
};
