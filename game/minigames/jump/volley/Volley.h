#pragma once
#include "game/camera/CameraControllers.h"
#include "game/camera/TrackingModules.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TeamBallGameState.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/level/items/BallManager.h"
#include "game/minigames/jump/WobbleJumpAI.h"
#include "game/minigames/jump/WobbleJumpRules.h"
#include "game/ui/host/UIServerGeneric.h"

class FreezeRay;
class VolleyCameraController;
class VolleyGameState;

// Two teams, a net and a ball. When the ball lands on one team's side, the other team scores.
class VolleyRules : public WobbleJumpRules {
public:
    static constexpr const char* LevelName = "Volley";
    static Ref<VolleyRules> Instance() { return RulesOfLevel<VolleyRules>(); }

    int32_t PointPerSurfaceSollision = 1;          // points for each player of the scoring team
    float BongoDownFactor = .75f;                  // scales the force of plants that hang upside down
    Particles BallSpawnParticle = Particles::NONE; // where an extra ball appears
    Particles BallHitParticle = Particles::NONE;   // where an ape hits it
    Sounds VolleyBallBouncesSfx = Sounds::NONE, VolleyBallHitsPlayerSfx = Sounds::NONE;
    Sounds PlayerRespawnsSfx = Sounds::NONE, ScoringSfx = Sounds::NONE;

    CLASS(VolleyRules, WobbleJumpRules, PointPerSurfaceSollision, BongoDownFactor, BallSpawnParticle, BallHitParticle, VolleyBallBouncesSfx,
          VolleyBallHitsPlayerSfx, PlayerRespawnsSfx, ScoringSfx)
};

class VolleyServerSceneContext
    : public MinigameSceneContext<VolleyRules, VolleyGameState, ServerTeamPlayerManager, UIServerGameSpecific, VolleyCameraController> {
public:
    Ref<::VolleyRules> VolleyRules() { return SpecificRules(); }

    CLASS(VolleyServerSceneContext, SceneContext)
};
struct IVolleySceneContextInjector {
    Ref<VolleyServerSceneContext> volleySceneContext;
};

class VolleyGameState : public InLevel<TeamBallGameState, IVolleySceneContextInjector> {
public:
    bool IsTeamGoal(const ServerPlayer& player, const Ref<SceneObject>& hitObject) const; // ground that the player's team defends

    Ref<Collider> OverTheNetCollider() const { return m_OverTheNetCollider; }

    void OnCreate() override;

protected:
    void OnStartLevel() override;
    Routine OnEnterGameplayStateCR(FSMState* from) override;
    void OnGameTimerFinished() override;

private:
    void RespawnBall();
    void FollowBall(Ref<SceneObject> ball);
    void OnVolleyBallMorphed(const VolleyBallMorphedCompleted& event) { FollowBall(event.NewBall); }
    void OnVolleyBallCollisionEnterEvent(const Contact& contact, Ref<SceneObject> sender);
    void ShowBounce(const Contact& contact, bool hitsPlayer);
    void ShowIfLast() const;
    Routine ScoringCR(EPlayerTeam team);
    void OnVolleyCountdownFinished();
    void GetReady(EPlayerTeam team) const;
    void RespawnPlayers();
    Routine ResetFreezeRayAnimNextFrameCR();

    Ref<BallManager> m_VolleyBallManager;
    std::vector<Ref<SceneObject>> m_Team1Grounds, m_Team2Grounds; // ground that each team defends
    Ref<Collider> m_OverTheNetCollider;                           // stops apes, not balls; null: apes may fly over the net

    Ref<SceneObject> m_VolleyBall;             // in play
    EPlayerTeam m_Cheering = EPlayerTeam::One; // the team that scored the last point
    bool m_ScoringDisabled = false;
    bool m_IsReturned = false; // a player has touched the current ball
    RoutineHandle m_ScoringCR; // runs from a point until the next ball
    Ref<FreezeRay> m_FreezeRay;
    AudioClipHandle m_AudioVolleySurfaceHit, m_AudioVolleyPlayerHit;

    CLASS(VolleyGameState, TeamBallGameState, m_VolleyBallManager, m_Team1Grounds, m_Team2Grounds, m_OverTheNetCollider)
};

class VolleyPlayer : public InLevel<WobbleJumpPlayer, IVolleySceneContextInjector> {
public:
    float TowardsNet() const { return Team == EPlayerTeam::One ? 1 : -1; } // along x
    void Sting(Vector3 force);                                             // newton seconds; throws the ape away, and shows that it hurts

    void ShowFeelings(const std::string& animation) override; // kept until GetReady() or a jump, even after a respawn
    void GetReady();

    void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects) override;
    void PlayRespawnEffect() override;

protected:
    void OnResultEnter(FSMState* from) override;
    void SetGroundAnimations() override;
    void PrepareForJump() override;

private:
    std::string m_Feelings;       // animation trigger; empty: it waits for the ball
    double m_CriedAt = -Infinity; // game time

    CLASS(VolleyPlayer, WobbleJumpPlayer)
};

// AI player that leaves balls behind it to its teammate, and does not stomp above its own side.
class VolleyAI : public InLevel<WobbleJumpAI, IVolleySceneContextInjector> {
protected:
    bool ShouldWaitForDirection() override;
    bool NothingToAvoidForExtraJump() override;

    CLASS(VolleyAI, WobbleJumpAI)
};

// Shows the whole court, and follows the ball a little.
class VolleyCameraController : public MinigameCameraBase {
public:
    void SwitchToFollowCamera();
    void TrackBall(Ref<SceneObject> ball); // replaces the previous ball

private:
    Ref<RelativeTrackingCameraModule> m_GameplayCamera;
    float m_BallTrackingWeight = .2f;

    Ref<SceneObject> m_Ball;

    CLASS(VolleyCameraController, MinigameCameraBase, m_GameplayCamera, m_BallTrackingWeight)
};
