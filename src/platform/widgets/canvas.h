// The topmost panel of a layout, and the pass that gives every panel below it its place on the screen.
#pragma once
#include "widgets/panel.h"

// Disabled, it hides all within it while their components run on. One within another only does that and, if
// it has a depth, lifts its panels out of the order and the clipping around it.
class Canvas : public Widget {
  MEMBERS(Canvas);
  FIELD(Vector2, resolution){1920, 1080};  // fits into the window whole; what is left over is more room
  FIELD(int, depth) = 0;                   // higher ones lie in front

  float PixelsPerUnit() const;

  // For the frame loop, and for whoever needs the measures of what was just changed.
  static void LayOutAll();
  static int LayoutNumber() { return layoutNumber; }
  struct Shown {
    int depth, place;
    Ref<Panel> panel;
  };
  static std::span<const Shown> AllShown();  // back to front, as of the last layout

 private:
  static inline int layoutNumber = 0;
  void Created() override;
};

// The foremost panel that catches the pointer there, and all that do and will stay, front to back.
Panel* UnderPoint(Vector2 pixel);
std::vector<Panel*> AllUnderPoint(Vector2 pixel);
