// Without a graphics card, Mesa's driver draws on threads of its own, and throws the lock of a finished picture away while the thread that
// finished it may still hold it. On a busy machine televisions and phones crashed or stood still after some minutes of play. Its call to
// the system ends up here, since a program's own functions come before those of libraries.
#include <ctime>
#include <dlfcn.h>
#include <pthread.h>

extern "C" int pthread_mutex_destroy(pthread_mutex_t* lock) noexcept
{
    static const auto destroy = reinterpret_cast<int (*)(pthread_mutex_t*)>(dlsym(RTLD_NEXT, "pthread_mutex_destroy"));
    timespec end{};
    clock_gettime(CLOCK_REALTIME, &end);
    ++end.tv_sec; // whoever throws away a lock that it holds itself goes on then
    if (pthread_mutex_timedlock(lock, &end) == 0)
        pthread_mutex_unlock(lock);
    return destroy(lock);
}
