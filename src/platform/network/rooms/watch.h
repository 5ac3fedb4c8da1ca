#pragma once
#include <ctime>

// Tests put a watch here that all their processes share, and a server that sleeps with its games its own.
inline double (*watchInstead)() = nullptr;

inline double SecondsOn(clockid_t clock) {
  timespec now;
  clock_gettime(clock, &now);
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

inline double SystemWatchTime() {
  return SecondsOn(CLOCK_BOOTTIME);  // goes on while the machine sleeps
}

inline double AwakeTime() {
  return SecondsOn(CLOCK_MONOTONIC);  // stands still meanwhile
}

// Seconds as a watch on the wall counts them, from no moment
// in particular. Wires don't stop or race with frames.
inline double WatchTime() {
  return watchInstead ? watchInstead() : SystemWatchTime();
}
