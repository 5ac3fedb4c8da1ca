/*
 * Measures two kinds of storage work: requests to a local server, and reads and writes of the
 * sealed store. The server runs as a process of its own, so its cost is read from that process's
 * clock, before and after a batch of requests. The store works in this process and is timed by
 * LeastMilliseconds.
 */
#include <cstdio>
#include <ctime>

#include "base/digest.h"
#include "base/store.h"
#include "benchmarks/benchmark.h"
#include "support/local_backend.h"
#include "support/test_game.h"

// Processor time the process has used so far, so time spent waiting doesn't count. 1.5 seconds
// come out as 1000 + 500 milliseconds, and a clock that can't be found gives 0.
static double MillisecondsUsedBy(int process) {
  clockid_t clock;
  timespec used{};
  if (clock_getcpuclockid(process, &clock) == 0) clock_gettime(clock, &used);
  return 1e3 * static_cast<double>(used.tv_sec) + 1e-6 * static_cast<double>(used.tv_nsec);
}

BENCHMARK(backend) {
  const EmptyGame game;
  const LocalBackend backend;
  const WebForm form{{"username", "Ada"}, {"password", Sha256("secret")}, {"kills", "1"},
                     {"score", "100"},    {"item", "type_Turret_id_8"},   {"language", "german"}};
  const auto measure = [&](const char* endpoint, int runs, int requests) {
    double least = 1e9;
    for (int run = 0; run < runs; run++) {
      const double before = MillisecondsUsedBy(backend.process);
      for (int i = 0; i < requests; i++) backend.Ask(endpoint, form);
      // The mean of one batch. The least of the batches is kept, as other work on the machine can
      // only make one slower.
      least = std::min(least, (MillisecondsUsedBy(backend.process) - before) / requests);
    }
    std::printf("  %s: %.2f ms in the server\n", endpoint, least);
  };
  // Asked once and before the others, which send the same user name and password.
  measure("register.php", 1, 1);
  for (const char* endpoint : {"get_account_info.php", "match_finished.php", "buy_item.php",
                               "get_lobby_chat.php", "privacy-policy.php", "get-pricesV3.php"})
    measure(endpoint, 3, 50);
}

BENCHMARK(stores) {
  constexpr int Keys = 1000;
  const TemporaryFolder folder;
  const EmptyGame game;
  OpenStores(folder.path);
  std::vector<std::string> keys;
  for (int i = 0; i < Keys; i++) keys.push_back(Text("customization_", i));
  int round = 0;
  const auto write = [&] {
    // The number goes up with each write, so no key is given the value it already has.
    for (const std::string& key : keys) SealedStore().Write(key, ++round);
  };
  const auto read = [&] {
    // Adding to the counter puts every value read to use.
    for (const std::string& key : keys) round += SealedStore().Read(key, 0) % 2;
  };
  // With 1000 keys, a round of 5 ms comes to 5 µs a key.
  std::printf("  a sealed write: %.1f µs\n", LeastMilliseconds(3, write) * 1000 / Keys);
  std::printf("  a read among %d keys: %.2f µs\n", Keys, LeastMilliseconds(5, read) * 1000 / Keys);
  // Comes last, so the stores are opened with all the written keys in them.
  std::printf("  opening them: %.1f ms\n", LeastMilliseconds(3, [&] { OpenStores(folder.path); }));
}
