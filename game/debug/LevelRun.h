#pragma once
#include "engine/render/Display.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/session/FlowManager.h"
#include "game/session/SceneLoader.h"

// One real level with four players, in no time: for films, pictures, figures and tests. A process has one.
class LevelRun {
public:
    enum class Who {
        Computers,
        Phones, // whose buttons are pressed by whoever runs the level
        Guests, // three such phones and a computer player, whose place depends on the seed
        Alone   // one phone, which is lost: the computer plays on for it, as for all others
    };

    LevelRun(std::string level, ETheme theme, uint64_t seed = 3, Who who = Who::Computers);
    // One that this kind of session begins with.
    LevelRun(std::string level, FlowManager::PlayModeSetup session, uint64_t seed = 3, Who who = Who::Computers);
    ~LevelRun() { Time::Drive(nullptr); }

    static std::string Guid(int player) { return "player " + std::to_string(player); }

    bool IsRunning() const;                           // and has not led on to the living room yet
    double Played() const { return m_Now - m_Start; } // seconds since it was shown
    void RunUntil(double played);

    static FlowManager::PlayModeSetup Only(const std::string& level, ETheme theme); // a session of one game

private:
    static void Advance(double seconds);

    static inline double m_Now = 0;
    std::string m_Level;
    double m_Start = 0;
};
