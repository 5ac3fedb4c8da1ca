#include "picture/gl/software_heap.h"

#include <malloc.h>
#include <sys/mman.h>

#include <cstdint>
#include <cstdlib>
#include <span>
#include <utility>
#include <vector>

#include "picture/gl/textures.h"

namespace {
// The renderer takes and frees memory for every draw. Handing it
// back to the kernel each time makes frames three times slower.
void KeepFreedMemory() {
  mallopt(M_TRIM_THRESHOLD, 1 << 30);
  mallopt(M_MMAP_MAX, 0);
  mallopt(M_TOP_PAD, 64 << 20);
}

bool isPrepared = false;
int framesUntilDue = 0;
std::vector<std::span<char>> advised;  // to be on large pages
}  // namespace

void SoftwareHeap::Prepare() {
  KeepFreedMemory();
  isPrepared = true;
}

// The next block of that size will lie where this one did. Large pages for the whole heap would cost 60 MB
// more, since most of what the driver takes for a program is never touched.
void SoftwareHeap::ExpectBlock(size_t bytes) {
  constexpr std::uintptr_t LargePage = 2 << 20;
  if (!isPrepared || bytes < LargePage) return;
  void* const block = std::malloc(bytes);
  const auto start = reinterpret_cast<std::uintptr_t>(block);
  const std::uintptr_t from = (start + LargePage - 1) / LargePage * LargePage;
  const std::span pages(reinterpret_cast<char*>(from), (start + bytes - from) / LargePage * LargePage);
  if (block && madvise(pages.data(), pages.size(), MADV_HUGEPAGE) == 0) advised.push_back(pages);
  std::free(block);
}

size_t SoftwareHeap::BytesInUse() {
  return mallinfo2().uordblks;
}

// Each batch of work holds on to its pictures until its place is taken by another, and the later places are
// taken only while the earlier ones are busy.
void SoftwareHeap::FreeDeletedPictures() {
  constexpr int Batches = 24, Side = 1024;
  if (!isPrepared) return;
  const GlTexture target = MakeBlankTexture(Side, Side);
  const GlFrame frame = MakeFrame(target);
  DrawInto(frame, Side, Side);
  for (int batch = 0; batch < Batches; batch++) {
    glClear(GL_COLOR_BUFFER_BIT);
    glFlush();
  }
  glFinish();
}

void SoftwareHeap::HandBackHoles() {
  framesUntilDue = 0;
  if (!isPrepared) return;
  // Large pages that are there stay so. But where the advice
  // outlives its block, the kernel fills the holes again.
  for (const std::span<char> pages : std::exchange(advised, {}))
    madvise(pages.data(), pages.size(), MADV_NOHUGEPAGE);
  malloc_trim(0);
}

void SoftwareHeap::HandBackAfter(const std::function<void()>& endThreads) {
  mallopt(M_TRIM_THRESHOLD, 1 << 20);
  mallopt(M_TOP_PAD, 1 << 20);
  endThreads();
  KeepFreedMemory();
  constexpr int Moment = 40;
  framesUntilDue = Moment;
}

void SoftwareHeap::HandBackWhenDue() {
  if (framesUntilDue > 0 && --framesUntilDue == 0) HandBackHoles();
}
