#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TeamBallGameState.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/tug/TugNTugPlayer.h"
#include "game/ui/host/UIServerGeneric.h"

class TugInGameState;

// Each team holds a basket, and a machine between them shoots bananas. The values to tune are in `content/settings/Rules/TugIn.yaml`.
class TugInRules : public TugNTugRules {
public:
    static constexpr const char* LevelName = "TugIn";
    static Ref<TugInRules> Instance() { return RulesOfLevel<TugInRules>(); }

    CLASS(TugInRules, TugNTugRules)
};

class TugInServerSceneContext : public MinigameSceneContext<TugInRules, TugInGameState, ServerTeamPlayerManager, UIServerGameSpecific,
                                                            MinigameCameraBase, TugNTugServerSceneContext> {
    CLASS(TugInServerSceneContext, TugNTugServerSceneContext)
};
struct ITugInSceneContextInjector {
    Ref<TugInServerSceneContext> tugInSceneContext;
};

class TugInGameState : public InLevel<TeamBallGameState, ITugInSceneContextInjector> {
public:
    void GoalNotify(EPlayerTeam teamToScore, Ref<SceneObject> scored); // a banana or a beehive is in that team's basket

private:
    Routine GoalNotifyCo(EPlayerTeam teamToScore, Ref<SceneObject> scored);

    CLASS(TugInGameState, TeamBallGameState)
};

class TugInPlayer : public TugNTugPlayer {
public:
    void OnCreate() override;
    void ChangeToDefaultState() override;
    void OnFreezeDisabled() override;
    void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects) override;

private:
    void OnBothPull(const TugNTugCoopDisputedStart& event);
    void AskForPulls() const;

    int m_InBurst = 0;       // bananas caught in quick succession before the last one
    double m_LastCaught = 0; // game time

    CLASS(TugInPlayer, TugNTugPlayer)
};
