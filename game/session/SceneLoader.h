#pragma once
#include "engine/data/Scenes.h"
#include "game/ui/host/ELoadingScreenType.h"
#include "MinigameConfig.h"
#include "PlayerData.h"

class BaseModularCameraController;
class PlayerAvatarView;

struct OnPlayersInLevelReadyEvent : BRBaseEvent { // just before the level starts
    std::vector<Ref<PlayerData>> Players;
    std::vector<int32_t> PlayerIndices; // 0, 1, 2 …

    explicit OnPlayersInLevelReadyEvent(std::vector<Ref<PlayerData>> players);
};

// What a level may take over from another level if it is loaded on top of that level.
struct AdditiveHandOffInfo {
    std::map<std::string, Ref<PlayerAvatarView>> AvatarViews; // by the player's identifier
    Ref<BaseModularCameraController> CameraController;
};

// Loads one level at a time behind the loading cover. On the host, the loaded scene waits until the players are ready. `StartGameEvent`
// announces its start.
class SceneLoader : public BRGameObject {
public:
    struct GameScene {
        std::string Name; // of the level, not of the scene
        bool IsLoading = false, Started = false;
    };

    struct OnGameStartedLoading : BRBaseEvent {
        std::string Name; // of the level
        Shared<GameScene> ActiveScene;
        std::string LoadID;

        OnGameStartedLoading(Shared<GameScene> scene, std::string loadID) : Name(scene->Name), ActiveScene(scene), LoadID(loadID) {}
    };
    struct OnGamePreLoaded : OnGameStartedLoading { // on the host, the scene now waits for `StartGame`
        using OnGameStartedLoading::OnGameStartedLoading;
    };
    struct OnGameWillUnload : BRBaseEvent {
        std::string Name; // "" when there was no level
    };
    struct StartGameEvent : BRBaseEvent {
        uint8_t LevelId = EnabledGames::UnknownGame;
    };

    static Ref<SceneLoader> Instance() { return m_Instance; }

    int32_t NeedsBoardGameIntroType = 0; // what the next loading cover introduces: 1 the board game, 2 survival, 0 neither

    bool IsLoading() const { return m_CurrentLevel && m_CurrentLevel->IsLoading; }
    bool IsReady() const { return m_CurrentLevel && !m_CurrentLevel->IsLoading; }
    bool CurrentGameIsRunning() const { return IsReady() && m_CurrentLevel->Started; }
    Shared<GameScene> CurrentGame() const { return m_CurrentLevel; }

    // Ends when the level is loaded, or when another load has replaced this one.
    Routine LoadGame(Shared<MinigameConfig> config);
    // Starts the waiting level. Refused if `loadID` is not the latest load; an empty `loadID` is always accepted.
    void StartGame(const std::string& name, const std::string& loadID);

    static MiniGame GameFromName(std::string_view sceneName); // accepts the name of a level or of one of its scenes
    bool GetSceneHasRanAtLeastOnce(const std::string& levelName) const;
    void SetSceneHasRanAtLeastOnce(const std::string& levelName, bool hasRan) { m_HasRanAtLeastOnce[levelName] = hasRan; }

    void OnCreate() override { m_Instance = this; }

private:
    bool IsLatest(const std::string& loadID) const { return loadID == m_CurrentLoadID; }
    ELoadingScreenType TakeCoverType(const MinigameConfig& config);
    Routine LoadSceneCR(Shared<MinigameConfig> config, std::string loadID);
    void PreloadAudio(const std::string& prefix);
    Routine UnloadCR();
    Routine StartGameCR(std::string name);
    void SceneIsMissing(const std::string& levelName);

    static inline Ref<SceneLoader> m_Instance;

    Shared<GameScene> m_CurrentLevel;
    std::map<std::string, bool> m_HasRanAtLeastOnce;
    std::shared_ptr<PreparedScene> m_SceneLoadOperation; // loading, or loaded and waiting for `StartGame`
    std::string m_SceneLoadName;
    std::vector<std::string> m_PreloadedAudio; // name prefixes of the sounds that are loaded for the current level
    RoutineHandle m_LoadCouroutine, m_StartCouroutine;
    std::string m_CurrentLoadID;

    CLASS(SceneLoader, BRGameObject)
};
