// The software renderer keeps everything on the process's heap, which is set up here to suit it.
#pragma once
#include <functional>

struct SoftwareHeap {
  static void Prepare();
  // Has it put on large pages: to touch pictures page by page is half the time until the first is drawn.
  static void ExpectBlock(size_t bytes);
  static size_t BytesInUse();
  static void FreeDeletedPictures();  // bind a target anew afterwards
  static void HandBackHoles();        // it takes some milliseconds, and as many to use them again
  // Each thread has a heap of its own, which is of no use to anybody once it has ended. Its holes follow a
  // moment later, since threads end in frames that are long enough.
  static void HandBackAfter(const std::function<void()>& endThreads);
  static void HandBackWhenDue();  // once a frame
};
