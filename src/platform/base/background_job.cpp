/*
 * Keeps one thread that sleeps until there is work; filled work means busy, and Run's clearing of
 * it is what Finish waits for.
 */
#include "base/background_job.h"

BackgroundJob::~BackgroundJob() {
  Finish();
  {
    // Under the lock, or Run could check isEnding just before and then sleep through the notice.
    const std::lock_guard lock(mutex);
    isEnding = true;
  }
  changed.notify_all();
  if (thread.joinable()) thread.join();
}

void BackgroundJob::Start(std::function<void()> newWork) {
  Finish();
  {
    const std::lock_guard lock(mutex);
    work = std::move(newWork);
  }
  if (!thread.joinable()) thread = std::thread([this] { Run(); });
  changed.notify_all();
}

void BackgroundJob::Finish() {
  std::unique_lock lock(mutex);
  changed.wait(lock, [this] { return !work; });
}

void BackgroundJob::Run() {
  std::unique_lock lock(mutex);
  while (true) {
    changed.wait(lock, [this] { return work || isEnding; });
    if (!work) return;
    lock.unlock();
    work();  // nobody changes it before it is done
    lock.lock();
    work = nullptr;
    changed.notify_all();
  }
}
