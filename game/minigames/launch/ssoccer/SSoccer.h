#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TeamBallGameState.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/level/items/BallManager.h"
#include "game/minigames/launch/SwingPlayer.h"
#include "game/minigames/launch/SwingRules.h"
#include "game/ui/host/UIServerGeneric.h"

class SSoccerGameState;

// Football on slings: two teams, two goals, and a ground that throws everything back into the air.
class SSoccerRules : public SwingRules {
public:
    static constexpr const char* LevelName = "SSoccer";
    static Ref<SSoccerRules> Instance() { return RulesOfLevel<SSoccerRules>(); }

    float MinFloorBounceSpeed = .1f; // metres a second upwards at least: nothing lies still
    // Newton seconds of a throw: towards the ball, for one beside it and for one 20 m away; elsewhere, for a slow ape and for a fast one.
    RandomSpan ExtraForceToBall{100, 200};
    Vector3 KickForce{0}; // metres a second that a ball gets from whoever swings, besides the blow: towards the others' goal, and upwards

    CLASS(SSoccerRules, SwingRules, MinFloorBounceSpeed, ExtraForceToBall, KickForce)
};

class SSoccerServerSceneContext
    : public MinigameSceneContext<SSoccerRules, SSoccerGameState, ServerTeamPlayerManager, UIServerGameSpecific, MinigameCameraBase> {
public:
    Ref<::SSoccerRules> SSoccerRules() { return SpecificRules(); }

    CLASS(SSoccerServerSceneContext, SceneContext)
};
struct ISSoccerSceneContextInjector {
    Ref<SSoccerServerSceneContext> sSoccerSceneContext;
};

class SSoccerGameState : public InLevel<TeamBallGameState, ISSoccerSceneContextInjector> {
public:
    Ref<BallManager> ballManager() const { return m_BallManager; }
    void GoalNotify(EPlayerTeam teamToScore, Ref<SceneObject> ball);

protected:
    void OnStartLevel() override;
    Routine OnEnterGameplayStateCR(FSMState* from) override;
    void FinishGameTimer() override;

private:
    void ShowFirstBall();
    void StartRound();
    Routine ScoringCR(EPlayerTeam team, Vector3 place);

    Ref<::BallManager> m_BallManager;
    bool m_FirstBallWaits = true; // else it flies already while the game is introduced

    RoutineHandle m_ScoringCoroutine; // from a goal to the next ball

    CLASS(SSoccerGameState, TeamBallGameState, m_BallManager, m_FirstBallWaits)
};

class SSoccerPlayer : public InLevel<SwingPlayer, ISSoccerSceneContextInjector> {
public:
    void RoundPrepare(EPlayerTeam scorers); // back to its sling, where it cheers or sulks
    void Respawn() override;
    void ShowAssignedIntro() override;

    Vector3 ReleaseImpulse() const override;     // towards the ball, if that is roughly where it goes, and where the others' goal is
    std::vector<Vector3> Goals() const override; // the ball, when it lies before it: else it would kick it home
    void ReleaseFromSling() override;
    Vector3 Kick() const; // metres a second, away from its own goal; 0: it only bounces about, and is hit
    float Forwards() const { return Team == EPlayerTeam::One ? 1.f : -1.f; } // along x, to the others' goal

protected:
    Routine OnRespawnEnterCR(FSMState* from) override;
    Routine IdleOnEnterCR(FSMState* from) override;

private:
    bool IsForwards(Vector3 way) const { return way.x * Forwards() > 0; }

    std::string m_Feelings;      // about the last goal; empty: none yet
    bool m_RoundStarted = false; // it has let go since the ball came
    bool m_HasDied = false;      // … and has started again since
    bool m_HasSwung = false;     // before it last let go

    CLASS(SSoccerPlayer, SwingPlayer)
};
