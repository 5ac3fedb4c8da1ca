#include "support/allocations.h"

#include <cstdlib>
#include <new>

static thread_local std::size_t count = 0;

std::size_t AllocationsSoFar() {
  return count;
}

// The sanitizer has one of its own, whose memory the delete below may not free.
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
  count++;
  return std::malloc(size ? size : 1);
}

void* operator new(std::size_t size) {
  if (void* memory = operator new(size, std::nothrow)) return memory;
  throw std::bad_alloc();
}

// Inlined, it would look to the compiler like the wrong way to free what `new` gave.
[[gnu::noinline]] void operator delete(void* memory) noexcept {
  std::free(memory);
}

[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept {
  std::free(memory);
}
