/*
 * Checks that destroying a mutex which another thread still holds waits for its release and then
 * succeeds.
 */
#include <dlfcn.h>
#include <doctest/doctest.h>
#include <pthread.h>

#include <chrono>
#include <future>
#include <thread>

TEST_CASE("A library that destroys a lock waits for the thread that is still letting go of it") {
  // Looking the name up at run time gives the definition that comes first in the default search
  // order, as other libraries get it.
  const auto asLibrariesFindIt =
      reinterpret_cast<int (*)(pthread_mutex_t*)>(dlsym(RTLD_DEFAULT, "pthread_mutex_destroy"));
  pthread_mutex_t lock = PTHREAD_MUTEX_INITIALIZER;
  std::promise<void> locked;
  std::thread holder([&] {
    pthread_mutex_lock(&lock);
    locked.set_value();
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    pthread_mutex_unlock(&lock);
  });
  // Without this wait the mutex might be destroyed before the thread has locked it.
  locked.get_future().wait();
  CHECK(asLibrariesFindIt(&lock) == 0);  // the C library's own says that it is busy
  holder.join();
}
