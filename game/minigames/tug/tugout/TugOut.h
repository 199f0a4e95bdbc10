#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TeamBallGameState.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/tug/TugNTugPlayer.h"
#include "game/ui/host/UIServerGeneric.h"

class TugOutGameState;
class TugOutScore;

// Two shields, balls, and vases in between. The values to tune are in `content/settings/Rules/TugOut.yaml`.
class TugOutRules : public TugNTugRules {
public:
    static constexpr const char* LevelName = "TugOut";
    static Ref<TugOutRules> Instance() { return RulesOfLevel<TugOutRules>(); }

    // A side that has had no ball for a while gets a new one
    float InitialBallCheckDelay = 1; // seconds without a ball, at the start of the game
    float BallCheckDelay = 1;        // seconds without a ball, later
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

// Raised when the first balls are in play. From then on, both sides are kept supplied with balls.
struct TugNTugBallCheckStart : BRBaseEvent {};

class TugOutGameState : public InLevel<TeamBallGameState, ITugOutSceneContextInjector> {
public:
    void GoalNotify(EPlayerTeam team, const TugOutScore& hit);
    void BallMissed(EPlayerTeam team); // a ball got past this team's shield; it is served again, towards the other team

protected:
    Routine OnEnterGameplayStateCR(FSMState* fromState) override;

private:
    void RingHigher(EPlayerTeam team);
    void ThrowConfetti(EPlayerTeam team, Vector3 where) const;
    Routine EndAfterLastBallCR();

    // The current chain: hits with which one team scores in quick succession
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
