#include "backend_server/endpoint.h"

#include <ctime>

static std::vector<Endpoint>& All() {
  static std::vector<Endpoint> all;
  return all;
}

bool Endpoint::Enter(std::vector<Endpoint> endpoints) {
  std::ranges::move(endpoints, std::back_inserter(All()));
  return true;
}

const Endpoint* Endpoint::Named(std::string_view name) {
  const auto found = std::ranges::find(All(), name, &Endpoint::name);
  return found == All().end() ? nullptr : &*found;
}

std::string UtcText(std::int64_t time, const char* format) {
  const std::time_t seconds = time;
  std::tm parts{};
  gmtime_r(&seconds, &parts);
  char text[64];
  return {text, std::strftime(text, sizeof text, format, &parts)};
}
