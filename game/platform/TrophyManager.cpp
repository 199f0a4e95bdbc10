#include "TrophyManager.h"
#include "game/foundation/D.h"

TrophyManager& TrophyManager::Instance()
{
    static TrophyManager manager;
    return manager;
}

bool TrophyManager::IsReady() const
{
    if (!m_Initialized)
        D::CoreError("Trophy manager is not yet initialized");
    return m_Initialized;
}

void TrophyManager::UnlockTrophy(ETrophyTypes trophy)
{
    if (!IsReady())
        return;
    const int id = static_cast<int>(trophy);
    D::CoreLogFormat("*** Attempt to unlock Trophy '{0}'! ***", id);
    if (!m_UnlockedTrophies.insert(trophy).second)
        return;
    D::CoreLogFormat("*** Unlock Trophy '{0}'! ***", id);
    QZ5Trophies::Unlock(id);
}

void TrophyManager::SetScreenShot(const std::vector<ETrophyTypes>& trophies)
{
    if (!IsReady())
        return;
    std::vector<int> ids;
    for (const ETrophyTypes trophy : trophies)
        ids.push_back(static_cast<int>(trophy));
    QZ5Trophies::SetScreenShot(ids);
}
