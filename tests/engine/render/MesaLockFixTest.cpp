#include <dlfcn.h>
#include <gtest/gtest.h>
#include <pthread.h>
#include <thread>

// Like the graphics driver on a busy machine, destroys a lock that another thread still holds. `dlsym` finds the same function as the
// driver.
TEST(MesaLockFix, MutexIsDestroyedOnlyAfterItIsUnlocked)
{
    const auto destroy = reinterpret_cast<int (*)(pthread_mutex_t*)>(dlsym(RTLD_DEFAULT, "pthread_mutex_destroy"));
    pthread_mutex_t lock = PTHREAD_MUTEX_INITIALIZER;
    std::atomic<bool> isHeld = false, isFree = false;
    std::thread holder([&] {
        pthread_mutex_lock(&lock);
        isHeld = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        isFree = true;
        pthread_mutex_unlock(&lock);
    });
    while (!isHeld)
        std::this_thread::yield();
    EXPECT_EQ(destroy(&lock), 0);
    EXPECT_TRUE(isFree);
    holder.join();
}
