// Values as they travel between machines: few bytes, no names, and both ends walk the same order. A record
// travels as its listed fields. Whole numbers take the bytes that their size needs, and flags one bit.
#pragma once
#include <array>
#include <utility>

#include "base/members.h"
#include "network/rooms/properties.h"

// Travels in 16 bits for each part, which is held between -Most and Most.
template <int Most>
struct CoarseVector : Vector3 {
  CoarseVector(Vector3 exact = {}) : Vector3(exact) {}
};

class WireWriter {
 public:
  std::string bytes;
  // False once it was given what no reader takes: a number that isn't finite, or lists nested too deep.
  bool IsSound() const { return isSound; }

  void Put(bool flag);
  void Put(std::int64_t number);
  void Put(std::integral auto number) { Put(static_cast<std::int64_t>(number)); }
  void Put(Enumerated auto value) { Put(static_cast<std::int64_t>(value)); }
  void Put(float number);
  void Put(double number);
  void Put(const std::string& text);
  void Put(Vector2 vector) { PutAll(vector.x, vector.y); }
  void Put(Vector3 vector) { PutAll(vector.x, vector.y, vector.z); }
  void Put(Rotation rotation);  // to some thousandths of a degree
  void Put(const Pose& pose) { PutAll(pose.position, pose.rotation); }
  void Put(const Value& value);
  void Put(const Properties& values);
  template <int Most>
  void Put(CoarseVector<Most> vector) {
    for (const float part : {vector.x, vector.y, vector.z}) PutShare(part / Most);
  }
  template <class T, size_t Count>
  void Put(const std::array<T, Count>& row) {
    for (const T& element : row) Put(element);
  }
  template <class T>
  void Put(const std::vector<T>& list) {
    Put(list.size());
    for (const T& element : list) Put(element);
  }
  template <HasMembers T>
  void Put(const T& record) {
    MemberAccess::Walk<T>([&](auto member) { this->Put(record.*member.pointer); });
  }

 private:
  bool isSound = true;
  size_t flagsPlace = 0;
  int flagsUsed = 8, depth = 0;

  void Put(Nothing) {}
  void PutAll(const auto&... parts) { (Put(parts), ...); }
  void PutShare(float share);
};

// Takes any bytes. What it hands out is finite and in range for its type, also where they were broken.
class WireReader {
 public:
  explicit WireReader(std::string_view bytes) : rest(bytes) {}
  // Nothing was broken or missing, and nothing is left over.
  bool IsDone() const { return isSound && rest.empty(); }

  void Take(bool& flag);
  void Take(std::int64_t& number);
  template <std::integral T>
  void Take(T& number) {
    const auto wide = Next<std::int64_t>();
    number = Expect(std::in_range<T>(wide)) ? static_cast<T>(wide) : 0;
  }
  template <Enumerated T>
  void Take(T& value) {
    const std::optional<T> known = EnumeratorOf<T>(Next<std::int64_t>());
    if (Expect(known.has_value())) value = *known;
  }
  void Take(float& number);
  void Take(double& number);
  void Take(std::string& text);
  void Take(Vector2& vector) { vector = {Next<float>(), Next<float>()}; }
  void Take(Vector3& vector) { vector = {Next<float>(), Next<float>(), Next<float>()}; }
  void Take(Rotation& rotation);
  void Take(Pose& pose) { pose = {Next<Vector3>(), Next<Rotation>()}; }
  void Take(Value& value);
  void Take(Properties& values);
  template <int Most>
  void Take(CoarseVector<Most>& vector) {
    vector = Vector3{NextShare(), NextShare(), NextShare()} * Most;
  }
  template <class T, size_t Count>
  void Take(std::array<T, Count>& row) {
    for (T& element : row) Take(element);
  }
  template <class T>
  void Take(std::vector<T>& list) {
    list.clear();
    for (size_t count = NextCount(); count > 0 && isSound; count--) list.push_back(Next<T>());
  }
  template <HasMembers T>
  void Take(T& record) {
    MemberAccess::Walk<T>([&](auto member) { this->Take(record.*member.pointer); });
  }
  // The alternative that the next number names.
  template <class... Kinds>
  void TakeOneOf(std::variant<Kinds...>& one) {
    const auto wanted = Next<size_t>();
    size_t kind = 0;
    Expect(((kind++ == wanted && (Take(one.template emplace<Kinds>()), true)) || ...));
  }

 private:
  std::string_view rest;
  bool isSound = true;
  std::uint8_t flags = 0;
  int flagsUsed = 8, depth = 0;

  void Take(Nothing&) {}
  bool Expect(bool holds) { return isSound = isSound && holds; }
  template <class T>
  T Next() {
    T value{};
    Take(value);
    return value;
  }
  template <class T>
  T NextPlain();
  size_t NextCount();
  float NextShare();
};
