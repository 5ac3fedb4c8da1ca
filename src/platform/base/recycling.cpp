#include "base/recycling.h"

#include <sanitizer/asan_interface.h>

#include <new>

namespace {
constexpr std::size_t Step = 64, Sizes = 16, MostOfOneSize = 128;

struct Shelf {
  void* blocks[MostOfOneSize];
  std::size_t count;
};

// Statics give their blocks back after their thread has ended, so these have no destructor.
thread_local Shelf shelves[Sizes];
thread_local bool hasEnded = false;

struct Sweeper {
  ~Sweeper() {
    hasEnded = true;
    for (Shelf& shelf : shelves)
      while (shelf.count > 0) ::operator delete(shelf.blocks[--shelf.count]);
  }
};
}  // namespace

void* TakeBlock(std::size_t bytes) {
  const std::size_t size = bytes / Step;
  if (size >= Sizes || shelves[size].count == 0) return ::operator new((size + 1) * Step);
  void* block = shelves[size].blocks[--shelves[size].count];
  ASAN_UNPOISON_MEMORY_REGION(block, bytes);
  return block;
}

void GiveBlock(void* block, std::size_t bytes) {
  const std::size_t size = bytes / Step;
  if (hasEnded || size >= Sizes || shelves[size].count == MostOfOneSize) return ::operator delete(block);
  static thread_local const Sweeper sweeper;
  shelves[size].blocks[shelves[size].count++] = block;
  ASAN_POISON_MEMORY_REGION(block, bytes);  // or the sanitizer would miss what dangles into a recycled map
}
