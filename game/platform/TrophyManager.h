#pragma once
#include "ConsoleServices.h"
#include <set>

// The trophies, with the numbers that the console's service knows them by.
enum class ETrophyTypes : int32_t {
    NONE = -1,
    PLATINUM, // awarded by the console itself to players who have all other trophies
    ALLGAMES,
    ALIEN_CUST, // for costumes
    JUNGLE_CUST,
    SPECIFIC_CUST,
    SURVIVAL,
    THEME_ALL_PIRATE, // for playing every game of a world: THEME_ALL_ and the theme's name
    THEME_ALL_HAUNTED,
    THEME_ALL_WIZARD,
    THEME_ALL_JUNGLE,
    THEME_ALL_ALIEN,
    SAMEGAME,
    FOURSTAR_BASKET, // for four stars in a game: FOURSTAR_ and the level's name
    FOURSTAR_LONG,
    FOURSTAR_SKEET,
    FOURSTAR_VOLLEY,
    FOURSTAR_RHINOJUMP,
    FOURSTAR_FLAGPULL,
    FOURSTAR_RUNJUMP,
    FOURSTAR_SCROLLER,
    FOURSTAR_TREADMILL,
    FOURSTAR_JUMPER,
    FOURSTAR_SWHUNTER,
    FOURSTAR_SSOCCER,
    FOURSTAR_FLOATER,
    FOURSTAR_PAINTER,
    FOURSTAR_MURICAN,
    FOURSTAR_PONG,
    FOURSTAR_TUGOUT,
    FOURSTAR_TUGIN,
    TEAM_NOGOALS,
    CUSTOMGAME_TEN_GAMES,
    BOARDGAME_FOUR_PLAYERS,
    BLITZ_WIN,
    FULL_CUST
};

// Reports trophies to the console, each at most once per run. Without a trophy service it only logs an error.
class TrophyManager {
public:
    static TrophyManager& Instance();

    void Initialize() { m_Initialized = bool(QZ5Trophies::Unlock); }
    bool IsInitialized() const { return m_Initialized; }
    void UnlockTrophy(ETrophyTypes trophy);
    void SetScreenShot(const std::vector<ETrophyTypes>& trophies); // shown with these trophies

private:
    bool IsReady() const;

    bool m_Initialized = false;
    std::set<ETrophyTypes> m_UnlockedTrophies;
};
