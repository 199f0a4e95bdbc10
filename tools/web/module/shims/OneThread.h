#pragma once
// Included before every ICU source file: the C++ library for browsers has no threads, so no lock ever has to wait.
#ifdef __cplusplus
#include <atomic>
#include <memory>
#include <mutex>
#include <string>
namespace std {
struct mutex {
    void lock() {}
    void unlock() {}
    bool try_lock() { return true; }
};
template<class Mutex>
struct unique_lock {
    explicit unique_lock(Mutex&) {}
    void lock() {}
    void unlock() {}
};
struct condition_variable {
    template<class Guard>
    void wait(Guard&)
    {
    }
    template<class Guard, class IsTrue>
    void wait(Guard&, IsTrue)
    {
    }
    void notify_one() {}
    void notify_all() {}
};
}
#include <cmemory.h>
#include <umutex.h>
#endif
