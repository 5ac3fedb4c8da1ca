/*
 * Keeps one lead for the clock and the time of each client's next frame in memory that stays
 * shared across a fork. AwaitTurn holds a client until its own time is due, and meanwhile moves
 * the lead forward by as long as all clients would be idle.
 */
#include "support/hurried_clients.h"

#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>

#include "network/rooms/watch.h"

struct HurriedClients::Shared {
  static constexpr int MostClients = 20;
  std::atomic<double> lead;
  std::atomic<double> nextFrameAt[MostClients];
};

HurriedClients::HurriedClients(int count)
    : shared(new (mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))
                 Shared),
      count(count) {
  watchLead = &shared->lead;
}

HurriedClients::~HurriedClients() {
  watchLead = nullptr;
  munmap(shared, sizeof(Shared));
}

void HurriedClients::Hurry(TestClient& me) {
  me.frameTime = 0.1f;
  me.beforeFrame = [this, &me] { AwaitTurn(me.number, me.frameTime); };
}

void HurriedClients::AwaitTurn(int number, double seconds) {
  constexpr useconds_t ForTheWire = 1500;
  std::atomic<double>& own = shared->nextFrameAt[number];
  const double due = own = std::max(own + seconds, WatchTime());
  while (WatchTime() < due) {
    usleep(ForTheWire);
    double lead = shared->lead;
    const double idle = *std::min_element(shared->nextFrameAt, shared->nextFrameAt + count) - WatchTime();
    // Adds the idle time only if the lead is still the one read above, so two clients that wait
    // can't both skip the same stretch.
    if (idle > 0) shared->lead.compare_exchange_strong(lead, lead + idle);
  }
}
