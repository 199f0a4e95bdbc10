#include "ServerPrefs.h"
#include "EnabledGames.h"
#include "StoredRecord.h"

static constexpr const char* storedName = "ServerPrefs";

ServerPrefs& ServerPrefs::Instance()
{
    static ServerPrefs instance = [] {
        ServerPrefs loaded;
        loaded.Load();
        loaded.IncrementGameCount();
        return loaded;
    }();
    return instance;
}

void ServerPrefs::Load()
{
    LoadRecord(storedName, *this);
    for (float* volume : {&MusicVolume, &SfxVolume, &VoiceOverVolume})
        *volume = std::isfinite(*volume) ? std::clamp(*volume, 0.f, 1.f) : 1;
    LastUnlockedDifficulty = std::max(LastUnlockedDifficulty, EDifficultyMode::EASY);
}

void ServerPrefs::Save() const { SaveRecord(storedName, *this); }

void ServerPrefs::IncrementGameCount()
{
    ++GameStartedCount;
    Save();
}

int ServerPrefs::AddPlayCount(const std::string& levelName, ETheme theme)
{
    const int count = AddPlayCountToList(levelName, theme, m_MinigamesPlayCounts);
    AddPlayCountToList(levelName, theme, m_MinigamesPlayCountsInSession);
    Save();
    return count;
}

int ServerPrefs::AddPlayCountToList(const std::string& levelName, ETheme theme, PlayCounts& list)
{
    auto found = std::find_if(list.begin(), list.end(), [&](auto& entry) { return entry.Name == levelName && entry.Theme == theme; });
    if (found == list.end())
        found = list.insert(list.end(), {levelName, theme, 0});
    return ++found->PlayCount;
}

int ServerPrefs::GetPlayCount(std::string_view levelName, ETheme theme) const
{
    for (const auto& entry : m_MinigamesPlayCounts)
        if (entry.Name == levelName && entry.Theme == theme)
            return entry.PlayCount;
    return 0;
}

int ServerPrefs::GetPlayCount(std::string_view levelName) const
{
    return std::count_if(m_MinigamesPlayCounts.begin(), m_MinigamesPlayCounts.end(), [&](auto& entry) { return entry.Name == levelName; });
}

int ServerPrefs::GetPlayCount(ETheme theme) const
{
    return std::count_if(m_MinigamesPlayCounts.begin(), m_MinigamesPlayCounts.end(), [&](auto& entry) { return entry.Theme == theme; });
}

int ServerPrefs::GetPlayCountInSession(std::string_view levelName) const
{
    int count = 0;
    for (const auto& entry : m_MinigamesPlayCountsInSession)
        if (entry.Name == levelName)
            count += entry.PlayCount;
    return count;
}

bool ServerPrefs::WasTutorialPlayedInRuntimeInstance(ECoreMechanic mechanic) const
{
    return std::any_of(m_MinigamesPlayCountsInSession.begin(), m_MinigamesPlayCountsInSession.end(), [&](auto& entry) {
        return entry.Theme == ETheme::TUTORIAL && EnabledGames::Instance()->GetGameByLevelName(entry.Name).coreMechanic == mechanic;
    });
}
