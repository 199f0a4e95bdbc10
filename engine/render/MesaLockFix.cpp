// Without a GPU, Mesa's driver draws on its own threads. It destroys the lock of a finished frame while the thread that finished the frame
// may still hold it. On busy machines, televisions and phones crashed or froze after some minutes of play. This function replaces the one
// that the driver calls, because a program's own functions take precedence over those of libraries.
#include <ctime>
#include <dlfcn.h>
#include <pthread.h>

extern "C" int pthread_mutex_destroy(pthread_mutex_t* lock) noexcept
{
    static const auto destroy = reinterpret_cast<int (*)(pthread_mutex_t*)>(dlsym(RTLD_NEXT, "pthread_mutex_destroy"));
    timespec end{};
    clock_gettime(CLOCK_REALTIME, &end);
    ++end.tv_sec; // wait at most a second, in case the calling thread holds the lock itself
    if (pthread_mutex_timedlock(lock, &end) == 0)
        pthread_mutex_unlock(lock);
    return destroy(lock);
}
