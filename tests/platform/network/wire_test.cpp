#include "network/wire.h"

#include <doctest/doctest.h>

#include "network/rooms/room_messages.h"

struct Cargo {
  MEMBERS(Cargo);
  using Flags = std::array<bool, 11>;
  FIELD(Flags, flags){};
  FIELD(std::int16_t, ping) = 0;
  FIELD(Rotation, rotation);
  FIELD(CoarseVector<100>, velocity);
  FIELD(Properties, values);
};

template <class T>
static std::optional<T> Taken(std::string_view bytes) {
  WireReader reader(bytes);
  T value{};
  reader.Take(value);
  return reader.IsDone() ? std::optional(value) : std::nullopt;
}

static std::string Bytes(const auto& value) {
  WireWriter writer;
  writer.Put(value);
  return writer.bytes;
}

TEST_CASE("a record arrives with the exact kinds of its values, and only when it is whole") {
  const Cargo sent{
      {true, false, false, true, false, false, false, true, true, false, true},
      -300,
      Euler({10, 200, 30}),
      Vector3{12.34f, -500, 0},
      {{"list", std::vector<Value>{{}, true, 1, std::int64_t{1}, 1.f, 1.0, "1", Vector3{1, 2, 3}}},
       {"least", INT64_MIN}}};
  const std::string bytes = Bytes(sent);
  const Cargo got = Taken<Cargo>(bytes).value();
  CHECK((got.flags == sent.flags && got.ping == sent.ping && got.values == sent.values));
  CHECK(Distance(got.rotation * Forward, sent.rotation * Forward) < 2e-4f);
  CHECK(Distance(got.velocity, {12.34f, -100, 0}) < 0.002f);
  for (size_t length = 0; length < bytes.size(); length++) CHECK(!Taken<Cargo>(bytes.substr(0, length)));
  CHECK(!Taken<Cargo>(bytes + '\0'));
}

TEST_CASE("numbers that aren't finite or don't fit, made-up counts and endless nesting are refused") {
  Value nested = 1;
  for (int i = 0; i < 10; i++) nested = std::vector<Value>{nested};
  for (const Value& value : {Value(NAN), Value(-HUGE_VAL), Value(Vector3{0, INFINITY, 0}), nested}) {
    CHECK(!Taken<Value>(Bytes(value)));
    CHECK(!RoomMessage::Encode(RoomMessage::Call{.arguments = {value}}));
  }
  CHECK(!Taken<std::int16_t>(Bytes(40000)));
  CHECK(!Taken<Allowed>(Bytes(99)));
  CHECK(!Taken<std::vector<int>>(Bytes(INT64_MAX)));
  CHECK(!Taken<std::string>(Bytes(-1)));
  CHECK(!Taken<std::int64_t>(std::string(11, '\x80') + '\0'));
  CHECK(Taken<Rotation>(std::string(8, '\0')) == Rotation{});
}
