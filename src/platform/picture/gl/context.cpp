#include "picture/gl/context.h"

#include <SDL.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>

#include <csignal>
#include <cstdlib>
#include <mutex>

#include "base/log.h"
#include "picture/gl/software_heap.h"

namespace {
constexpr int GlMajor = 4, GlMinor = 5;
constexpr int LeastWidth = 320, LeastHeight = 180;

// Whoever closes the terminal that the game was started from keeps what the match has earned, as with SDL's
// own signals. Under nohup the game goes on.
void QuitWithTerminal() {
  if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
}

// Without a display SDL falls back on drivers whose windows nobody sees.
bool StartVideo() {
  if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) return false;
  // Desktops call a window by its class in their lists, which would otherwise be the program's file name.
  for (const char* name : {"SDL_VIDEO_X11_WMCLASS", "SDL_VIDEO_WAYLAND_WMCLASS"})
    setenv(name, "VoltDroids", false);
  // So do their volume mixers. Other threads read these too, so they are set before there are any.
  for (const char* name : {"PULSE_PROP_OVERRIDE", "PIPEWIRE_PROPS"})
    setenv(name, "application.name=VoltDroids", false);
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
  QuitWithTerminal();
  const std::string_view driver = SDL_GetCurrentVideoDriver();
  if (driver != "offscreen" && driver != "dummy") return true;
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
  return false;
}

// Where panels and a title bar leave too little room, the window manager knows the size that fits.
bool FitsOnScreen(int width, int height) {
  constexpr int TitleBar = 40;  // how high it is can't be asked before it is there
  SDL_Rect room;
  return SDL_GetDisplayUsableBounds(0, &room) != 0 || (room.w >= width && room.h >= height + TitleBar);
}

SDL_Window* OpenWindow(int width, int height) {
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, GlMajor);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, GlMinor);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
  for (const SDL_GLattr channel : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE})
    SDL_GL_SetAttribute(channel, 8);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  SDL_Window* window = SDL_CreateWindow(
      "VoltDroids", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
      SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | (FitsOnScreen(width, height) ? 0 : SDL_WINDOW_MAXIMIZED));
  if (window && SDL_GL_CreateContext(window)) {
    SDL_SetWindowMinimumSize(window, LeastWidth, LeastHeight);
    SDL_StopTextInput();  // until a text field wants it
    return window;
  }
  if (window) SDL_DestroyWindow(window);
  return nullptr;
}

bool EnterWindowlessContext() {
  if (!epoxy_has_egl() || !epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_MESA_platform_surfaceless"))
    return false;
  const EGLDisplay display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
  if (!eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_API)) return false;
  const EGLint wanted[] = {EGL_CONTEXT_MAJOR_VERSION, GlMajor, EGL_CONTEXT_MINOR_VERSION, GlMinor, EGL_NONE};
  const EGLContext context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, wanted);
  return context && eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context);
}

void GLAPIENTRY ReportMistake(GLenum, GLenum type, GLuint, GLenum, GLsizei, const GLchar* text, const void*) {
  if (type == GL_DEBUG_TYPE_ERROR) Log::WarnOnce("OpenGL: ", text);
}
}  // namespace

void GlContext::Begin() {
  isThere = true;
  std::atexit([] { isThere = false; });  // the driver may be gone before the last of our objects
  if (IsSoftware()) SoftwareHeap::Prepare();
  glEnable(GL_DEBUG_OUTPUT);
  glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
  glDebugMessageCallback(ReportMistake, nullptr);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glFrontFace(GL_CW);  // left-handed space
}

bool GlContext::HasDisplay() {
  return SDL_WasInit(SDL_INIT_VIDEO) || StartVideo();
}

bool GlContext::MakeWithWindow(int width, int height) {
  if (isThere) return window != nullptr;
  // Older cards offer less than we need, and some remote displays no GLX. A display heeds these settings only
  // if they are there before it is opened.
  for (const char* detour : {"", "LIBGL_ALWAYS_SOFTWARE", "SDL_VIDEO_X11_FORCE_EGL"}) {
    if (*detour) setenv(detour, "1", true);
    if (!HasDisplay()) return false;
    if ((window = OpenWindow(width, height))) {
      if (*detour)
        Log::Warning("this display's driver offers no OpenGL 4.5: drawing without the graphics card");
      Begin();
      return true;
    }
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }
  Log::Error(
      "the game needs OpenGL 4.5, which neither this display's driver offers nor Mesa's software one: ",
      SDL_GetError());
  return false;
}

bool GlContext::MakeWithoutWindow() {
  if (isThere) return true;
  if (!EnterWindowlessContext()) return false;
  Begin();
  return true;
}

bool GlContext::IsSoftware() {
  if (!isThere) return false;
  const std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  return name.starts_with("llvmpipe") || name.starts_with("softpipe");
}

SideContext::SideContext() {
  static std::mutex oneAtATime;  // the first of them starts the driver
  const std::lock_guard lock(oneAtATime);
  isThere = EnterWindowlessContext();
}

SideContext::~SideContext() {
  if (!isThere) return;
  eglDestroyContext(eglGetCurrentDisplay(), eglGetCurrentContext());
  eglReleaseThread();
}
