// The time that all clients of a test share. It waits for a client that comes late to its next frame, so that
// a busy machine makes a test slower and changes nothing else. Clients in a hurry skip the time for which all
// of them would only wait.
#pragma once
#include "network/rooms/watch.h"

class SharedWatch {
 public:
  enum class Pace { Usual, Hurried };

  SharedWatch();  // before the clients are forked
  ~SharedWatch();
  SharedWatch(const SharedWatch&) = delete;

  // Returns when that client's next frame is due. The one after it follows so many seconds later.
  void AwaitFrame(int client, double seconds, Pace pace);
  void Delay(int client, double seconds);  // its next frame, as on a machine that hangs
  void Forget(int client);                 // nobody waits for it any more

 private:
  struct Shared;
  static inline Shared* shared = nullptr;
  static double Now();
  static void SkipIdleTime();
};
