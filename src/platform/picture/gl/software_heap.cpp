#include "picture/gl/software_heap.h"

#include <malloc.h>
#include <sys/mman.h>

#include <cstdint>
#include <cstdlib>

namespace {
// The renderer takes and frees memory for every draw. Handing it back to the kernel each time makes frames
// three times slower.
void KeepFreedMemory() {
  mallopt(M_TRIM_THRESHOLD, 1 << 30);
  mallopt(M_MMAP_MAX, 0);
  mallopt(M_TOP_PAD, 64 << 20);
}

// To touch its textures page by page is half the time until the first picture. So the heap grows now, in
// large pages; what is never touched costs nothing.
void UseLargePages() {
  constexpr size_t Expected = 320 << 20, LargePage = 2 << 20;
  if (void* block = std::aligned_alloc(LargePage, Expected)) {
    madvise(block, Expected, MADV_HUGEPAGE);
    std::free(block);
  }
}
}  // namespace

void SoftwareHeap::Prepare() {
  KeepFreedMemory();
  UseLargePages();
}

void SoftwareHeap::HandBackAfter(const std::function<void()>& endThreads) {
  mallopt(M_TRIM_THRESHOLD, 1 << 20);
  mallopt(M_TOP_PAD, 1 << 20);
  endThreads();
  malloc_trim(SIZE_MAX / 2);  // the holes in their heaps, but not the end of ours
  KeepFreedMemory();
}
