#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/jump/WobbleJumpAI.h"
#include "game/minigames/jump/WobbleJumpRules.h"
#include "game/ui/host/UIServerGeneric.h"

class FlagPullGameState;
class FlagPullPole;
class FlagRing;

// A ship's mast. An ape that sticks to it slides down, and so hoists its flag by the same distance. A flag that reaches the top scores, and
// throws all apes off the mast.
class FlagPullRules : public WobbleJumpRules {
public:
    static constexpr const char* LevelName = "FlagPull";
    static Ref<FlagPullRules> Instance() { return RulesOfLevel<FlagPullRules>(); }

    int32_t PointsForTop = 3;
    float PoleMoveSpeed = 1;    // metres per second, of rising flags and of sliding apes
    float PoleDropDelay = 2.5f; // seconds that a flag rests before it falls
    float PoleDropSpeed = .5f;

    Vector3 PoleDetachForce{50, 50, 0};  // newton seconds, away from the pole
    Vector3 PolePlayerProximityCheck{1}; // metres: size of the box in which an arriving ape knocks others off the pole
    float ReAttachDelay = .5f;           // seconds before an ape that was thrown off can stick to the pole again
    float BongoDownFactor = .75f;        // scales the force of plants that hang upside down

    Particles FlagOnTopParticle = Particles::NONE, PlayerOffPoleParticle = Particles::NONE, PlayerOffPoleBottomParticle = Particles::NONE;
    Sounds PlayerJumpsSfx = Sounds::NONE, PlayerOffPoleSfx = Sounds::NONE, PlayerOffBottomPoleSfx = Sounds::NONE;
    Sounds PlayerSlidingOnPoleSfx = Sounds::NONE, FlagOnTopSfx = Sounds::NONE;

    CLASS(FlagPullRules, WobbleJumpRules, PointsForTop, PoleMoveSpeed, PoleDropDelay, PoleDropSpeed, PoleDetachForce,
          PolePlayerProximityCheck, ReAttachDelay, BongoDownFactor, FlagOnTopParticle, PlayerOffPoleParticle, PlayerOffPoleBottomParticle,
          PlayerJumpsSfx, PlayerOffPoleSfx, PlayerOffBottomPoleSfx, PlayerSlidingOnPoleSfx, FlagOnTopSfx)
};

class FlagPullServerSceneContext
    : public MinigameSceneContext<FlagPullRules, FlagPullGameState, ServerPlayerManager, UIServerGameSpecific, MinigameCameraBase> {
public:
    Ref<::FlagPullRules> FlagPullRules() { return SpecificRules(); }

    CLASS(FlagPullServerSceneContext, SceneContext)
};
struct IFlagPullSceneContextInjector {
    Ref<FlagPullServerSceneContext> flagPullSceneContext;
};

class FlagPullGameState : public InLevel<GameStateBase, IFlagPullSceneContextInjector> {
public:
    Ref<FlagPullPole> FlagPole() const { return m_Pole; }
    bool DetachesSliders() const { return m_DetachSlidersOnCollision; }

protected:
    Routine OnEnterGameplayStateCR(FSMState* from) override;
    void OnGameTimerFinished() override;

private:
    Ref<FlagPullPole> m_Pole;
    bool m_DetachSlidersOnCollision = false; // an ape that flies into another one on the pole knocks it off

    CLASS(FlagPullGameState, GameStateBase, m_Pole, m_DetachSlidersOnCollision)
};

class FlagPullPlayer : public InLevel<WobbleJumpPlayer, IFlagPullSceneContextInjector> {
public:
    bool IsOnPole() const;                                                   // its feet or head stick to the pole
    bool IsAttachedToPole() const { return m_AttachedToPole && IsOnPole(); } // it has also finished attaching
    Ref<FlagRing> RingAhead(float seconds = 0) const;                        // the ring that a leap in `seconds` would reach, or null
    void JumpWithForce(Vector3 force);                                       // throws it off, to the side to which its body points
    void ScoredOnTop();

    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void OnPlayerInitialized() override;
    void OnFrame() override;

protected:
    void PrepareForJump() override;
    void OnGroundOnEnter(FSMState* from) override;

private:
    void OnAttachingStarted(Vector3 place);
    void OnAttachedComplete(Vector3 place);
    void SweepPole();
    void AvoidPole(float seconds);

    bool m_AttachedToPole = false;
    float m_DetachCounter = 0; // seconds until it may stick to the pole again

    CLASS(FlagPullPlayer, WobbleJumpPlayer)
};

class FlagPullAI : public WobbleJumpAI {
protected:
    bool ShouldExtraJump() override;

    CLASS(FlagPullAI, WobbleJumpAI)
};
