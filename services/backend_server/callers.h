// Who is on the line. The library hangs up on the silent ones, but not on who sends a byte now and then.
#pragma once
#include <sys/socket.h>

#include <chrono>
#include <map>
#include <mutex>
#include <string>

// The address as limits count it. Whoever has one of version 6 has the rest of its network too.
std::string NetworkOf(const sockaddr& address);

class Callers {
 public:
  Callers(int most, int mostFromOneNetwork) : most(most), mostFromOneNetwork(mostFromOneNetwork) {}

  // The fewer lines are free, the fewer each network may have, so that one is left for the next.
  bool HaveRoomFor(const std::string& network);
  void Enter(int socket, const std::string& network);
  void BeginAnew(int socket);  // the last request is done with
  void Leave(int socket);      // before the socket is closed
  void HangUpOnSlow();

 private:
  struct Line {
    std::string network;
    std::chrono::steady_clock::time_point since;
  };
  const int most, mostFromOneNetwork;
  std::mutex lock;
  std::map<int, Line> lines;
};
