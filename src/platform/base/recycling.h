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
    if (hasEnded || Shelf().empty()) return {};
    Buffer buffer = std::move(Shelf().back());
    Shelf().pop_back();
    return buffer;
  }
  static void Give(Buffer buffer) {
    constexpr std::size_t MostKept = 128, Roomiest = 1024;
    if (hasEnded || Shelf().size() >= MostKept || buffer.capacity() > Roomiest) return;
    buffer.clear();
    Shelf().push_back(std::move(buffer));
  }

 private:
  // Statics are destroyed after their thread's own things, and a link that is still open says goodbye then.
  struct Kept : std::vector<Buffer> {
    ~Kept() { hasEnded = true; }
  };
  static inline thread_local bool hasEnded = false;
  static Kept& Shelf() {
    static thread_local Kept shelf;
    return shelf;
  }
};
