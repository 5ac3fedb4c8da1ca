#include "base/log.h"

#include <algorithm>
#include <cstdio>
#include <set>

#include "base/clock.h"

// Peers have their words in it, and a terminal obeys control characters.
static std::string Harmless(std::string line) {
  std::ranges::replace_if(
      line, [](unsigned char letter) { return letter < ' ' && letter != '\n'; }, '?');
  return line;
}

void Log::Write(LogLevel level, const std::string& line) {
  constexpr const char* Marks[] = {"", "warning: ", "error: "};
  std::fprintf(stderr, "%8.2f  %s%s\n", Clock::Now(), Marks[static_cast<int>(level)], Harmless(line).c_str());
  if (level == LogLevel::Error) errors++;
  written.Raise(level, line);
}

void Log::WriteOnce(std::string line) {
  constexpr size_t MostKept = 1000;  // a hostile peer can make up lines without end
  static std::set<std::string> said;
  if (said.size() < MostKept && said.insert(line).second) Write(LogLevel::Warning, line);
}
