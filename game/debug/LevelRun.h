#pragma once
#include "engine/render/Display.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/session/FlowManager.h"
#include "game/session/SceneLoader.h"

// One real level with four players, in no time: for films, pictures, figures and tests. A process has one.
class LevelRun {
public:
    enum class Who {
        Computer,
        Phone,    // whose button is pressed by whoever runs the level
        LostPhone // the computer plays on for it
    };
    using Seats = std::array<Who, 4>; // by the order of joining
    static constexpr Seats computers{}, phones{Who::Phone, Who::Phone, Who::Phone, Who::Phone}, alone{Who::LostPhone};

    LevelRun(std::string level, ETheme theme, uint64_t seed = 3, Seats seats = computers);
    // One that this kind of session begins with.
    LevelRun(std::string level, FlowManager::PlayModeSetup session, uint64_t seed = 3, Seats seats = computers);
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
