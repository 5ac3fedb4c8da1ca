/*
 * Opens the game, runs it frame by frame and closes it. Open prepares content, display, input
 * script and sound and loads the first scene; Run then repeats RunFrame until Quit is called or
 * the wanted time is over. Within a frame, messages and input come first, then physics, updates
 * and delayed calls, then layout, picture and sound, and the scenes finish their frame near the
 * end. The options are shared by all of it and may be changed while opening, as when there is no
 * display.
 */
#include "objects/game.h"

#include <chrono>
#include <thread>

#include "base/clock.h"
#include "base/content.h"
#include "base/log.h"
#include "base/store.h"
#include "device/ads.h"
#include "device/debug_window.h"
#include "device/desktop_events.h"
#include "device/device.h"
#include "device/input.h"
#include "device/input_script.h"
#include "motion/animator.h"
#include "network/rooms/room_client.h"
#include "network/web/web.h"
#include "objects/delayed_calls.h"
#include "objects/frame_callbacks.h"
#include "objects/per_game.h"
#include "objects/routine.h"
#include "objects/scene.h"
#include "objects/template.h"
#include "physics/world.h"
#include "picture/display.h"
#include "picture/gl/context.h"
#include "sound/mixer.h"
#include "sound/sound_device.h"
#include "widgets/canvas.h"
#include "widgets/focus.h"
#include "widgets/pointer.h"

// Nobody steers the game then, so it shows what it can and ends.
void Game::GoOffscreen() {
  if (!options.seconds) {
    options.seconds = 20;
    if (options.pictures.empty())
      options.pictures = {{"play-1.png", 1}, {"play-2.png", 10}, {"play-3.png", 19}};
  }
  // Where neither pictures nor every frame are wanted, no display is opened, and IsFrameDrawn then
  // answers false.
  if (!options.pictures.empty() || options.drawsEveryFrame) Display::OpenOffscreen();
}

bool Game::Open(const StartOptions& wanted) {
  options = wanted;
  isOver = false;
  Device::kind = options.device;
  Clock::Reset();
  OpenStores(options.data);
  if (!Content::Open(options.content)) {
    Log::Error("can't read the content in ", options.content);
    return false;
  }
  opening.Raise();
  // A listener of opening may have called Quit. That counts as a successful start, and Run returns
  // at once.
  if (isOver) return true;
  if (!options.isOffscreen && !GlContext::HasDisplay()) {
    Log::Info("no display here: playing offscreen");
    options.isOffscreen = true;
  }
  if (options.isOffscreen)
    GoOffscreen();
  else if (!Display::OpenWindow())
    return false;
  if (!InputScript::PlayStartOption()) return false;
  if (!options.isOffscreen) Mixer::Open(SoundDevice::OpenSpeakers());
  opened.Raise();
  Scenes::Load(options.scene, Instead);
  Scenes::FinishFrame();
  return Scenes::Named(options.scene) != nullptr;
}

bool Game::IsFrameDrawn() {
  if (!Display::IsOpen()) return false;
  if (!options.isOffscreen) return Display::IsSeen();
  if (options.drawsEveryFrame) return true;
  // Offscreen, a frame is drawn once a picture is due. KeepPictures asks the same after the frame,
  // so it saves what has just been drawn.
  return std::ranges::any_of(options.pictures,
                             [](const PictureWish& wish) { return Clock::Unscaled() >= wish.second; });
}

void Game::RunFrame(float seconds) {
  Clock::BeginFrame(seconds);
  RoomClient::Dispatch();
  Web::Dispatch();
  Ads::Dispatch();
  DesktopEvents::Poll();
  InputScript::FeedDue();
  Input::BeginFrame();
  Pointers::Dispatch();
  KeyboardFocus::Dispatch();

  FrameCallbacks::FirstFrames();
  // A frame may hold several physics steps or none, depending on the time that has passed.
  while (Clock::BeginStep()) {
    World::ShowBodies(1);
    FrameCallbacks::PhysicsSteps();
    if (World::stepsByItself) World::Step(Clock::StepTime());
  }
  World::ShowBodies(Clock::StepShare());
  FrameCallbacks::Updates();
  DelayedCalls::RunDue();
  Routine::Continue(false);
  Animator::AdvanceAll();
  FrameCallbacks::LateUpdates();

  Canvas::LayOutAll();
  DebugWindow::UpdateAll();
  Display::Cull();
  if (IsFrameDrawn()) Display::Draw();
  Mixer::Mix();

  // The second round of routines, for those whose wait is for the end of the frame; the round
  // before drawing passes them over.
  Routine::Continue(true);
  Assets::FinishFrame();
  Scenes::FinishFrame();
  RoomClient::Flush();
}

void Game::KeepPictures() {
  // A wish is dropped even if saving fails, so each picture is tried once. What is left when Run
  // ends was never due.
  std::erase_if(options.pictures, [](const PictureWish& wish) {
    if (Clock::Unscaled() < wish.second) return false;
    if (Display::SavePicture(wish.file))
      Log::Info("picture: ", wish.file);
    else
      Log::Error("can't keep the picture ", wish.file);
    return true;
  });
}

void Game::Run() {
  if (isOver) return;
  using Watch = std::chrono::steady_clock;
  using Span = std::chrono::duration<float>;
  constexpr float FrameLength = 1 / 60.f;
  const Watch::time_point start = Watch::now();
  Watch::time_point last = start;

  while (!isOver && !(options.seconds && Clock::Unscaled() >= *options.seconds)) {
    // A run of so many seconds hurries, except in a room on a server, whose time it must keep.
    const bool hurries =
        options.seconds && (RoomClient::IsOffline() || RoomClient::State() < Connection::Joining);
    // At 60 frames a second, a frame that took 10 ms is followed by a sleep of about 6.7 ms. If it
    // took longer than its share, the span is negative and sleep_for returns at once.
    if (!hurries && targetFrameRate > 0)
      std::this_thread::sleep_for(Span(1.f / targetFrameRate) - (Watch::now() - last));
    const Watch::time_point now = Watch::now();
    // In a hurry each frame counts as 1/60 s however long it took, so 20 seconds of game time are
    // about 1200 frames.
    RunFrame(hurries ? FrameLength : Span(now - last).count());
    last = now;
    KeepPictures();
  }
  for (const PictureWish& wish : options.pictures)
    Log::Warning("the game ended before ", wish.file, " was due");
  Log::Info(Clock::FrameNumber(), " frames, ", Fixed(Clock::Unscaled(), 1), " s of game time in ",
            Fixed(Span(Watch::now() - start).count(), 2), " s, ", Log::errors, " errors");
}

void Game::Close() {
  quitting.Raise();
  Web::Close();
  Ads::Close();
  Scenes::Clear();
  RoomClient::Reset();
  Display::Close();
  World::Reset();
  // Comes after Scenes::Clear, so that components can still reach their PerGame state while they
  // are destroyed.
  detail::ForgetClosedGame();
  Mixer::Close();
  Assets::DropUnused();
}
