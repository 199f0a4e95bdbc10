#pragma once
#include "Standard.h"

namespace engine {
// Guards data that another thread shares with the main thread. Headers use this lock instead of std::mutex, because it costs nothing in
// browsers, which have no threads.
class Lock {
public:
    void Take()
    {
        while (m_Taken.test_and_set(std::memory_order_acquire))
            m_Taken.wait(true, std::memory_order_relaxed);
    }
    void Release()
    {
        m_Taken.clear(std::memory_order_release);
        m_Taken.notify_one();
    }

private:
    std::atomic_flag m_Taken;
};

// Holds a lock until the end of the block.
class LockGuard {
public:
    explicit LockGuard(Lock& lock) : m_Lock(lock) { m_Lock.Take(); }
    ~LockGuard() { m_Lock.Release(); }
    LockGuard(const LockGuard&) = delete;

private:
    Lock& m_Lock;
};
}
