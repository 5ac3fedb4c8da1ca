#include "picture/gl/context.h"

#include <SDL.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>
#include <malloc.h>
#include <sys/mman.h>

#include <cstdlib>
#include <memory>
#include <mutex>
#include <thread>

#include "base/log.h"

namespace {
constexpr int GlMajor = 4, GlMinor = 5;
constexpr int LeastWidth = 320, LeastHeight = 180;

// The software renderer takes and frees memory for every draw. Handing it back to the kernel each time makes
// frames three times slower.
void KeepFreedMemory() {
  mallopt(M_TRIM_THRESHOLD, 1 << 30);
  mallopt(M_MMAP_MAX, 0);
  mallopt(M_TOP_PAD, 64 << 20);
}

// Each thread has a heap of its own, which is of no use to anybody once it has ended.
void HandBackFreedMemory() {
  mallopt(M_TRIM_THRESHOLD, 1 << 20);
  mallopt(M_TOP_PAD, 1 << 20);
}

// Its textures lie on the heap, and to touch them page by page is half the time until the first picture. So
// the heap grows now, in large pages; what is never touched costs nothing.
void UseLargePages() {
  constexpr size_t Expected = 320 << 20, LargePage = 2 << 20;
  if (void* block = std::aligned_alloc(LargePage, Expected)) {
    madvise(block, Expected, MADV_HUGEPAGE);
    std::free(block);
  }
}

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
  if (IsSoftware()) {
    KeepFreedMemory();
    UseLargePages();
  }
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

void GlContext::OnOtherThreads(size_t count, const std::function<void()>& work) {
  std::mutex oneAtATime;  // the first of them starts the driver
  const auto run = [&] {
    if (const std::lock_guard lock(oneAtATime); !EnterWindowlessContext()) return;
    work();
    eglDestroyContext(eglGetCurrentDisplay(), eglGetCurrentContext());
    eglReleaseThread();
  };
  HandBackFreedMemory();
  std::vector<std::thread> threads;
  while (threads.size() < count) threads.emplace_back(run);
  for (std::thread& thread : threads) thread.join();
  malloc_trim(SIZE_MAX / 2);  // the holes in their heaps, but not the end of ours
  KeepFreedMemory();
}

bool GlContext::IsSoftware() {
  if (!isThere) return false;
  const std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  return name.starts_with("llvmpipe") || name.starts_with("softpipe");
}
