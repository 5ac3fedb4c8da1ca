#include "picture/gl/cache_fillers.h"

#include <algorithm>
#include <optional>

#include "picture/gl/context.h"
#include "picture/gl/software_heap.h"

namespace {
bool DriverKeepsShaders() {
  GLint formats = 0;  // Mesa offers none while its cache on the disk is off
  glGetIntegerv(GL_NUM_PROGRAM_BINARY_FORMATS, &formats);
  return formats > 0;
}

size_t UsefulThreads() {
  // They take much memory, for which there is more room in the menu than beside a whole match.
  constexpr double Room = 360e6, ForEach = 20e6, Fewest = 3, Most = 8;
  const auto most = size_t(std::clamp((Room - double(SoftwareHeap::BytesInUse())) / ForEach, Fewest, Most));
  const size_t cores = std::thread::hardware_concurrency();
  return cores > 1 && GlContext::IsSoftware() && DriverKeepsShaders() ? std::min(cores, most) : 0;
}
}  // namespace

CacheFillers::CacheFillers() : mostThreads(UsefulThreads()) {}

void CacheFillers::Add(const DrawState& state) {
  if (mostThreads == 0) return cached.push_back(state);
  Job job{state, Program::SourceOf(state.program)};
  const std::lock_guard lock(mutex);
  waiting.emplace(job.source.fragment.size(), std::move(job));
  if (threads.size() < std::min(++unfinished, mostThreads)) threads.emplace_back(&CacheFillers::Work, this);
  added.notify_one();
}

void CacheFillers::Work() {
  const SideContext context;
  // The driver writes its files a little later, so a state is handed over only after the next one.
  std::optional<DrawState> last;
  std::unique_lock lock(mutex);
  while (added.wait(lock, [&] { return isEnding || !waiting.empty(); }), !isEnding) {
    Job job = std::move(waiting.extract(waiting.begin()).mapped());
    lock.unlock();
    // Each draw gets a copy of its program: one that was
    // compiled once is filed under another key from then on.
    if (context.IsThere()) job.state.Try(Program::From(job.source));
    lock.lock();
    if (last) cached.push_back(std::move(*last));
    last = std::move(job.state);
    unfinished--;
    compiled.notify_one();
  }
  if (last) cached.push_back(std::move(*last));
}

std::vector<DrawState> CacheFillers::TakeCached() {
  const std::lock_guard lock(mutex);
  return std::exchange(cached, {});
}

bool CacheFillers::IsIdle() {
  const std::lock_guard lock(mutex);
  return unfinished == 0;
}

bool CacheFillers::AwaitNext() {
  std::unique_lock lock(mutex);
  compiled.wait(lock, [&] { return unfinished == 0 || !cached.empty(); });
  return !cached.empty();
}

std::vector<DrawState> CacheFillers::End() {
  if (!threads.empty())
    SoftwareHeap::HandBackAfter([&] {
      std::unique_lock lock(mutex);
      isEnding = true;
      lock.unlock();
      added.notify_all();
      for (std::thread& thread : std::exchange(threads, {})) thread.join();
    });
  return TakeCached();
}
