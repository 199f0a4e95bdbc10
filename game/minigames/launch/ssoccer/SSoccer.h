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

    float MinFloorBounceSpeed = .1f; // metres per second: the least speed off the ground, so that nothing lies still
    // Newton seconds that letting go gives. Towards the ball: the first value for a ball beside the ape, the second for one 20 m away. In
    // other directions: the first for a slow ape, the second for a fast one.
    RandomSpan ExtraForceToBall{100, 200};
    // Metres per second that a ball gets from an ape that swings, in addition to the collision: x towards the opponents' goal, y upwards
    Vector3 KickForce{0};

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
    bool m_FirstBallWaits = true; // false: it already flies during the introduction

    RoutineHandle m_ScoringCoroutine; // from a goal to the next ball

    CLASS(SSoccerGameState, TeamBallGameState, m_BallManager, m_FirstBallWaits)
};

class SSoccerPlayer : public InLevel<SwingPlayer, ISSoccerSceneContextInjector> {
public:
    void RoundPrepare(EPlayerTeam scorers); // back to its sling, where it cheers or sulks
    void Respawn() override;
    void ShowAssignedIntro() override;

    Vector3 ReleaseImpulse() const override;     // towards the ball, if that is roughly ahead of the ape and towards the opponents' goal
    std::vector<Vector3> Goals() const override; // the ball, unless it is behind the ape: a hit would send it to the own goal
    void ReleaseFromSling() override;
    Vector3 Kick() const; // metres per second that it gives a ball, away from its own goal; 0 while it only bounces about
    float Forwards() const { return Team == EPlayerTeam::One ? 1.f : -1.f; } // direction of the opponents' goal along x

protected:
    Routine OnRespawnEnterCR(FSMState* from) override;
    Routine IdleOnEnterCR(FSMState* from) override;

private:
    bool IsForwards(Vector3 way) const { return way.x * Forwards() > 0; }

    std::string m_Feelings;      // "Score" or "Lose", about the last goal; empty before the first one
    bool m_RoundStarted = false; // has let go of its sling in this round
    bool m_HasDied = false;      // has respawned since then
    bool m_HasSwung = false;     // was whirled round before it last let go; false: the whistle released it

    CLASS(SSoccerPlayer, SwingPlayer)
};
