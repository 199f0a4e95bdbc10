#pragma once
#include "game/board/BoardGameConfig.h"
#include "game/net/AppRunningInBackground.h"
#include "MinigameConfig.h"
#include "SceneLoader.h"

// Leads the host through a session: turns what was chosen on the couch into a queue of levels, loads one after the other, and brings
// everybody back to the couch.
class FlowManager : public BRGameObject {
public:
    enum class EPlayMode : int32_t { SINGLE_GAME, GAMEPACK, BOARD_GAME, BLITZ, SURVIVAL, NONE };

    struct PlayModeSetup { // a wish to play
        EPlayMode Mode = EPlayMode::NONE;
        EDifficultyMode Difficulty = EDifficultyMode::NONE; // of SURVIVAL
        Ref<GamePack> Pack;                                 // of SINGLE_GAME and GAMEPACK; BLITZ gets a new one
        bool QuickMode = false;                             // for developers: nobody has to be ready, and the cover is short
    };

    struct AwaitingCelebrationSetup { // what the couch shows after a session
        bool SessionFinished = false;
        EDifficultyMode UnlockSurvivalDifficulty = EDifficultyMode::NONE;

        bool CanAddAI() const; // survival is for one
        void Reset() { *this = {}; }
    };

    static Ref<FlowManager> Instance() { return m_Instance; }

    std::string GameId;            // of the session, for analytics
    bool LaunchDone = false;       // the couch has been there since the queue was last cleaned
    bool FirstWrapperStart = true; // until the first session begins
    AwaitingCelebrationSetup AwaitingCelebration;

    void StartMode(PlayModeSetup setup);
    void RestartGame(bool finishedSession); // ends the session. Only a finished one gives places and is celebrated
    void UnlockNextDifficulty();            // as soon as a board is won alone: somebody may leave before its end is over
    void CelebrationTest() { RestartGame(true); }

    const PlayModeSetup& LastPlayModeSetup() const { return m_LastPlayModeSetup; } // also after the session
    bool IsInSurvivalMode() const { return m_LastPlayModeSetup.Mode == EPlayMode::SURVIVAL; }
    bool IsInBoardGameMode() const { return m_LastPlayModeSetup.Mode == EPlayMode::BOARD_GAME; }
    bool IsInBlitzGameMode() const { return m_LastPlayModeSetup.Mode == EPlayMode::BLITZ; }
    bool IsInQuickMode() const { return m_LastPlayModeSetup.QuickMode; }
    bool IsInLobby() const; // on the couch, and players may still join
    bool RestartInProgress() const { return m_RestartInProgress; }
    int32_t GamesPlayedInSession() const { return m_GamesPlayedInThisSession + 1; } // the number of the one that is played
    std::optional<std::string> GamesPlayedInSessionString() const;                  // "Game 2 of 10", where there is such a thing

    // Levels
    void LoadInitialLevel();
    void LoadLevel(Shared<MinigameConfig> config);
    void LoadNextLevel(); // or the end of the session when there is none
    void CompleteLevel(const std::string& levelName, bool restartGame);
    Shared<MinigameConfig> GetConfigForLoadedLevel(const std::string& levelName) const;
    MiniGame GetActiveGame() const; // an empty one between levels
    bool LoadedGameRequiresReady() const;
    void StopTimeBeforeLoad();

    // The queue: its head is the level that is played
    void AddMinigame(Shared<MinigameConfig> config) { m_GamesToPlay.push_back(std::move(config)); }
    void ClearGamesToPlay() { m_GamesToPlay.clear(); }
    void CleanGames();
    Shared<MinigameConfig> GetNextLevel(); // drops tutorials that nobody needs
    bool ShouldPlayTutorial() const;       // the one at the head. Without any: whether there may be tutorials at all
    void SkipTutorialLevels();
    void SkipLevelsUntilMinigame();

    void ComputePlayerPositions();

    void OnCreate() override;
    void OnFirstFrame() override;

private:
    using Levels = std::vector<Shared<MinigameConfig>>;

    struct SurvivalDifficultyConfig { // the board for one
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

    Ref<BoardGameConfig> m_BoardGameConfig, m_FirstPlayBoardGameConfig; // the second until a board has been played to its end
    std::vector<SurvivalDifficultyConfig> m_SurvivalBoardConfig;        // the first is for whatever has none of its own

    Levels m_GamesToPlay, m_GamesCompletedInThisSession;
    int32_t m_GamesPlayedInThisSession = 0, m_GamesTotalInThisSession = 0; // without tutorials; practice comes on top
    std::string m_ActiveGame;                                              // "" between levels
    std::map<std::string, Shared<MinigameConfig>> m_Configs;               // of levels that are loaded and not completed
    PlayModeSetup m_LastPlayModeSetup;
    bool m_RestartInProgress = false;
    bool m_LoadedCust = false; // the way back has reached the couch
    bool m_IsInBackground = false;

    CLASS(FlowManager, BRGameObject, m_BoardGameConfig, m_FirstPlayBoardGameConfig, m_SurvivalBoardConfig)
};
