#pragma once
#include "widgets/controls/control.h"

class Label;

class Slider : public Control<float> {
  MEMBERS(Slider, Control<float>);
  FIELD(float, lowest) = 0;
  FIELD(float, highest) = 1;
  FIELD(float, step) = 0;     // 1 for whole numbers
  FIELD(Ref<Panel>, track);   // one that is higher than wide runs upwards
  FIELD(Ref<Panel>, filled);  // both within the track
  FIELD(Ref<Panel>, handle);
  FIELD(Ref<Label>, readout);
  FIELD(float, readoutFactor) = 1;  // 100 for a share in percent
  FIELD(int, readoutPlaces) = 0;
  FIELD(std::string, unit);

  float Share() const;
  bool Arrange() override;
  bool TakeKey(const InputEvent& event) override;
  void Pressed(const PointerMove& move) override;
  Dragging Drags() const override { return Dragging::AtOnce; }
  void Dragged(const PointerMove& move) override;

 private:
  float Vector2::*Axis() const;
  float Allowed(float wanted) const override;
  void ValueShown() override;
};
