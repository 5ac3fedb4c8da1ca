// What the frame in which a robot dies costs beside the
// frames round it, and whether a long fight eats memory.
#include <malloc.h>

#include <cstdio>

#include "benchmarks/benchmark.h"
#include "benchmarks/frame_cost.h"
#include "objects/scene.h"
#include "picture/quality.h"
#include "robot/player.h"
#include "support/allocations.h"
#include "support/bot_match.h"
#include "support/pictures.h"

namespace {
// The two lists grow together, so the same index means the same frame in both.
struct FrameFigures {
  std::vector<float> milliseconds, allocations;  // of each frame
};

// Counts inactive objects too. The callback raises the counter and answers false each time, since
// the raised counter is not zero. The megabytes are what malloc has handed out and not got back,
// not all that the process holds.
void PrintMemory(int minute) {
  size_t objects = 0;
  for (const auto& scene : Scenes::All())
    for (const auto& root : scene->Roots()) root->Walk(Which::InactiveToo, [&](auto&) { return !++objects; });
  std::printf("  after %d min: %.1f MB allocated, %zu objects\n", minute, double(mallinfo2().uordblks) / 1e6,
              objects);
  // Shows each minute's line at once, even when the output goes to a file or a pipe.
  std::fflush(stdout);
}
}  // namespace

BENCHMARK(deaths) {
  constexpr int Minutes = 6;
  BotMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 19}, {.hasStandIn = true});
  const TestDisplay display(320, 180);
  Quality::current = Quality::Of(QualityLevel::Medium);
  // At 20 frames a second the inner loop's 60 * 20 frames make one minute of play. Whoever changes
  // this step must change that loop as well.
  match.frameTime = 1 / 20.f;
  int deaths = 0;
  const Trackable listener;
  Player::died.Subscribe(listener, [&](const Death&) { deaths++; });

  FrameFigures usual, deadly;
  for (int minute = 0; minute < Minutes; minute++) {
    for (int frame = 0; frame < 60 * 20; frame++) {
      const int before = deaths;
      const size_t allocations = AllocationsSoFar();
      const double spent = FrameCost::Of([&] { match.Run(match.frameTime); }).ownThread;
      // Taken before the figures are stored, so the growth of the lists is not counted as the
      // game's.
      const size_t made = AllocationsSoFar() - allocations;
      // A frame is deadly if the counter rose while it ran. Two deaths in one frame still make one
      // entry.
      FrameFigures& frames = deaths > before ? deadly : usual;
      frames.milliseconds.push_back(float(spent));
      frames.allocations.push_back(float(made));
    }
    PrintMemory(minute + 1);
  }
  // Pointers spare a copy of the long lists. The median keeps a few very slow frames from swaying
  // the result.
  for (const auto& [name, frames] : {std::pair{"usual frames", &usual}, {"with a death", &deadly}})
    std::printf("  %zu %s: %.2f ms and %.0f allocations in the middle one\n", frames->milliseconds.size(),
                name, FightFigures::Median(frames->milliseconds), FightFigures::Median(frames->allocations));
}
