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

// Two teams, a net and a ball: where it comes down, the others score.
class VolleyRules : public WobbleJumpRules {
public:
    static constexpr const char* LevelName = "Volley";
    static Ref<VolleyRules> Instance() { return RulesOfLevel<VolleyRules>(); }

    int32_t PointPerSurfaceSollision = 1;          // to each player of the team
    float BongoDownFactor = .75f;                  // of plants that hang
    Particles BallSpawnParticle = Particles::NONE; // where an extra ball comes in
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
    bool IsTeamGoal(const ServerPlayer& player, const Ref<SceneObject>& hitObject) const; // ground that it defends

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
    std::vector<Ref<SceneObject>> m_Team1Grounds, m_Team2Grounds; // that each defends
    Ref<Collider> m_OverTheNetCollider;                           // stops apes, not balls; none: they may fly over

    Ref<SceneObject> m_VolleyBall;             // in play
    EPlayerTeam m_Cheering = EPlayerTeam::One; // it has made the last point
    bool m_ScoringDisabled = false;
    bool m_IsReturned = false; // somebody has touched the ball
    RoutineHandle m_ScoringCR; // from a point to the next ball
    Ref<FreezeRay> m_FreezeRay;
    AudioClipHandle m_AudioVolleySurfaceHit, m_AudioVolleyPlayerHit;

    CLASS(VolleyGameState, TeamBallGameState, m_VolleyBallManager, m_Team1Grounds, m_Team2Grounds, m_OverTheNetCollider)
};

class VolleyPlayer : public InLevel<WobbleJumpPlayer, IVolleySceneContextInjector> {
public:
    float TowardsNet() const { return Team == EPlayerTeam::One ? 1 : -1; } // along x
    void Sting(Vector3 force); // newton seconds: away it flies, and everybody sees that it hurts

    void ShowFeelings(const std::string& animation) override; // until it gets ready, wherever it is put meanwhile
    void GetReady();

    void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects) override;
    void PlayRespawnEffect() override;

protected:
    void OnResultEnter(FSMState* from) override;
    void SetGroundAnimations() override;
    void PrepareForJump() override;

private:
    std::string m_Feelings;       // none: it waits for the ball
    double m_CriedAt = -Infinity; // game time

    CLASS(VolleyPlayer, WobbleJumpPlayer)
};

// Leaves balls that are behind it to its partner, and does not stomp while it is over its own side.
class VolleyAI : public InLevel<WobbleJumpAI, IVolleySceneContextInjector> {
protected:
    bool ShouldWaitForDirection() override;
    bool NothingToAvoidForExtraJump() override;

    CLASS(VolleyAI, WobbleJumpAI)
};

// Shows the whole court, and leans a little after the ball.
class VolleyCameraController : public MinigameCameraBase {
public:
    void SwitchToFollowCamera();
    void TrackBall(Ref<SceneObject> ball); // in place of the last one

private:
    Ref<RelativeTrackingCameraModule> m_GameplayCamera;
    float m_BallTrackingWeight = .2f;

    Ref<SceneObject> m_Ball;

    CLASS(VolleyCameraController, MinigameCameraBase, m_GameplayCamera, m_BallTrackingWeight)
};
