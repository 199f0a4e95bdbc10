#include "TugInFreezeRayManager.h"

REGISTER(TugInFreezeRayManager)

void TugInFreezeRayManager::OnCreate()
{
    for (const FreezeRaySettings& ray : m_FreezeRays)
        m_Next.push_back(ray.InitialDelay + (ray.FireAtStart ? 0 : ray.TimeBetweenActivations));
}

void TugInFreezeRayManager::OnFrame()
{
    m_Time += Time::delta;
    for (size_t i = 0; i < m_FreezeRays.size(); ++i)
        if (m_Time >= m_Next[i]) {
            m_FreezeRays[i].FreezeRayAnimator->SetTrigger("Charge");
            m_Next[i] = m_Time + m_FreezeRays[i].TimeBetweenActivations;
        }
}
