#pragma once
#include <atomic>
#include <ctime>

// Tests that play for minutes put the watches of all their processes forward together.
inline const std::atomic<double>* watchLead = nullptr;

// Seconds as a watch on the wall counts them, from no moment in particular. Wires don't stop or race with
// frames.
inline double WatchTime() {
  timespec now;
  clock_gettime(CLOCK_MONOTONIC, &now);
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9 +
         (watchLead ? watchLead->load() : 0);
}
