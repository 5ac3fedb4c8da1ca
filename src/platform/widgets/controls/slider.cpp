#include "widgets/controls/slider.h"

#include "base/easing.h"
#include "device/input.h"
#include "objects/component_entry.h"
#include "widgets/label.h"

COMPONENT(Slider);

float Slider::Share() const {
  return ShareOf(Get(), lowest, highest);
}

float Vector2::*Slider::Axis() const {
  return track && track->Extent().y > track->Extent().x ? &Vector2::y : &Vector2::x;
}

float Slider::Allowed(float wanted) const {
  if (std::isnan(wanted)) return lowest;
  if (step > 0) wanted = lowest + Round((wanted - lowest) / step) * step;
  return Clamp(wanted, std::min(lowest, highest), std::max(lowest, highest));
}

void Slider::ValueShown() {
  if (readout) readout->text = Fixed(Get() * readoutFactor, readoutPlaces) + unit;
}

bool Slider::Arrange() {
  if (filled) filled->anchorHigh.*Axis() = Share();
  if (handle) handle->anchorLow.*Axis() = handle->anchorHigh.*Axis() = Share();
  return false;
}

void Slider::Pressed(const PointerMove& move) {
  Pressable::Pressed(move);
  Dragged(move);
}

void Slider::Dragged(const PointerMove& move) {
  if (!IsUsable() || !track) return;
  Set(Blend(lowest, highest, ShareOf(track->ToLocal(move.place).*Axis(), 0, track->Extent().*Axis())));
}

bool Slider::TakeKey(const InputEvent& event) {
  constexpr float KeySteps = 20;
  const int way = (event.key == Key::RightArrow) - (event.key == Key::LeftArrow);
  if (way != 0) Set(Get() + way * (step > 0 ? step : (highest - lowest) / KeySteps));
  return way != 0;
}
