#include "network/wire.h"

#include <algorithm>
#include <bit>
#include <cstring>

static_assert(std::endian::native == std::endian::little, "numbers travel as they lie in memory");

constexpr int DeepestValue = 6;
constexpr float ShareSteps = 32767;
constexpr std::uint8_t MoreFollows = 0x80;

template <class T>
static void AppendPlain(std::string& bytes, T value) {
  bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

void WireWriter::Put(bool flag) {
  if (flagsUsed == 8) {
    flagsPlace = bytes.size();
    flagsUsed = 0;
    bytes += '\0';
  }
  bytes[flagsPlace] |= static_cast<char>(flag << flagsUsed++);
}

// The sign goes to the lowest bit, so that -1 is as short as 1.
void WireWriter::Put(std::int64_t number) {
  std::uint64_t bits = static_cast<std::uint64_t>(number) << 1 ^ static_cast<std::uint64_t>(number >> 63);
  for (; bits >= MoreFollows; bits >>= 7) bytes += static_cast<char>(bits | MoreFollows);
  bytes += static_cast<char>(bits);
}

void WireWriter::Put(float number) {
  isSound &= std::isfinite(number);
  AppendPlain(bytes, number);
}

void WireWriter::Put(double number) {
  isSound &= std::isfinite(number);
  AppendPlain(bytes, number);
}

void WireWriter::Put(const std::string& text) {
  Put(text.size());
  bytes += text;
}

void WireWriter::PutShare(float share) {
  isSound &= std::isfinite(share);
  AppendPlain(bytes,
              static_cast<std::int16_t>(isSound ? Round(std::clamp(share, -1.f, 1.f) * ShareSteps) : 0));
}

void WireWriter::Put(Rotation rotation) {
  for (const float part : {rotation.x, rotation.y, rotation.z, rotation.w}) PutShare(part);
}

void WireWriter::Put(const Value& value) {
  isSound &= ++depth <= DeepestValue;
  Put(value.index());
  std::visit([this](const auto& held) { Put(held); }, static_cast<const ValueKinds&>(value));
  depth--;
}

void WireWriter::Put(const Properties& values) {
  Put(values.size());
  for (const auto& [key, value] : values) PutAll(key, value);
}

template <class T>
T WireReader::NextPlain() {
  T value{};
  if (!Expect(rest.size() >= sizeof value)) return value;
  std::memcpy(&value, rest.data(), sizeof value);
  rest.remove_prefix(sizeof value);
  return value;
}

// No element is smaller than a bit, so a count that was made up can't keep the reader busy.
size_t WireReader::NextCount() {
  const auto count = Next<size_t>();
  return Expect(count <= (rest.size() + 1) * 8) ? count : 0;
}

float WireReader::NextShare() {
  return NextPlain<std::int16_t>() / ShareSteps;
}

void WireReader::Take(bool& flag) {
  if (flagsUsed == 8) {
    flags = NextPlain<std::uint8_t>();
    flagsUsed = 0;
  }
  flag = flags >> flagsUsed++ & 1;
}

void WireReader::Take(std::int64_t& number) {
  std::uint64_t bits = 0;
  for (int shift = 0; Expect(shift < 64); shift += 7) {
    const auto byte = NextPlain<std::uint8_t>();
    bits |= static_cast<std::uint64_t>(byte & ~MoreFollows) << shift;
    if (!(byte & MoreFollows)) break;
  }
  number = static_cast<std::int64_t>(bits >> 1 ^ -(bits & 1));
}

void WireReader::Take(float& number) {
  number = NextPlain<float>();
  if (!Expect(std::isfinite(number))) number = 0;
}

void WireReader::Take(double& number) {
  number = NextPlain<double>();
  if (!Expect(std::isfinite(number))) number = 0;
}

void WireReader::Take(std::string& text) {
  const auto length = Next<size_t>();
  if (!Expect(length <= rest.size())) return;
  text = rest.substr(0, length);
  rest.remove_prefix(length);
}

void WireReader::Take(Rotation& rotation) {
  rotation = Unit(Rotation{NextShare(), NextShare(), NextShare(), NextShare()});
}

void WireReader::Take(Value& value) {
  if (Expect(++depth <= DeepestValue)) TakeOneOf(static_cast<ValueKinds&>(value));
  depth--;
}

void WireReader::Take(Properties& values) {
  for (size_t count = NextCount(); count > 0 && isSound; count--) Take(values[Next<std::string>()]);
}
