/*
 * Keeps the benchmarks by name and runs those asked for, or all of them if no name is given. Each
 * enters itself through a static in its own file, before main starts. Main checks every name
 * first, so a misspelt one ends the program before any time is spent. A benchmark that calls Fail
 * doesn't stop the rest, but the program then ends with 1.
 */
#include "benchmarks/benchmark.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <map>
#include <vector>

// Made on first use, since the statics that enter benchmarks run in no fixed order across files
// and may come before any global here.
static std::map<std::string, void (*)()>& Benchmarks() {
  static std::map<std::string, void (*)()> all;
  return all;
}

bool EnterBenchmark(std::string name, void (*run)()) {
  // A second benchmark of the same name isn't entered, and the result is false.
  return Benchmarks().emplace(std::move(name), run).second;
}

double LeastMilliseconds(int runs, const std::function<void()>& work) {
  double least = 1e9;
  for (int run = 0; run < runs; run++) {
    const std::clock_t before = std::clock();
    work();
    // std::clock counts processor time, so the work may sleep or wait without seeming dearer.
    least = std::min(least, 1000.0 * static_cast<double>(std::clock() - before) / CLOCKS_PER_SEC);
  }
  return least;
}

static bool hasFailed = false;

void Fail(const std::string& why) {
  hasFailed = true;
  std::printf(" FAILED: %s", why.c_str());
}

int main(int count, char** arguments) {
  const std::vector<std::string> wanted(arguments + 1, arguments + count);
  for (const std::string& name : wanted) {
    if (Benchmarks().contains(name)) continue;
    std::fprintf(stderr, "there is no %s, but:\n", name.c_str());
    for (const auto& [known, run] : Benchmarks()) std::fprintf(stderr, "  %s\n", known.c_str());
    return 2;
  }
  for (const auto& [name, run] : Benchmarks()) {
    if (!wanted.empty() && !std::ranges::count(wanted, name)) continue;
    std::printf("%s\n", name.c_str());
    run();
    // Shows each result as soon as it is there, even when the output goes to a file.
    std::fflush(stdout);
  }
  return hasFailed;
}
