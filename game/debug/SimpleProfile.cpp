#include "SimpleProfile.h"
#include "game/foundation/D.h"
#include <malloc.h>

using namespace engine;

void SimpleProfile::MarkAction(const std::string& actionName)
{
    if (!actionName.empty())
        m_StartTimes[actionName] = Time::Precise();
}

void SimpleProfile::FinishAction(const std::string& actionName)
{
    const auto started = m_StartTimes.find(actionName);
    if (started == m_StartTimes.end())
        return;
    D::ProfileLogFormat("PROFILER: {0} [{1:F5}]", actionName, Time::Precise() - started->second);
    m_StartTimes.erase(started);
}

void SimpleProfile::PrintMemoryUsage()
{
#ifdef __GLIBC__ // browsers do not provide this
    const struct mallinfo2 memory = mallinfo2();
    const auto megabytes = [](size_t bytes) { return static_cast<int64_t>(bytes / 1'000'000); };
    const size_t large = memory.hblkhd; // blocks that are allocated outside the heap
    D::ProfileLogFormat("Memory used {0} MB, allocated {1} MB, heap {2} MB", megabytes(memory.uordblks + large),
                        megabytes(memory.arena + large), megabytes(memory.arena));
#endif
}
