// Servers that games start for themselves. Each game on this machine holds a line to such a server for as
// long as it runs, and the server ends a little after the last line was dropped, however the game ended.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

struct LocalServer {
  std::string program;  // lies beside the game's own, or one folder above
  std::uint16_t port = 0;
  std::vector<std::string> arguments;  // after "--port PORT --listen 127.0.0.1 --while-needed"
};

// The game's side: finds the server or starts it, waits until it serves, and holds it. Cheap once that is
// done, and it brings back a server that has died. Says why in the log where it can't.
bool KeepServing(const LocalServer& server);
void LetGo(const LocalServer& server);

// The server's side. Every server makes one as soon as its port is open, which is how games learn of that.
class LocalGames {
 public:
  LocalGames(const std::string& program, std::uint16_t port);
  ~LocalGames();
  LocalGames(const LocalGames&) = delete;

  // To be asked about once a second. A server that was started with --while-needed ends when it is true.
  bool AreGone(double forSeconds = 5);

 private:
  int door;
  std::vector<int> lines;
  double lastSeen;
};
