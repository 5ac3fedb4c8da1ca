#pragma once
#include <ctime>

// Tests put a watch here that all their processes share.
inline double (*watchInstead)() = nullptr;

inline double SystemWatchTime() {
  timespec now;
  clock_gettime(CLOCK_BOOTTIME, &now);  // goes on while the machine sleeps
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

// Seconds as a watch on the wall counts them, from no moment
// in particular. Wires don't stop or race with frames.
inline double WatchTime() {
  return watchInstead ? watchInstead() : SystemWatchTime();
}
