// Memory for what is made and dropped many times a second: it is kept for the next one, by each thread for
// itself, and only so much of it that a burst leaves no heap behind.
#pragma once
#include <cstddef>
#include <utility>
#include <vector>

void* TakeBlock(std::size_t bytes);
void GiveBlock(void* block, std::size_t bytes);

// For the nodes of maps and queues.
template <class T>
struct Recycling {
  using value_type = T;
  Recycling() = default;
  template <class Other>
  Recycling(const Recycling<Other>&) {}
  T* allocate(std::size_t count) { return static_cast<T*>(TakeBlock(count * sizeof(T))); }
  void deallocate(T* block, std::size_t count) { GiveBlock(block, count * sizeof(T)); }
  bool operator==(const Recycling&) const = default;
};

// Empty strings or vectors that have kept their room. One that is never given back is simply freed.
template <class Buffer>
class Spares {
 public:
  static Buffer Take() {
    if (Kept().empty()) return {};
    Buffer buffer = std::move(Kept().back());
    Kept().pop_back();
    return buffer;
  }
  static void Give(Buffer buffer) {
    constexpr std::size_t MostKept = 128, Roomiest = 1024;
    buffer.clear();
    if (Kept().size() < MostKept && buffer.capacity() <= Roomiest) Kept().push_back(std::move(buffer));
  }

 private:
  static std::vector<Buffer>& Kept() {
    static thread_local std::vector<Buffer> kept;
    return kept;
  }
};
