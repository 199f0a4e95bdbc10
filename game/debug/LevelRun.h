#pragma once
#include "engine/render/Display.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/session/FlowManager.h"
#include "game/session/SceneLoader.h"

// Runs one real level with four players on a simulated clock, much faster than real time: for films, images, measurements and tests. Only
// one per process.
class LevelRun {
public:
    enum class Who {
        AI,
        Phone,    // the code that runs the level presses its button
        LostPhone // disconnected, so an AI plays on for it
    };
    using Seats = std::array<Who, 4>; // in joining order
    static constexpr Seats aiPlayers{}, phones{Who::Phone, Who::Phone, Who::Phone, Who::Phone}, alone{Who::LostPhone};

    LevelRun(std::string level, ETheme theme, uint64_t seed = 3, Seats seats = aiPlayers);
    // For a level that is the first of the given session.
    LevelRun(std::string level, FlowManager::PlayModeSetup session, uint64_t seed = 3, Seats seats = aiPlayers);
    ~LevelRun() { Time::SetSource(nullptr); }

    static std::string Guid(int player) { return "player " + std::to_string(player); }

    bool IsRunning() const;                           // false once the level has ended and the living room is loaded
    double Played() const { return m_Now - m_Start; } // seconds since the level was shown
    void RunUntil(double played);

    static FlowManager::PlayModeSetup Only(const std::string& level, ETheme theme); // a session of one game

private:
    static void Advance(double seconds);

    static inline double m_Now = 0;
    std::string m_Level;
    double m_Start = 0;
};
