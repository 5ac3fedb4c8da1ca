/*
 * Works out the colour and rim that an image or label is painted with. The colour follows the
 * state of the control around the panel, blended from its state before until the change is
 * complete.
 */
#include "widgets/graphic.h"

#include "base/easing.h"
#include "widgets/controls/pressable.h"

static Color ColorIn(const ControlState& state, const StateTints& tints, const Tint& rest) {
  if (state.isOff && tints.off) return tints.off->Seen();
  if (state.isPressed && tints.pressed) return tints.pressed->Seen();
  if (state.isOn && tints.on) return tints.on->Seen();
  if (state.hasFocus && tints.focus) return tints.focus->Seen();
  // Stands in for a missing pressed or focus tint: a pressed control with only a hover tint shows
  // that one.
  if ((state.isHovered || state.isPressed || state.hasFocus) && tints.hover) return tints.hover->Seen();
  return rest.Seen();
}

Color Graphic::ShownColor() const {
  const Pressable* control = OwnPanel().Manner().control;
  if (!control) return color.Seen();
  const Color now = ColorIn(control->State(), states, color);
  const float share = control->ShareOfChange();
  return share >= 1 ? now : Blend(ColorIn(control->StateBefore(), states, color), now, share);
}

const Rim* Graphic::ShownRim() const {
  if (ownRim || rim.empty()) return ownRim ? &*ownRim : nullptr;
  const auto found = Theme::Current().rims.find(rim);
  return found == Theme::Current().rims.end() ? nullptr : &found->second;
}
