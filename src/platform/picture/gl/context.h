// The one OpenGL context of the process. Once made it stays, so that GL objects may live as long as they
// like.
#pragma once
#include <functional>

struct SDL_Window;

class GlContext {
 public:
  static bool MakeWithWindow(int width, int height);
  static bool MakeWithoutWindow();
  // For the software renderer: does the work on so many threads at once, each in a context that shares
  // nothing and ends with it, and waits for them. Where there can't be such contexts, it isn't done.
  static void OnOtherThreads(size_t count, const std::function<void()>& work);
  static bool IsThere() { return isThere; }
  static bool IsSoftware();  // no graphics card does the work
  static SDL_Window* Window() { return window; }

 private:
  static inline bool isThere = false;
  static inline SDL_Window* window = nullptr;
  static void Begin();
};
