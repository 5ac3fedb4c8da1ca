// Binary serialisation of plain values and lists of them,
// one after the other: how baked things lie in the pack.
#pragma once
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

template <class T>
concept PlainData = std::is_trivially_copyable_v<T> && !std::is_pointer_v<T>;

class ParcelWriter {
 public:
  std::string bytes;

  void Put(const PlainData auto& value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof value); }
  void Put(const std::string& text) { PutList(std::span(text)); }
  template <PlainData T>
  void Put(const std::vector<T>& list) {
    PutList(std::span(list));
  }

 private:
  template <class T>
  void PutList(std::span<const T> list) {
    Put(std::uint64_t{list.size()});
    bytes.resize((bytes.size() + alignof(T) - 1) / alignof(T) * alignof(T));
    bytes.append(reinterpret_cast<const char*>(list.data()), list.size_bytes());
  }
};

// Reading beyond the end changes nothing and marks the parcel as broken.
class ParcelReader {
 public:
  explicit ParcelReader(std::string_view bytes) : bytes(bytes) {}
  bool IsWhole() const { return isWhole; }
  size_t Place() const { return place; }

  void Take(PlainData auto& value) {
    if (const char* from = Advance(1, sizeof value)) std::memcpy(&value, from, sizeof value);
  }
  void Take(std::string& text) {
    const std::span<const char> letters = View<char>();
    text.assign(letters.begin(), letters.end());
  }
  template <PlainData T>
  void Take(std::vector<T>& list) {
    const std::span<const T> view = View<T>();
    list.assign(view.begin(), view.end());
  }
  // A list where it lies, without a copy: good for as long as the pack is.
  template <PlainData T>
  std::span<const T> View() {
    std::uint64_t count = 0;
    Take(count);
    Advance((alignof(T) - place % alignof(T)) % alignof(T), 1);
    const char* from = Advance(count, sizeof(T));
    return {reinterpret_cast<const T*>(from), from ? count : 0};
  }

 private:
  std::string_view bytes;
  size_t place = 0;
  bool isWhole = true;

  const char* Advance(std::uint64_t count, size_t size) {
    isWhole = isWhole && count <= (bytes.size() - place) / size;
    if (!isWhole) return nullptr;
    place += count * size;
    return bytes.data() + place - count * size;
  }
};
