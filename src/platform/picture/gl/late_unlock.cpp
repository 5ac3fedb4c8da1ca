// Mesa's software renderer takes a piece of work for done, and frees its lock, while the last of its threads
// is still letting go of that lock. The thread then writes into whatever lies there next, and the game ends
// in some later malloc. So destroying a lock waits until it is free: libraries, too, get this function in
// place of the C library's.
#include <dlfcn.h>
#include <pthread.h>

#include <ctime>

extern "C" int pthread_mutex_destroy(pthread_mutex_t* mutex) noexcept {
  static const auto destroy =
      reinterpret_cast<decltype(&pthread_mutex_destroy)>(dlsym(RTLD_NEXT, "pthread_mutex_destroy"));
  timespec latest;  // for whoever destroys a lock that nobody will let go of
  clock_gettime(CLOCK_REALTIME, &latest);
  latest.tv_sec++;
  if (pthread_mutex_timedlock(mutex, &latest) == 0) pthread_mutex_unlock(mutex);
  return destroy(mutex);
}
