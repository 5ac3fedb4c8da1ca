// A thread for one job at a time, which is begun early in a frame and awaited where its result is needed.
#pragma once
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

class BackgroundJob {
 public:
  ~BackgroundJob();
  void Start(std::function<void()> newWork);  // once the one before is done
  void Finish();

 private:
  std::mutex mutex;  // for all below
  std::condition_variable changed;
  std::function<void()> work;
  bool isEnding = false;
  std::thread thread;  // none before the first job

  void Run();
};
