#include "network/web/web.h"

#include <unistd.h>

#include "network/web/web_transfers.h"
#include "objects/game.h"

static const bool webIsEntered = StartOption::Enter(
    {"--trust", "FILE", "accepts web servers that the certificates in this file vouch for"});

namespace {
struct Asker {
  WeakHandle owner;
  Web::Then then;
};
}  // namespace

static std::map<std::int64_t, Asker> askers;
static std::vector<WebTransfers::Finished> answeredHere;
static std::unique_ptr<WebTransfers> transfers;  // from the first request on

std::string WebRequest::Field(std::string_view name) const {
  if (form)
    for (const auto& [key, value] : *form)
      if (key == name) return value;
  return "";
}

bool Web::IsAllowed(const std::string& address) {
  return RouteTo(address) != WebRoute::Refused;
}

bool Web::IsBusy() {
  return !askers.empty();
}

void Web::Send(const Trackable& owner, WebRequest request, Then then) {
  static std::int64_t lastNumber = 0;
  const std::int64_t number = ++lastNumber;
  askers[number] = {owner.OwnHandle(), std::move(then)};
  std::optional<WebAnswer> answer = standIn ? standIn(request) : std::nullopt;
  if (!answer && !IsAllowed(request.address))
    answer = WebAnswer{.error = "The address is neither https nor on this machine"};
  if (answer) return answeredHere.push_back({number, std::move(*answer)});
  if (!transfers) transfers = std::make_unique<WebTransfers>(Game::Options().Last("--trust").value_or(""));
  transfers->Begin(number, std::move(request));
}

void Web::Dispatch() {
  if (askers.empty()) return;
  std::vector<WebTransfers::Finished> finished = std::exchange(answeredHere, {});
  if (transfers) std::ranges::move(transfers->TakeFinished(), std::back_inserter(finished));
  for (const auto& [number, answer] : finished) {
    const Asker asker = std::move(askers.extract(number).mapped());
    if (asker.then && !asker.owner.IsOver()) asker.then(answer);
  }
}

void Web::Close() {
  constexpr int GraceMilliseconds = 1000;
  for (int waited = 0; IsBusy() && waited < GraceMilliseconds; waited++) {
    Dispatch();
    if (transfers) usleep(1000);
  }
  transfers.reset();
  askers.clear();
  answeredHere.clear();
}
