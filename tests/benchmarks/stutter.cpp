// The longest frames of a match, and what was drawn in them for the first time. Run with
// MESA_SHADER_CACHE_DIR set to an empty folder, and LP_NUM_THREADS to the number of cores. Under xvfb-run it
// opens a window, as one plays: without one, each frame has all its ground painted at once.
#include <cstdio>
#include <ctime>

#include "base/clock.h"
#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "bots/offline_player.h"
#include "picture/display.h"
#include "picture/gl/shader_warm_up.h"
#include "picture/quality.h"
#include "picture/render/renderer.h"
#include "robot/player.h"
#include "support/pictures.h"
#include "support/test_match.h"

namespace {
struct TimedFrame {
  double milliseconds;
  double second;
  std::string passes, firstDraws;
};

// Of this thread alone, which compiles, loads and simulates: the others only fill pixels.
double MillisecondsSoFar() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return 1e3 * double(time.tv_sec) + 1e-6 * double(time.tv_nsec);
}

// What of a frame takes this thread long.
class DearPasses {
 public:
  DearPasses() {
    Renderer::passDone.Subscribe(listener, [this](const char* pass) {
      constexpr double Dear = 5;
      const double now = MillisecondsSoFar(), spent = now - std::exchange(last, now);
      if (spent > Dear) passes += Text(pass, " ", Fixed(spent, 1), "  ");
    });
  }
  std::string Take() { return std::exchange(passes, ""); }

 private:
  const Trackable listener;
  double last = 0;
  std::string passes;
};
}  // namespace

BENCHMARK(stutter) {
  constexpr float Seconds = 120;
  constexpr size_t Listed = 12;
  TestGame game;
  game.frameTime = 1 / 15.f;
  Display::OpenWindow();
  const TestDisplay display(640, 360);
  Quality::current = Quality::Of(QualityLevel::Low);
  FirstDraws firstDraws;
  DearPasses passes;
  StartMatch(game, {.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 11}, Bots::Thinking);
  Player::LocalPlayer->Object().Add<OfflinePlayer>();

  game.Run(2 * game.frameTime);  // the last ones under the loading screen
  firstDraws.Take();
  passes.Take();
  std::vector<TimedFrame> frames;
  for (const double start = Clock::Unscaled(); Clock::Unscaled() < start + Seconds;) {
    const double before = MillisecondsSoFar();
    game.Run(game.frameTime);
    frames.push_back(
        {MillisecondsSoFar() - before, Clock::Unscaled() - start, passes.Take(), firstDraws.Take()});
  }
  std::ranges::sort(frames, std::greater(), &TimedFrame::milliseconds);
  std::printf("  %zu frames, the middle one %.1f ms\n", frames.size(),
              frames[frames.size() / 2].milliseconds);
  for (size_t i = 0; i < frames.size(); i++)
    if (i < Listed || !frames[i].firstDraws.empty())
      std::printf("  %6.1f ms at %5.1f s  %s%s\n", frames[i].milliseconds, frames[i].second,
                  frames[i].passes.c_str(), frames[i].firstDraws.c_str());
}
