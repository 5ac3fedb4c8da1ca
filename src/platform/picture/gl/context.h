// The one OpenGL context of the process. Once made it
// stays, so that GL objects may live as long as they like.
#pragma once

struct SDL_Window;

class GlContext {
 public:
  static bool HasDisplay();
  static bool MakeWithWindow(int width, int height);
  static bool MakeWithoutWindow();
  static bool IsThere() { return isThere; }
  static bool IsSoftware();  // no graphics card does the work
  static SDL_Window* Window() { return window; }

 private:
  static inline bool isThere = false;
  static inline SDL_Window* window = nullptr;
  static void Begin();
};

// One more for the thread that makes it, which shares nothing with the others.
class SideContext {
 public:
  SideContext();
  ~SideContext();
  SideContext(const SideContext&) = delete;
  bool IsThere() const { return isThere; }

 private:
  bool isThere;
};
