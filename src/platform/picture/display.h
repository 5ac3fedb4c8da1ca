// The window, or what stands for it when there is no display.
#pragma once
#include <string>

#include "base/event.h"
#include "base/space.h"
#include "picture/snapshot.h"

class Display {
 public:
  // Both at the size of the start options.
  static bool OpenWindow();     // false where there is no display
  static bool OpenOffscreen();  // draws the same, for pictures only
  static void Close();
  static bool IsOpen();
  static bool IsSlow();  // somebody watches a window that no graphics card draws
  static bool IsSeen();  // not while the window is minimised, unless a loading screen prepares what comes

  static Vector2 Size();  // in pixels; also where nothing is drawn
  static void Resize(int width, int height);
  static bool IsFullScreen();
  static void SetFullScreen(bool isFull);
  static void SetWaitsForScreen(bool waits);  // vertical sync; on at first

  // The next frame also makes the shaders that its map may need later, which would each make the game stutter
  // once. It takes long, so ask behind a loading screen.
  static void WarmUp();
  static bool IsWarmingUp();  // until that frame is drawn
  // While the interface hides the world, frames go on without it instead of waiting for its shaders.
  static void SetCovered(bool isCovered);

  static void Cull();      // for the frame loop, also when nothing is drawn: finds what each camera sees
  static void Draw();      // for the frame loop: every camera, then the interface
  static Snapshot Read();  // what was drawn last
  static bool SavePicture(const std::string& file) { return Read().Save(file); }

  // Milliseconds that the graphics card took for a frame, some frames
  // ago. Only while somebody asks in every frame is it measured.
  static float CardTime();

  // Within Draw, once the world is there: first widgets, then debug windows. Each finds the whole screen as
  // its target, 8 bits a colour as they are seen, with blending, depth test, culling and scissors off.
  static inline Event<> drawingInterface, drawingOverInterface;
};
