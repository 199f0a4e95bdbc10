#pragma once
#include "game/board/BoardGameConfig.h"
#include "game/net/AppRunningInBackground.h"
#include "MinigameConfig.h"
#include "SceneLoader.h"

// Runs a session on the host: turns what the players chose in the living room into a queue of levels, loads one after the other, and
// returns everybody to the living room.
class FlowManager : public BRGameObject {
public:
    enum class EPlayMode : int32_t { SINGLE_GAME, GAMEPACK, BOARD_GAME, BLITZ, SURVIVAL, NONE };

    struct PlayModeSetup { // what the players want to play
        EPlayMode Mode = EPlayMode::NONE;
        EDifficultyMode Difficulty = EDifficultyMode::NONE; // for SURVIVAL
        Ref<GamePack> Pack;                                 // for SINGLE_GAME and GAMEPACK; BLITZ creates a new one
        bool QuickMode = false;                             // for developers: no waiting for the players, short loading cover
    };

    struct AwaitingCelebrationSetup { // what the living room shows after a session
        bool SessionFinished = false;
        EDifficultyMode UnlockSurvivalDifficulty = EDifficultyMode::NONE;

        bool CanAddAI() const; // false after a survival session, which is for one player
        void Reset() { *this = {}; }
    };

    static Ref<FlowManager> Instance() { return m_Instance; }

    std::string GameId;            // of the session, for analytics
    bool LaunchDone = false;       // the living room has started since the last `CleanGames`
    bool FirstWrapperStart = true; // true until the first session begins
    AwaitingCelebrationSetup AwaitingCelebration;

    void StartMode(PlayModeSetup setup);
    void RestartGame(bool finishedSession); // ends the session. Players are ranked and celebrated only if it is finished
    void UnlockNextDifficulty();            // called as soon as a survival board is won: the player may leave before the final scene ends
    void CelebrationTest() { RestartGame(true); }

    const PlayModeSetup& LastPlayModeSetup() const { return m_LastPlayModeSetup; } // still valid after the session
    bool IsInSurvivalMode() const { return m_LastPlayModeSetup.Mode == EPlayMode::SURVIVAL; }
    bool IsInBoardGameMode() const { return m_LastPlayModeSetup.Mode == EPlayMode::BOARD_GAME; }
    bool IsInBlitzGameMode() const { return m_LastPlayModeSetup.Mode == EPlayMode::BLITZ; }
    bool IsInQuickMode() const { return m_LastPlayModeSetup.QuickMode; }
    bool IsInLobby() const; // in the living room, while players may still join
    bool RestartInProgress() const { return m_RestartInProgress; }
    int32_t GamesPlayedInSession() const { return m_GamesPlayedInThisSession + 1; } // number of the current game, from 1
    std::optional<std::string> GamesPlayedInSessionString() const;                  // "Game 2 of 10"; only for game packs and blitz

    // Levels
    void LoadInitialLevel();
    void LoadLevel(Shared<MinigameConfig> config);
    void LoadNextLevel(); // ends the session if the queue is empty
    void CompleteLevel(const std::string& levelName, bool restartGame);
    Shared<MinigameConfig> GetConfigForLoadedLevel(const std::string& levelName) const;
    MiniGame GetActiveGame() const; // empty between levels
    bool LoadedGameRequiresReady() const;
    void StopTimeBeforeLoad();

    // The queue. Its first entry is the current level
    void AddMinigame(Shared<MinigameConfig> config) { m_GamesToPlay.push_back(std::move(config)); }
    void ClearGamesToPlay() { m_GamesToPlay.clear(); }
    void CleanGames();
    Shared<MinigameConfig> GetNextLevel(); // first removes tutorials that are not needed
    bool ShouldPlayTutorial() const; // whether to play the tutorial that is first in the queue. Without one: whether tutorials are enabled
    void SkipTutorialLevels();
    void SkipLevelsUntilMinigame();

    void ComputePlayerPositions();

    void OnCreate() override;
    void OnFirstFrame() override;

private:
    using Levels = std::vector<Shared<MinigameConfig>>;

    struct SurvivalDifficultyConfig { // the board for one player
        EDifficultyMode Difficulty = EDifficultyMode::NONE;
        Ref<BoardGameConfig> BoardConfig;
        RECORD(Difficulty, BoardConfig)
    };

    void QueuePack(const GamePack& pack);
    void QueueBlitz();
    void StartBoard();
    void ReportStart() const;

    void ReportEnd(bool finishedSession) const;
    Routine LoadHubCR();
    void OnGamePreLoaded(const SceneLoader::OnGamePreLoaded& event);
    void OnBackground(const AppRunningInBackgroundChanged& event);

    static inline Ref<FlowManager> m_Instance;

    Ref<BoardGameConfig> m_BoardGameConfig, m_FirstPlayBoardGameConfig; // the second one is used until a board game has been finished
    std::vector<SurvivalDifficultyConfig> m_SurvivalBoardConfig;        // the first entry also applies to difficulties that have none

    Levels m_GamesToPlay, m_GamesCompletedInThisSession;
    int32_t m_GamesPlayedInThisSession = 0, m_GamesTotalInThisSession = 0; // tutorials and practice rounds are not counted
    std::string m_ActiveGame;                                              // "" between levels
    std::map<std::string, Shared<MinigameConfig>> m_Configs;               // by level name: loaded levels that are not completed
    PlayModeSetup m_LastPlayModeSetup;
    bool m_RestartInProgress = false;
    bool m_LoadedCust = false; // the living room has been loaded after a session
    bool m_IsInBackground = false;

    CLASS(FlowManager, BRGameObject, m_BoardGameConfig, m_FirstPlayBoardGameConfig, m_SurvivalBoardConfig)
};
