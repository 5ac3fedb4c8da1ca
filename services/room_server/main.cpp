// The room server: lobbies and rooms for any number of games.
#include <csignal>
#include <cstdio>

#include "base/log.h"
#include "network/local_servers.h"
#include "network/rooms/watch.h"
#include "network/server/room_server.h"

constexpr const char* Help = R"(room_server [options]
  --help             lists these options
  --port N           the UDP port; 5055 unless it is named, and any free one for 0
  --listen ADDRESS   only there; on all of this machine's unless it is named
  --while-needed     ends some seconds after the last game of this machine that uses it
To try the game on a bad network:
  --delay MS         holds every packet back that long, each way
  --jitter MS        and on average that much longer
  --loss PERCENT     loses that many packets, each way
)";

struct Arguments {
  RoomServerOptions server;
  bool wantsHelp = false, endsWhenUnused = false;
};

// Refuses what is no number or lies outside 0 to most, and scales the rest: 200 ms becomes 0.2 s,
// and 25 percent 0.25. The share is written even on refusal, but Read then drops all the
// arguments.
static bool TakeShare(const std::string& text, float most, float whole, float& share) {
  const float number = NumberIn<float>(text).value_or(-1);
  share = number / whole;
  return number >= 0 && number <= most;
}

static bool TakeOption(const std::string& name, const std::string& value, RoomServerOptions& options) {
  constexpr float LongestDelay = 5000;
  if (name == "--delay") return TakeShare(value, LongestDelay, 1000, options.roughness.delay);
  if (name == "--jitter") return TakeShare(value, LongestDelay, 1000, options.roughness.jitter);
  if (name == "--loss") return TakeShare(value, 100, 100, options.roughness.loss);
  if (name == "--listen") return !(options.listen = value).empty();
  const int port = NumberIn<int>(value).value_or(-1);
  // A port that is too large changes in the cast and so fails the comparison below: 70000 becomes
  // 4464. Unknown options come this far too and fail by their name.
  options.port = static_cast<std::uint16_t>(port);
  return name == "--port" && options.port == port;
}

static std::optional<Arguments> Read(const std::vector<std::string>& words) {
  Arguments arguments;
  // An option that takes a value moves i on to it, so that the loop's own step goes to the next
  // name. After the last word the value is empty.
  for (size_t i = 0; i < words.size(); i++) {
    const std::string& name = words[i];
    if (name == "--help") {
      arguments.wantsHelp = true;
    } else if (name == "--while-needed") {
      arguments.endsWhenUnused = true;
    } else if (const std::string value = ++i < words.size() ? words[i] : "";
               !TakeOption(name, value, arguments.server)) {
      std::fprintf(stderr, "can't understand %s %s\n%s", name.c_str(), value.c_str(), Help);
      return std::nullopt;
    }
  }
  return arguments;
}

// Of the type that a signal handler may write. The loop looks at it between calls of Serve.
static volatile std::sig_atomic_t isToldToEnd = false;

static void Serve(RoomServer& server, bool endsWhenUnused) {
  for (const int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { isToldToEnd = true; });
  LocalGames games("room_server", server.Port());
  for (double nextLook = 0; !isToldToEnd;) {
    server.Serve(0.05f);
    if (WatchTime() < nextLook) continue;
    nextLook = WatchTime() + 1;
    // AreGone stands first and so is asked at each look, also when the server is to go on without
    // games.
    if (games.AreGone() && endsWhenUnused) return;
  }
}

// Ends with 2 for options it can't read, 1 where the server can't listen, and 0 after the help or
// an ordinary end.
int main(int count, char** words) {
  const std::optional<Arguments> arguments = Read({words + 1, words + count});
  if (!arguments) return 2;
  if (arguments->wantsHelp) {
    std::fputs(Help, stdout);
    return 0;
  }
  if (arguments->endsWhenUnused) watchInstead = AwakeTime;  // all its games are on this machine
  RoomServer server(arguments->server);
  if (!server.IsOpen()) {
    Log::Error("can't listen on ", arguments->server.listen, " port ", arguments->server.port,
               ": is it taken, or another machine's address?");
    return 1;
  }
  // The port comes from the server, since 0 in the options stands for any free one.
  Log::Info("serving rooms on ", arguments->server.listen, " port ", server.Port());
  Serve(server, arguments->endsWhenUnused);
}
