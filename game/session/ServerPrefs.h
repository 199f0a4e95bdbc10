#pragma once
#include "game/foundation/ETheme.h"

// What the host remembers between runs: play counts, volumes, unlocked difficulties and which slides were shown.
class ServerPrefs {
public:
    struct MinigamesPlayCountsDef {
        std::string Name;
        ETheme Theme = ETheme::UNIVERSAL;
        int32_t PlayCount = 0;
        RECORD(Name, Theme, PlayCount)
    };

    int32_t GameStartedCount = 0;
    int32_t SessionsFinishedCount = 0;
    bool IntroSlidesShown = false, AfterSessionSlideShown = false;
    std::vector<MinigamesPlayCountsDef> m_MinigamesPlayCounts;
    float MusicVolume = 1, SfxVolume = 1, VoiceOverVolume = 1; // 0 to 1
    bool UseSubtitles = true;
    bool ShowIP = false; // whether the options show the television's address
    ETutorialMode TutorialMode = ETutorialMode::Once;
    EDifficultyMode LastUnlockedDifficulty = EDifficultyMode::EASY;
    bool BoardGamePlayed = false;

    static ServerPrefs& Instance(); // the first call in a run also increments `GameStartedCount`

    void Load();
    void Save() const;
    void IncrementGameCount();

    int AddPlayCount(const std::string& levelName, ETheme theme); // returns the new play count
    int GetPlayCount(std::string_view levelName, ETheme theme) const;
    int GetPlayCount(std::string_view levelName) const; // number of themes in which the level was played
    int GetPlayCount(ETheme theme) const;               // number of levels played in this theme
    int GetPlayCountInSession(std::string_view levelName) const;
    bool WasTutorialPlayedInRuntimeInstance(ECoreMechanic mechanic) const;

    RECORD(GameStartedCount, SessionsFinishedCount, IntroSlidesShown, AfterSessionSlideShown, m_MinigamesPlayCounts, MusicVolume, SfxVolume,
           VoiceOverVolume, UseSubtitles, ShowIP, TutorialMode, LastUnlockedDifficulty, BoardGamePlayed)

private:
    using PlayCounts = std::vector<MinigamesPlayCountsDef>;
    static int AddPlayCountToList(const std::string& levelName, ETheme theme, PlayCounts& list);

    PlayCounts m_MinigamesPlayCountsInSession; // since the program's start
};
