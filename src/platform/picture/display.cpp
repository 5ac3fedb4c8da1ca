#include "picture/display.h"

#include <SDL.h>

#include <deque>

#include "base/log.h"
#include "objects/game.h"
#include "picture/camera.h"
#include "picture/gl/context.h"
#include "picture/gl/shader_warm_up.h"
#include "picture/gl/software_heap.h"
#include "picture/gl/textures.h"
#include "picture/quality.h"
#include "picture/render/renderer.h"
#include "picture/texture.h"

namespace {
// Window and offscreen both draw here, so that they can't
// differ, and so that a picture can be read once shown.
struct Screen {
  Screen(int width, int height)
      : picture(Texture::Blank(width, height)), frame(MakeFrame(OnCard(*picture))) {}
  std::shared_ptr<Texture> picture;
  GlFrame frame;
};

// The card works some frames behind, so its answers are fetched once they are there.
struct CardTimer {
  std::deque<GLuint> pending;  // the oldest first
  bool isWanted = false, isRunning = false;
  float milliseconds = 0;

  void Begin() {
    Fetch();
    isRunning = std::exchange(isWanted, false);
    if (!isRunning) return;
    glGenQueries(1, &pending.emplace_back());
    glBeginQuery(GL_TIME_ELAPSED, pending.back());
  }

  void End() {
    if (std::exchange(isRunning, false)) glEndQuery(GL_TIME_ELAPSED);
  }

 private:
  void Fetch() {
    for (GLint isThere = 0; !pending.empty(); pending.pop_front()) {
      glGetQueryObjectiv(pending.front(), GL_QUERY_RESULT_AVAILABLE, &isThere);
      if (!isThere) return;
      GLuint64 nanoseconds = 0;
      glGetQueryObjectui64v(pending.front(), GL_QUERY_RESULT, &nanoseconds);
      milliseconds = nanoseconds * 1e-6f;
      glDeleteQueries(1, &pending.front());
    }
  }
};

bool isOpen = false;
CardTimer cardTimer;
std::optional<Vector2> chosenSize;
std::optional<Screen> screen;

void BeginFlatDrawing() {
  DrawInto(screen->frame, screen->picture->width, screen->picture->height);
  for (const GLenum state : {GL_BLEND, GL_DEPTH_TEST, GL_CULL_FACE, GL_SCISSOR_TEST}) glDisable(state);
}

void Show(SDL_Window* window, int width, int height) {
  // Some drivers notice a new size of the window only when a viewport is set in it.
  DrawInto(0, width, height);
  glBlitNamedFramebuffer(screen->frame, 0, 0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT,
                         GL_NEAREST);
  SDL_GL_SwapWindow(window);
}
}  // namespace

bool Display::OpenWindow() {
  isOpen = GlContext::MakeWithWindow(Game::Options().width, Game::Options().height);
  SetWaitsForScreen(true);
  return isOpen;
}

bool Display::OpenOffscreen() {
  isOpen = GlContext::MakeWithoutWindow();
  if (!isOpen) Log::WarnOnce("no OpenGL 4.5 here: playing without pictures");
  return isOpen;
}

void Display::Close() {
  isOpen = false;
  cardTimer = {};
  chosenSize.reset();
  screen.reset();
  Renderer::Forget();
  Quality::current = {};
}

bool Display::IsOpen() {
  return isOpen;
}

bool Display::IsSlow() {
  return GlContext::Window() && GlContext::IsSoftware();
}

bool Display::IsSeen() {
  const bool isMinimized =
      GlContext::Window() && SDL_GetWindowFlags(GlContext::Window()) & SDL_WINDOW_MINIMIZED;
  return !isMinimized || Renderer::warmsUp || Renderer::isCovered;
}

Vector2 Display::Size() {
  int width = Game::Options().width, height = Game::Options().height;
  if (GlContext::Window())
    SDL_GL_GetDrawableSize(GlContext::Window(), &width, &height);
  else if (chosenSize)
    return *chosenSize;
  return {float(std::max(width, 1)), float(std::max(height, 1))};
}

void Display::Resize(int width, int height) {
  chosenSize = Vector2{float(std::max(width, 1)), float(std::max(height, 1))};
  if (GlContext::Window()) SDL_SetWindowSize(GlContext::Window(), width, height);
}

bool Display::IsFullScreen() {
  return GlContext::Window() && SDL_GetWindowFlags(GlContext::Window()) & SDL_WINDOW_FULLSCREEN;
}

void Display::SetFullScreen(bool isFull) {
  SDL_Window* window = GlContext::Window();
  if (!window) return;
  // SDL would come back with the size from before, which may not fit on the screen.
  static bool wasMaximized = false;
  if (isFull) wasMaximized = SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED;
  SDL_SetWindowFullscreen(window, isFull ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
  if (!isFull && wasMaximized) SDL_MaximizeWindow(window);
}

void Display::SetWaitsForScreen(bool waits) {
  constexpr int UnlessLate = -1;  // a frame that misses its turn is shown at once instead of halving the rate
  if (GlContext::Window() && SDL_GL_SetSwapInterval(waits ? UnlessLate : 0) != 0)
    SDL_GL_SetSwapInterval(waits);
}

void Display::WarmUp() {
  const StartOptions& options = Game::Options();
  Renderer::warmsUp = isOpen && (!options.isOffscreen || options.drawsEveryFrame);
}

void Display::SetCovered(bool isCovered) {
  if (std::exchange(Renderer::isCovered, isCovered) && !isCovered) SoftwareHeap::HandBackHoles();
}

bool Display::IsWarmingUp() {
  return Renderer::warmsUp;
}

void Display::Cull() {
  Camera::NoteViews();
}

void Display::Draw() {
  if (!isOpen) return;
  const int width = int(Size().x), height = int(Size().y);
  if (!screen || screen->picture->width != width || screen->picture->height != height)
    screen.emplace(width, height);
  ShaderWarmUp::Continue();
  cardTimer.Begin();
  BeginFlatDrawing();
  Renderer::DrawCameras(screen->frame);
  BeginFlatDrawing();
  for (Event<>* layer : {&drawingInterface, &drawingOverInterface}) {
    layer->Raise();
    BeginFlatDrawing();
  }
  cardTimer.End();
  Renderer::warmsUp = false;
  if (!Renderer::isCovered) ShaderWarmUp::Finish();
  if (GlContext::Window()) Show(GlContext::Window(), width, height);
}

float Display::CardTime() {
  cardTimer.isWanted = isOpen;
  return cardTimer.milliseconds;
}

Snapshot Display::Read() {
  if (!screen) return {};
  Snapshot seen = Snapshot::Of(*screen->picture);
  for (Snapshot::Pixel& pixel : seen.pixels)
    pixel.a = 255;  // blending leaves traces there that no screen shows
  return seen;
}
