#pragma once
#include "EnabledGames.h"

// A level in the queue. The same object is used until the level ends. `Mode` is set just before the level starts.
class MinigameConfig {
public:
    std::string LevelName;
    EGameMode Mode = EGameMode::NONE;
    ETheme Theme = ETheme::UNIVERSAL;
    float GameDuration = 0;               // seconds; 0: as the level's rules say
    bool UseTransition = true;            // the loading cover presents the game; false: an empty cover
    bool InstructionWithoutReady = false; // starts without waiting until the players are ready

    MinigameConfig() = default;
    explicit MinigameConfig(std::string levelName) : LevelName(std::move(levelName)) {}
    MinigameConfig(std::string levelName, ETheme theme);

    bool IsPractice() const { return Mode == EGameMode::PRACTICE; }
    bool IsTutorial() const { return Theme == ETheme::TUTORIAL; }
    MiniGame Minigame() const { return EnabledGames::Instance()->GetGameByLevelName(LevelName); }
    uint8_t MinigameIndex() const { return EnabledGames::Instance()->GetMinigameIndex(LevelName); }

    struct MinigameConfigJSONHelper {
        std::string LevelName;
        EGameMode Mode = EGameMode::NONE;
        ETheme Theme = ETheme::UNIVERSAL;
        float GameDuration = 0;
        RECORD(LevelName, Mode, Theme, GameDuration)
    };
    MinigameConfigJSONHelper ToJson() const { return {LevelName, Mode, Theme, GameDuration}; }
    void FromJson(const MinigameConfigJSONHelper& helper);

    RECORD(LevelName, Mode, Theme, GameDuration, UseTransition, InstructionWithoutReady)
};

// A named list of levels that are played one after the other.
class GamePack : public Asset {
public:
    std::string GamePackName;

    void AddMiniGame(Shared<MinigameConfig> config) { m_MiniGames.push_back(std::move(config)); }
    void RemoveMiniGame(const Shared<MinigameConfig>& config) { std::erase(m_MiniGames, config); }
    std::vector<Shared<MinigameConfig>> GetMiniGames() const { return m_MiniGames; }

    struct GamePackJSONHelper {
        std::string GamePackName;
        std::vector<MinigameConfig::MinigameConfigJSONHelper> MiniGamesJSON;
        RECORD(GamePackName, MiniGamesJSON)
    };
    GamePackJSONHelper ToJson() const;
    static Ref<GamePack> FromJson(const GamePackJSONHelper& helper);

private:
    std::vector<Shared<MinigameConfig>> m_MiniGames;

    CLASS(GamePack, Asset, GamePackName, m_MiniGames)
};
