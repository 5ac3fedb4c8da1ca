#include "picture/gl/context.h"

#include <SDL.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>

#include <cstdlib>
#include <mutex>

#include "base/log.h"
#include "picture/gl/software_heap.h"

namespace {
constexpr int GlMajor = 4, GlMinor = 5;
constexpr int LeastWidth = 320, LeastHeight = 180;

// Without a display SDL falls back on drivers whose windows nobody sees.
bool StartVideo() {
  if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) return false;
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
  const std::string_view driver = SDL_GetCurrentVideoDriver();
  if (driver != "offscreen" && driver != "dummy") return true;
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
  return false;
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

bool GlContext::MakeWithWindow(int width, int height) {
  if (isThere) return window != nullptr;
  if (!StartVideo()) return false;
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, GlMajor);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, GlMinor);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
  for (const SDL_GLattr channel : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE})
    SDL_GL_SetAttribute(channel, 8);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  window = SDL_CreateWindow("VoltDroids", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                            SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
  if (window && SDL_GL_CreateContext(window)) {
    SDL_SetWindowMinimumSize(window, LeastWidth, LeastHeight);
    SDL_StopTextInput();  // until a text field wants it
    Begin();
    return true;
  }
  Log::Warning("no window with OpenGL 4.5: ", SDL_GetError());
  if (window) SDL_DestroyWindow(std::exchange(window, nullptr));
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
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
