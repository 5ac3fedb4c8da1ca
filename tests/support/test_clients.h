// Several whole games, each in a process of its own, against a room server on a free port of this machine:
//
//   TestClients clients;
//   clients.Run(2, [](TestClient& me) {
//     me.EnterRoom();                                  // client 0 is member 1 and the master, and so on
//     if (me.number == 0) RoomClient::SetRoomProperty("Map", "Mars");
//     me.Await([] { return RoomClient::RoomProperties().Has("Map"); });
//     CHECK(RoomClient::RoomProperties().Read("Map", "") == "Mars");
//   });
//
// A failed CHECK, an Await in vain or a crash in any client
// fails the test. No game may be open in the test itself.
#pragma once
#include <source_location>

#include "network/server/room_server.h"
#include "support/shared_watch.h"
#include "support/test_game.h"

// Its frames keep pace with the watch, as the room's time does. RoomsAddress() names the test's server.
class TestClient : public TestGame {
 public:
  static constexpr const char* RoomName = "Test";
  static constexpr const char* Version = "test";
  using Place = std::source_location;

  TestClient(int number, int count, int line, const std::string& address, SharedWatch& watch);
  const int number, count;  // from 0

  void Await(const std::function<bool()>& condition, float mostSeconds = 20, Place place = Place::current());
  // Plays on until all others have come to their next Meet too, or have died or ended their script.
  void Meet(Place place = Place::current());
  // From when all have called it, a minute in the room takes seconds.
  void Hurry();
  void Hang(float seconds);            // runs no frame meanwhile
  void Report(std::string_view text);  // to the test
  [[noreturn]] void Die();             // by SIGKILL; the test doesn't mind

  void Connect(Place place = Place::current());
  void CreateRoom(const RoomOptions& options = {},
                  Place place = Place::current());  // both connect if need be
  void JoinRoom(Place place = Place::current());
  // For all clients at once: they enter in the order of their numbers, and go on when each knows all.
  void EnterRoom(const RoomOptions& options = {}, Place place = Place::current());

 private:
  friend class TestClients;
  const int line;
  SharedWatch& watch;
  SharedWatch::Pace pace = SharedWatch::Pace::Usual;
  void Finish();
};

class TestClients {
 public:
  explicit TestClients(Roughness roughness = {}, float longestSilence = RoomServerOptions().longestSilence);
  std::string Address() const;

  // A client that is done stays in its room until all are. Gives what each has reported, or throws.
  std::vector<std::string> Run(int count, const std::function<void(TestClient&)>& script);

 private:
  SharedWatch watch;
  RoomServer server;
  [[noreturn]] void Play(int number, int count, int line, const std::function<void(TestClient&)>& script);
};
