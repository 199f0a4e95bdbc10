#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TutorialGameState.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/tug/TugNTugCoopObject.h"
#include "game/ui/host/UIServerGeneric.h"

class TutTugNTugGameState;
class TutTugNTugPlayerManager;

// Where people meet the button with which two pull at one thing: bananas roll to both shields, to one end and then to the other. In the end
// a wave takes everybody along.
class TutTugNTugRules : public TugNTugRules {
public:
    static constexpr const char* LevelName = "TutTugNTug";
    static Ref<TutTugNTugRules> Instance() { return RulesOfLevel<TutTugNTugRules>(); }

    int BananaCount = 6;                      // for each shield
    float BananaInterval = 4, BananaTime = 4; // seconds between two, and on its way
    float BananaEnd = 2.9f;                   // metres beside the shields' middle

    CLASS(TutTugNTugRules, TugNTugRules, BananaCount, BananaInterval, BananaTime, BananaEnd)
};

class TutTugNTugServerSceneContext : public MinigameSceneContext<TutTugNTugRules, TutTugNTugGameState, TutTugNTugPlayerManager,
                                                                 UIServerGameSpecific, MinigameCameraBase, TugNTugServerSceneContext> {
public:
    Ref<::TutTugNTugRules> TutTugNTugRules() { return SpecificRules(); }

    CLASS(TutTugNTugServerSceneContext, TugNTugServerSceneContext)
};
struct ITutTugNTugSceneContextInjector {
    Ref<TutTugNTugServerSceneContext> tutTugNTugSceneContext;
};

class TutTugNTugGameState : public InLevel<TutorialGameStateBase, ITutTugNTugSceneContextInjector> {
protected:
    Routine OnEnterIntroToGameCR(FSMState* fromState) override;
    void StartTutorial() override;

private:
    Routine RollBananasCR();

    Ref<SceneObject> m_Banana;

    CLASS(TutTugNTugGameState, TutorialGameStateBase, m_Banana)
};

// Rolls from the middle to one end of a shield, which has to be there in time. Then the shield glides back: it would stay at that end, and
// its ape would pull there in vain.
class TutTugNTugBanana : public InLevel<BRGameObject, ITutTugNTugSceneContextInjector> {
public:
    void RollTo(Ref<TugNTugCoopObject> shield, float end); // metres beside its middle, along x

    void OnFrame() override;
    void OnPhysicsStep() override;

private:
    void PlaceOnWay(float way); // 0: in the middle, 1: at the shield
    void Arrive();

    Ref<TugNTugCoopObject> m_Shield;
    Vector3 m_Goal{0};
    float m_Age = 0; // game seconds

    CLASS(TutTugNTugBanana, BRGameObject)
};

// Two people stand together against two computer players, and learn to pull with each other.
class TutTugNTugPlayerManager : public InLevel<ServerTeamPlayerManager, ITutTugNTugSceneContextInjector> {
protected:
    void OnPlayersCreated() override;
    void SpawnPlayerToPosition(const std::string& guid) override;

private:
    void FetchPlaces();

    struct FetchedPlace { // its point may be gone by then
        Vector3 position;
        Quaternion rotation;
    };
    std::map<EPlayerTeam, std::vector<FetchedPlace>> m_PreFetchedSpawnPoints;

    CLASS(TutTugNTugPlayerManager, ServerTeamPlayerManager)
};
