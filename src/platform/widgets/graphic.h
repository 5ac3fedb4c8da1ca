// What images and labels have in common: a colour that may follow the control around them.
#pragma once
#include "widgets/panel.h"

// Of those that apply, the first one here counts.
struct StateTints {
  MEMBERS(StateTints);
  using Maybe = std::optional<Tint>;
  FIELD(Maybe, off);
  FIELD(Maybe, pressed);
  FIELD(Maybe, on);
  FIELD(Maybe, focus);
  FIELD(Maybe, hover);
};

class Graphic : public Widget {
  MEMBERS(Graphic);
  FIELD(Tint, color);
  FIELD(StateTints, states);
  FIELD(std::string, rim);  // of the theme: "outline", "shadow"
  FIELD(bool, catchesPointer) = false;
  std::optional<Rim> ownRim;  // instead of the theme's

  bool CatchesPointer() const override { return catchesPointer; }
  Color ShownColor() const;

 protected:
  const Rim* ShownRim() const;
};
