// Shares out the view: first the HUD's fixed parts, then name tags, then the marks of places.
#pragma once
#include "hud/markers/over_view.h"
#include "hud/markers/placement.h"

class Label;

Rectangle PixelsOfText(Label& label);  // which may be far less than its panel

// On a fixed part of the HUD. While it can be seen, tags and marks stay out of its panel, or off its text.
class KeepClear : public Component {
  MEMBERS(KeepClear);
  FIELD(float, beside) = 0;  // units to the left and right, for what a mark there would seem to belong to

  static std::span<const Ref<KeepClear>> All();
  std::optional<Rectangle> Pixels() const;  // none while it is unseen

 private:
  void Created() override;
};

// Stands before all that asks it for room, and so is placed before that.
class ViewRoom : public OverView {
  MEMBERS(ViewRoom);
  static inline Ref<ViewRoom> Instance;

  FreeRoom room;  // in the units of HudView

 protected:
  void Created() override;
  void Place(const HudView& view) override;
};

// Moves a mark out of the way of what came before it, without a jump.
class Sidestep {
 public:
  // Takes the room that the mark is bound for, and gives how far it has come.
  Vector2 ShiftFor(const Rectangle& box, float sidewaysCost = 1);
  Vector2 GlideTo(Vector2 goal);                      // a mark that has just appeared is there at once
  bool IsGliding() const { return shift != wanted; }  // meanwhile it may pass over others

 private:
  Vector2 wanted, shift;
  float timeLastContent = 0;
  std::int64_t frameLastPlaced = -2;
};
