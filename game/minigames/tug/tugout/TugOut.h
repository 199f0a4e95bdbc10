#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TeamBallGameState.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/tug/TugNTugPlayer.h"
#include "game/ui/host/UIServerGeneric.h"

class TugOutGameState;
class TugOutScore;

// Two shields, balls, and vases in between. `content/settings/Rules/TugOut.yaml` has what somebody might tune.
class TugOutRules : public TugNTugRules {
public:
    static constexpr const char* LevelName = "TugOut";
    static Ref<TugOutRules> Instance() { return RulesOfLevel<TugOutRules>(); }

    // A side without a ball gets one more
    float InitialBallCheckDelay = 1; // seconds after the start
    float BallCheckDelay = 1;        // … and later
    int MaxBallsToSpawn = 4;         // for each side

    CLASS(TugOutRules, TugNTugRules, InitialBallCheckDelay, BallCheckDelay, MaxBallsToSpawn)
};

class TugOutServerSceneContext : public MinigameSceneContext<TugOutRules, TugOutGameState, ServerTeamPlayerManager, UIServerGameSpecific,
                                                             MinigameCameraBase, TugNTugServerSceneContext> {
    CLASS(TugOutServerSceneContext, TugNTugServerSceneContext)
};
struct ITugOutSceneContextInjector {
    Ref<TugOutServerSceneContext> tugOutSceneContext;
};

// The first balls are in play: both sides are kept supplied.
struct TugNTugBallCheckStart : BRBaseEvent {};

class TugOutGameState : public InLevel<TeamBallGameState, ITugOutSceneContextInjector> {
public:
    void GoalNotify(EPlayerTeam team, const TugOutScore& hit);
    void BallMissed(EPlayerTeam team); // it has got past their shield: the others get it

protected:
    Routine OnEnterGameplayStateCR(FSMState* fromState) override;

private:
    void RingHigher(EPlayerTeam team);
    void ThrowConfetti(EPlayerTeam team, Vector3 where) const;
    Routine EndAfterLastBallCR();

    // Good hits of one team that follow each other quickly
    EPlayerTeam m_ChainOf = EPlayerTeam::None;
    int m_Chain = 0;
    double m_LastHit = 0; // game time

    CLASS(TugOutGameState, TeamBallGameState)
};

class TugOutPlayer : public TugNTugPlayer {
public:
    void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects) override;

    CLASS(TugOutPlayer, TugNTugPlayer)
};
