// Lets clients skip the time for which all of them would only wait, so that a minute in a room takes seconds:
//
//   HurriedClients watch(2);
//   TestClients().Run(2, [&](TestClient& me) { EnterMatch(me); watch.Hurry(me); me.Run(60); });
#pragma once
#include "support/test_clients.h"

class HurriedClients {
 public:
  explicit HurriedClients(int count);
  ~HurriedClients();
  HurriedClients(const HurriedClients&) = delete;

  void Hurry(TestClient& me);  // time is skipped once all have called it
  // Runs no frame meanwhile, as a machine that hangs.
  void Hang(const TestClient& me, double seconds) { AwaitTurn(me.number, seconds); }

 private:
  struct Shared;
  Shared* shared;
  const int count;
  void AwaitTurn(int number, double seconds);
};
