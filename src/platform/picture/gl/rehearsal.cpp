#include "picture/gl/rehearsal.h"

#include <algorithm>
#include <atomic>
#include <set>
#include <thread>

#include "picture/gl/context.h"
#include "picture/gl/draw_state.h"
#include "picture/gl/program.h"

namespace {
struct Job {
  const DrawState* state;
  Program::Source source;
};

std::set<DrawState> known;
std::vector<Job>* noted = nullptr;
FirstDraws* watcher = nullptr;

bool DriverKeepsShaders() {
  GLint formats = 0;  // Mesa offers none while its cache on the disk is off
  glGetIntegerv(GL_NUM_PROGRAM_BINARY_FORMATS, &formats);
  return formats > 0;
}

// The software renderer compiles on the thread that draws, and contexts share nothing but its cache on the
// disk. So other threads fill that. Each draw gets a copy of its program: one that was compiled once is
// filed under another key from then on.
void FillCache(std::span<const Job> jobs) {
  constexpr size_t MostThreads = 8;
  const size_t cores = std::thread::hardware_concurrency();
  if (jobs.empty() || cores < 2) return;
  std::atomic<size_t> next = 0;
  GlContext::OnOtherThreads(std::min({jobs.size(), MostThreads, cores}), [&] {
    for (size_t i; (i = next++) < jobs.size();) jobs[i].state->Try(Program::From(jobs[i].source));
  });
}
}  // namespace

void Rehearsal::Of(const std::function<void()>& draw) {
  std::vector<Job> jobs;
  noted = &jobs;
  draw();
  noted = nullptr;
  // The longest first, so that all threads end together.
  std::ranges::stable_sort(jobs, std::greater(), [](const Job& job) { return job.source.fragment.size(); });
  if (GlContext::IsSoftware() && DriverKeepsShaders()) FillCache(jobs);
  for (const Job& job : jobs) job.state->Try(job.state->program);
}

bool Rehearsal::TakesDraw() {
  if (!noted && !watcher) return false;
  const auto [state, isNew] = known.insert(DrawState::Current());
  if (isNew && state->program) {
    if (noted) noted->push_back({&*state, Program::SourceOf(state->program)});
    if (watcher) watcher->programs += "[" + Program::NameOf(state->program) + "] ";
  }
  return noted;
}

FirstDraws::FirstDraws() {
  known.clear();
  watcher = this;
}

FirstDraws::~FirstDraws() {
  watcher = nullptr;
}
