/*
 * Reads three clocks at once and does sums with the readings. Of takes one before and one after
 * the work and subtracts them, and LeastOf repeats that. PrintPasses takes its readings between
 * the passes of the renderer, whenever passDone is raised.
 */
#include "benchmarks/frame_cost.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <map>

#include "base/text.h"
#include "picture/display.h"
#include "picture/render/renderer.h"

// Two seconds and 500000 nanoseconds give 2000.5. Only differences between readings of the same
// clock mean anything.
static double Milliseconds(clockid_t clock) {
  timespec time;
  clock_gettime(clock, &time);
  return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

FrameCost FrameCost::Now() {
  return {Milliseconds(CLOCK_MONOTONIC), Milliseconds(CLOCK_THREAD_CPUTIME_ID),
          Milliseconds(CLOCK_PROCESS_CPUTIME_ID)};
}

FrameCost FrameCost::Of(const std::function<void()>& work) {
  const FrameCost before = Now();
  work();
  return Now().Since(before);
}

// The work runs at least once, even for zero runs. Each clock keeps its own least, so the three
// figures may stem from different runs.
FrameCost FrameCost::LeastOf(int runs, const std::function<void()>& work) {
  FrameCost least = Of(work);
  for (int run = 1; run < runs; run++) least = least.Least(Of(work));
  return least;
}

FrameCost FrameCost::Since(const FrameCost& before) const {
  return {wall - before.wall, ownThread - before.ownThread, allThreads - before.allThreads};
}

FrameCost FrameCost::Least(const FrameCost& other) const {
  return {std::min(wall, other.wall), std::min(ownThread, other.ownThread),
          std::min(allThreads, other.allThreads)};
}

std::string FrameCost::Told() const {
  return Text(Fixed(wall, 1), " ms wall, ", Fixed(ownThread, 1), " on the own thread, ", Fixed(allThreads, 1),
              " on all");
}

void DrawOnAllCores() {
  setenv("LP_NUM_THREADS", Text(sysconf(_SC_NPROCESSORS_ONLN)).c_str(), false);
}

void PrintPasses(int runs) {
  const Trackable listener;
  std::map<std::string, FrameCost> least;
  FrameCost last;
  Renderer::passDone.Subscribe(listener, [&](const char* pass) {
    // Without this wait, drawing still under way would be charged to a later pass.
    Renderer::WaitForCard();
    const FrameCost spent = FrameCost::Now().Since(last);
    FrameCost& known = least.try_emplace(pass, spent).first->second;
    known = known.Least(spent);
    // Read again, so that the bookkeeping above does not count towards the next pass.
    last = FrameCost::Now();
  });
  for (int run = 0; run < runs; run++) {
    last = FrameCost::Now();
    Display::Draw();
  }
  // The map sorts by name, so passes are not listed in the order of drawing.
  for (const auto& [pass, cost] : least) std::printf("    %s: %s\n", pass.c_str(), cost.Told().c_str());
}
