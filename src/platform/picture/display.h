// The window, or what stands for it when there is no display.
#pragma once
#include <string>

#include "base/event.h"
#include "base/space.h"

class Display {
 public:
  static bool OpenWindow();     // false where there is no display
  static bool OpenOffscreen();  // draws the same, for pictures only
  static bool IsOpen();
  static void Cull();  // for the frame loop, also when nothing is drawn: finds what each camera sees
  static void Draw();  // for the frame loop: every camera, then the interface
  static bool SavePicture(const std::string& file);
  static Vector2 Size();  // in pixels

  // Within Draw, once the world is there, with the whole screen as the target: first widgets, then debug
  // windows.
  static inline Event<> drawingInterface, drawingOverInterface;

  static inline float renderScale = 1;  // of the world; the interface is always sharp
};
