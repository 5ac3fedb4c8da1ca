/*
 * Declares two small records with the member macros and uses them to check what is built on those
 * declarations: walking, JSON, copying and calls by name. Cannon inherits from Ammo and mixes
 * declared fields, callable methods and plain state, so each test can tell what is covered and
 * what is left out. Most checks compare JSON text or values, since that reaches the private field
 * as well.
 */
#include "base/members.h"

#include <doctest/doctest.h>

#include "base/call.h"
#include "base/json.h"

// The numbers have gaps on purpose: 5 and -1 are valid, while 3 and 4 name nothing and must be
// refused.
ENUMERATION(Side, Left, Right = 5, Nowhere = -1);

struct Ammo {
  MEMBERS(Ammo);
  FIELD(std::int64_t, rounds) = 3;
};

class Cannon : public Ammo {
  // Naming Ammo here is what brings its fields into the walk, ahead of Cannon's own.
  MEMBERS(Cannon, Ammo);
  FIELD(float, spread) = 0.1f;
  FIELD(std::vector<Vector3>, muzzles);
  FIELD(Side, side) = Side::Left;
  void Load(int shells, float charge) { loaded = static_cast<float>(shells) * charge; }
  OPERATION(Load)
  void RpcFire(std::string target, Side from) {
    shotAt = target + (from == Side::Right ? " from the right" : "");
  }
  // Marks the method as one that peers may call, where OPERATION opens Load to content.
  REMOTE(RpcFire)

  float loaded = 0;
  std::string shotAt;
  int Serial() const { return serial; }

 private:
  FIELD(int, serial) = 7;
};

TEST_CASE("Members of inherited records come first, private ones included") {
  std::string names;
  MemberAccess::Walk<Cannon>([&](auto member) { names += std::string(member.name) + " "; });
  CHECK(names == "rounds spread muzzles side Load RpcFire serial ");
}

TEST_CASE("JSON brings every value back as it was") {
  Cannon cannon, read;
  // It is 2 to the 53rd plus 1, so a detour through a double would give 9007199254740992.
  cannon.rounds = 9007199254740993;  // has no double
  cannon.muzzles = {{1, 2.5f, 0.1f}};
  cannon.side = Side::Right;
  const std::string text = WriteJson(cannon).Dump();
  CHECK(text ==
        R"({"rounds":9007199254740993,"spread":0.1,"muzzles":[[1,2.5,0.1]],"side":"Right","serial":7})");
  REQUIRE(FromText(text, read));
  CHECK(WriteJson(read).Dump() == text);
}

TEST_CASE("Copying fields leaves plain state alone") {
  Cannon tuned, living;
  tuned.rounds = 9;
  tuned.spread = 4;
  tuned.loaded = 1;
  living.loaded = 2;
  CopyFields(tuned, living);
  CHECK(WriteJson(living) == WriteJson(tuned));
  CHECK(living.loaded == 2);
}

TEST_CASE("What JSON lacks or gets wrong keeps its value and is noted with its place") {
  struct Case {
    std::string text, place;
  };
  // Each text holds one fault. Places are paths with items counted from 0: /muzzles/1 is the
  // second vector, which lacks a number. 3000000000 is too large for an int, and the last number
  // is one above the largest 64-bit integer.
  const Case cases[] = {
      {R"({"spread": "wide"})", "/spread"},
      {R"({"side": "Up"})", "/side"},
      {R"({"side": 3})", "/side"},
      {R"({"serial": 3000000000})", "/serial"},
      {R"({"serial": 1.5})", "/serial"},
      {R"({"muzzles": [[0, 0, 0], [1, 2]]})", "/muzzles/1"},
      {R"({"sprad": 2})", "/sprad"},
      {R"({"spread": 1e300})", "/spread"},
      {R"({"serial": 7, "serial": 8})", "/serial"},
      {R"([1])", ""},
      {R"({"rounds": 9223372036854775808})", "/rounds"},
  };
  for (const Case& c : cases) {
    CAPTURE(c.text);
    Cannon cannon;
    JsonNotes notes;
    ReadJson(*Json::Parse(c.text), cannon, notes);
    REQUIRE(notes.All().size() == 1);
    CHECK(notes.All()[0].place == c.place);
    CHECK(cannon.spread == 0.1f);
    CHECK(cannon.side == Side::Left);
    CHECK(cannon.Serial() == 7);
    CHECK(cannon.rounds == 3);
  }
  Cannon cannon;
  CHECK(!FromText("{\"spread\": 2", cannon));
  // Nesting this deep must be refused without exhausting the stack.
  CHECK(!FromText(std::string(100000, '[') + std::string(100000, ']'), cannon));
  CHECK(FromText(R"({"side": -1})", cannon));
  CHECK(cannon.side == Side::Nowhere);
}

TEST_CASE("Calls by name need the right caller, number and kinds") {
  struct Case {
    std::string name;
    std::vector<Value> arguments;
    CallableFrom caller;
    CallResult result;
  };
  // A whole number may stand for a float, as in {2, 3}, but 2.5 may not stand for an int. A caller
  // without the right gets the same answer as for a name that doesn't exist.
  const Case cases[] = {
      {"Load", {2, 1.5f}, CallableFrom::Content, CallResult::Done},
      {"Load", {2, 3}, CallableFrom::Content, CallResult::Done},
      {"Load", {2}, CallableFrom::Content, CallResult::WrongArguments},
      {"Load", {2.5f, 1.f}, CallableFrom::Content, CallResult::WrongArguments},
      {"Load", {2, 1.5f}, CallableFrom::Peers, CallResult::UnknownOperation},
      {"RpcFire", {"tower", 5}, CallableFrom::Peers, CallResult::Done},
      {"RpcFire", {"tower", 4}, CallableFrom::Peers, CallResult::WrongArguments},
      {"serial", {}, CallableFrom::Content, CallResult::UnknownOperation},
  };
  for (const Case& c : cases) {
    CAPTURE(c.name);
    Cannon cannon;
    CHECK(CallByName(&cannon, c.name, c.arguments, c.caller) == c.result);
    // A refused call must not have run at all: Load with 2 and 1.5 would leave 3 in loaded.
    CHECK((cannon.loaded > 0 || !cannon.shotAt.empty()) == (c.result == CallResult::Done));
  }
}
