#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TutorialGameState.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/tug/TugNTugCoopObject.h"
#include "game/ui/host/UIServerGeneric.h"

class TutTugNTugGameState;
class TutTugNTugPlayerManager;

// The tutorial for the button with which two players pull one object: bananas roll to both shields, to one end and then to the other. At
// the end, a wave carries everybody away.
class TutTugNTugRules : public TugNTugRules {
public:
    static constexpr const char* LevelName = "TutTugNTug";
    static Ref<TutTugNTugRules> Instance() { return RulesOfLevel<TutTugNTugRules>(); }

    int BananaCount = 6;                      // for each shield
    float BananaInterval = 4, BananaTime = 4; // seconds between two bananas, and seconds that each one rolls
    float BananaEnd = 2.9f;                   // metres from the middle of the rail to where bananas arrive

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

// Rolls from the middle of the court to one end of a shield's rail, where the shield has to be in time. Then the shield glides back to the
// middle. Otherwise it would stay at that end, where its ape would pull in vain.
class TutTugNTugBanana : public InLevel<BRGameObject, ITutTugNTugSceneContextInjector> {
public:
    void RollTo(Ref<TugNTugCoopObject> shield, float end); // end: metres from the middle, along x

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

// With two people and two AI players, the people form one team, so that they learn to pull together.
class TutTugNTugPlayerManager : public InLevel<ServerTeamPlayerManager, ITutTugNTugSceneContextInjector> {
protected:
    void OnPlayersCreated() override;
    void SpawnPlayerToPosition(const std::string& guid) override;

private:
    void FetchPlaces();

    struct FetchedPlace { // a copy, because the spawn point may be gone by the time it is used
        Vector3 position;
        Quaternion rotation;
    };
    std::map<EPlayerTeam, std::vector<FetchedPlace>> m_PreFetchedSpawnPoints;

    CLASS(TutTugNTugPlayerManager, ServerTeamPlayerManager)
};
