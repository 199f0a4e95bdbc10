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

// What a level that comes on top of another one may take over from it.
struct AdditiveHandOffInfo {
    std::map<std::string, Ref<PlayerAvatarView>> AvatarViews; // by the player's identifier
    Ref<BaseModularCameraController> CameraController;
};

// Loads one level at a time behind the loading cover. The host holds the new scene back until the players are ready, and whoever plays in
// it learns of its start by StartGameEvent.
class SceneLoader : public BRGameObject {
public:
    struct GameScene {
        std::string Name; // the level's, not the scene's
        bool IsLoading = false, Started = false;
    };

    struct OnGameStartedLoading : BRBaseEvent {
        std::string Name; // the level's
        Shared<GameScene> ActiveScene;
        std::string LoadID;

        OnGameStartedLoading(Shared<GameScene> scene, std::string loadID) : Name(scene->Name), ActiveScene(scene), LoadID(loadID) {}
    };
    struct OnGamePreLoaded : OnGameStartedLoading { // on the host it is held from now on
        using OnGameStartedLoading::OnGameStartedLoading;
    };
    struct OnGameWillUnload : BRBaseEvent {
        std::string Name; // "" when there was no level
    };
    struct StartGameEvent : BRBaseEvent {
        uint8_t LevelId = EnabledGames::UnknownGame;
    };

    static Ref<SceneLoader> Instance() { return m_Instance; }

    int32_t NeedsBoardGameIntroType = 0; // of the next load: 1 introduces the board game, 2 survival

    bool IsLoading() const { return m_CurrentLevel && m_CurrentLevel->IsLoading; }
    bool IsReady() const { return m_CurrentLevel && !m_CurrentLevel->IsLoading; }
    bool CurrentGameIsRunning() const { return IsReady() && m_CurrentLevel->Started; }
    Shared<GameScene> CurrentGame() const { return m_CurrentLevel; }

    // Ends when the level is loaded, or when another load has taken its place.
    Routine LoadGame(Shared<MinigameConfig> config);
    // Lets the held level begin. Refused when that load is not the latest one; an empty identifier fits any.
    void StartGame(const std::string& name, const std::string& loadID);

    static MiniGame GameFromName(std::string_view sceneName); // of a level or one of its scenes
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
    std::shared_ptr<PreparedScene> m_SceneLoadOperation; // loading, or loaded and held
    std::string m_SceneLoadName;
    std::vector<std::string> m_PreloadedAudio; // prefixes, for the present level
    RoutineHandle m_LoadCouroutine, m_StartCouroutine;
    std::string m_CurrentLoadID;

    CLASS(SceneLoader, BRGameObject)
};
