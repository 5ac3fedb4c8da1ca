#include "base/log.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <mutex>
#include <set>

#include "base/clock.h"

// Peers have their words in it, and a terminal obeys control characters.
static std::string Harmless(std::string line) {
  std::ranges::replace_if(
      line, [](unsigned char letter) { return letter < ' ' && letter != '\n'; }, '?');
  return line;
}

// Seconds since the start where there are frames. A server has none, and its operator asks for the day.
static std::string Moment() {
  if (Clock::FrameNumber() > 0) return Fixed(Clock::Now(), 2);
  const std::time_t now = std::time(nullptr);
  std::tm date;
  char text[32];
  return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", localtime_r(&now, &date))};
}

void Log::Write(LogLevel level, const std::string& line) {
  constexpr const char* Marks[] = {"", "warning: ", "error: "};
  std::fprintf(stderr, "%8s  %s%s\n", Moment().c_str(), Marks[static_cast<int>(level)],
               Harmless(line).c_str());
  if (level == LogLevel::Error) errors++;
  written.Raise(level, line);
}

// Also from the threads of a server. What comes back after an hour is news to whoever looks for its cause.
void Log::WriteOnce(std::string line) {
  constexpr size_t MostKept = 1000;  // a hostile peer can make up lines without end
  using Watch = std::chrono::steady_clock;
  static std::mutex lock;
  static std::set<std::string> said;
  static Watch::time_point begun = Watch::now();
  std::unique_lock guard(lock);
  if (Watch::now() - begun >= std::chrono::hours(1)) {
    said.clear();
    begun = Watch::now();
  }
  const bool isNew = said.size() < MostKept && said.insert(line).second;
  guard.unlock();
  if (isNew) Write(LogLevel::Warning, line);
}
