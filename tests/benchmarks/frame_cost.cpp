#include "benchmarks/frame_cost.h"

#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <ctime>

#include "base/text.h"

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
