/*
 * Keeps one clock for several forked processes in memory that they share. Its time is the
 * machine's time plus a common lead, and it never runs past the earliest frame that a
 * participating client still owes. A slow client therefore holds the others back, while clients
 * that are all idle and hurried push the lead forward. AwaitFrame drives this: it announces the
 * client, sleeps until its frame is due and then sets the next one.
 */
#include "support/shared_watch.h"

#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <limits>

constexpr int MostClients = 20;
constexpr double Never = std::numeric_limits<double>::infinity();
// A client counts only while it was heard within this span, so a crashed one stops the others for
// 20 seconds at most.
constexpr double LongestFrame = 20;  // seconds of the machine's time; who takes longer has crashed

struct SharedWatch::Shared {
  std::atomic<double> lead = 0;  // on the machine's own time
  struct Client {
    std::atomic<double> due = Never, heardAt = 0;
    std::atomic<bool> isIdle = false, isHurried = false;
    bool TakesPart() const { return due < Never && SystemWatchTime() - heardAt < LongestFrame; }
  };
  Client clients[MostClients];

  double NextFrame() const {
    double next = Never;
    for (const Client& client : clients)
      if (client.TakesPart()) next = std::min<double>(next, client.due);
    return next;
  }
};

SharedWatch::SharedWatch() {
  // MAP_SHARED lets processes forked later see the same pages; with private memory each would get
  // a clock of its own.
  void* memory = mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  shared = new (memory) Shared;
  watchInstead = Now;
}

SharedWatch::~SharedWatch() {
  // Now reads through shared, so it has to be unhooked before the memory goes.
  watchInstead = nullptr;
  munmap(std::exchange(shared, nullptr), sizeof(Shared));
}

double SharedWatch::Now() {
  double lead = shared->lead;
  const double system = SystemWatchTime(), latest = shared->NextFrame();
  if (system + lead <= latest) return system + lead;
  // Lowers the lead so that time stands still at the due frame: with system 100, lead 0 and a
  // frame due at 99.5, the lead becomes -0.5. If another process changed the lead first, its value
  // stays.
  shared->lead.compare_exchange_strong(lead, latest - system);
  return latest;
}

void SharedWatch::SkipIdleTime() {
  // Read before the checks, so that the exchange below fails if another client has skipped
  // meanwhile; the same gap is not skipped twice.
  double lead = shared->lead;
  for (const Shared::Client& client : shared->clients)
    if (client.TakesPart() && !(client.isIdle && client.isHurried)) return;
  const double idle = shared->NextFrame() - Now();
  if (idle > 0 && idle < Never) shared->lead.compare_exchange_strong(lead, lead + idle);
}

void SharedWatch::AwaitFrame(int client, double seconds, Pace pace) {
  constexpr useconds_t ForTheWire = 1500;
  Shared::Client& me = shared->clients[client];
  me.heardAt = SystemWatchTime();
  // A first call, or one after Forget, is due at once.
  if (me.due == Never) me.due = Now();
  me.isHurried = pace == Pace::Hurried;
  me.isIdle = true;
  for (double left; (left = me.due - Now()) > 0; me.heardAt = SystemWatchTime()) {
    // Rounded up by a microsecond, so that a tiny remainder still sleeps.
    const auto wait = static_cast<useconds_t>(left * 1e6) + 1;
    usleep(pace == Pace::Hurried ? std::min(wait, ForTheWire) : wait);
    if (pace == Pace::Hurried) SkipIdleTime();
  }
  me.isIdle = false;
  me.due = std::max<double>(me.due, Now()) + seconds;
}

void SharedWatch::Delay(int client, double seconds) {
  shared->clients[client].due = std::max<double>(shared->clients[client].due, Now()) + seconds;
}

void SharedWatch::Forget(int client) {
  // Infinity drops out of the minimum in NextFrame, so time no longer stops for this client.
  shared->clients[client].due = Never;
}
