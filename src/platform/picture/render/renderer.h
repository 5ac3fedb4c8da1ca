// Draws what cameras see. renderer.cpp lists the passes of a picture in their order.
#pragma once
#include "base/event.h"

class Camera;
class Texture;

class Renderer {
 public:
  static void DrawCameras(unsigned screenFrame);
  static void DrawOnce(const Camera& camera, Texture& texture);
  static void Forget();  // all that it has on the card, and the assets behind it
  static inline bool warmsUp = false;
  static inline bool isCovered = false;  // nobody sees the world, so it is left out while a warm-up runs

  // For benchmarks.
  static void WaitForCard();
  static inline int calls = 0, triangles = 0;  // of the last frame
  static inline Event<const char*> passDone;
};
