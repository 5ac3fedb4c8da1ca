// For tests of rooms: a component that writes down the calls and states that reach it, and the room's events.
#pragma once
#include <doctest/doctest.h>

#include <algorithm>

#include "base/text.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "network/rooms/state_stream.h"
#include "objects/scene.h"
#include "support/test_clients.h"

struct CrateState {
  MEMBERS(CrateState);
  FIELD(float, load) = 0;
};

class Crate : public NetworkComponent, public Streamed<CrateState> {
  MEMBERS(Crate);
  float load = 0;
  int statesRead = 0;
  static Crate* Of(int owner);  // the placed one
  static Crate& InScene() { return *Scenes::Active().Roots().front()->Find<Crate>(); }

  void Say(std::string word);
  REMOTE(Say)
  void Answer(std::vector<int> numbers) { CallMember<&Crate::Say>(Caller().sender, Text(numbers.size())); }
  REMOTE(Answer)
  // To make its owner say and write much.
  void Ring() {
    for (int i = 0; i < 20; i++) CallMember<&Crate::Say>(Caller().sender, std::string("ding"));
    RoomClient::SetMemberProperty(RoomClient::OwnId(), "rung", ++rings);
  }
  REMOTE(Ring)
  int rings = 0;
  void Secret() { Say("secret"); }
  OPERATION(Secret)

 private:
  std::optional<CrateState> WriteState() override { return CrateState{load}; }
  void ReadState(const CrateState& state, double) override;
};

// Puts the template "Crate" and the scene "Yard", which has one, and loads that.
class RoomDiary : public Trackable {
 public:
  explicit RoomDiary(EmptyGame& game);
  static inline std::string written;
  static std::string Read() { return std::exchange(written, ""); }
  // Plays until as many words are written as are expected, and compares them.
  void Expect(const std::string& expected);

 private:
  EmptyGame& game;
};
