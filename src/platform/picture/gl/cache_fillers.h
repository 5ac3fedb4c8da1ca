// The software renderer compiles on the thread that draws, and contexts share nothing but its cache on the
// disk. So other threads fill that. With any other driver, states only pass through.
#pragma once
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

#include "picture/gl/draw_state.h"
#include "picture/gl/program.h"

class CacheFillers {
 public:
  CacheFillers();
  ~CacheFillers() { End(); }

  void Add(const DrawState& state);
  std::vector<DrawState> TakeCached();
  bool IsIdle();
  bool AwaitNext();              // false once nothing is left to wait for
  std::vector<DrawState> End();  // hands over all that was not taken

 private:
  struct Job {
    DrawState state;
    Program::Source source;
  };

  const size_t mostThreads;
  std::vector<std::thread> threads;

  std::mutex mutex;  // for all below
  std::condition_variable added, compiled;
  std::multimap<size_t, Job, std::greater<>> waiting;  // the longest first, so that all threads end together
  std::vector<DrawState> cached;
  size_t unfinished = 0;
  bool isEnding = false;

  void Work();
};
