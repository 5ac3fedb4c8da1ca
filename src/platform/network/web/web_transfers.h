// The thread that talks to web servers, so that no look-up or handshake ever holds up a frame.
#pragma once
#include <cstdint>
#include <memory>

#include "network/web/web.h"

class WebTransfers {
 public:
  struct Finished {
    std::int64_t number;
    WebAnswer answer;
  };
  // Servers must be vouched for by the certificates in this file, or by the system's where it is empty.
  explicit WebTransfers(std::string trustedFile);
  ~WebTransfers();  // breaks off what is under way

  void Begin(std::int64_t number, WebRequest request);
  std::vector<Finished> TakeFinished();

 private:
  class Worker;
  std::unique_ptr<Worker> worker;
};

enum class WebRoute { Refused, ThisMachine, Secured };
WebRoute RouteTo(const std::string& address);
