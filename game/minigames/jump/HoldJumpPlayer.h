#pragma once
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/players/ServerPlayer.h"
#include "HoldJumpPuppetBehaviour.h"
#include "HoldJumpRules.h"

// A runner: an ape that runs to the left or right by itself. A press makes it jump, and another press makes it jump again in the air. Walls
// and other runners turn it round.
class HoldJumpPlayer : public ServerPlayer {
public:
    enum class EHoldJumpPlayerState {
        IDLE = static_cast<int>(EState::HIGHEST), // before the game
        RUN,
        JUMP,
        DOUBLE_JUMP,
        FALLING,
        LANDING,
        IN_MODIFIER, // something in the level holds it
        RESPAWN,
        POST_TIMER,
        STUNNED,
        HIGHEST // minigames add their own states after this one
    };
    using enum EHoldJumpPlayerState;

    // How it runs
    bool MovingLeft = false;
    float Direction() const { return MovingLeft ? -1.f : 1.f; }
    int JumpCounter = 0;          // jumps since it last ran on the ground
    bool Landed = false;          // has landed, and has not jumped since
    bool GroundCheck = false;     // stands on the ground
    float GroundDistance() const; // metres; infinite if there is no ground below
    bool IsNearGround() const;
    bool IsInPlay() const; // runs, jumps or is held by something
    Vector3 Velocity() const { return MovableRoot()->Velocity(); }
    Vector3 VelocityAfterLeap(bool isSecond) const;
    Ref<HoldJumpRules> Rules() const { return sceneContext->GameRules().As<HoldJumpRules>(); }

    // Jump values of this runner. They start as those of the rules, and level objects may change them.
    float m_FirstJumpHeight = 0, m_SecondJumpHeight = 0, m_XAngleFirst = 0, m_XAngleSecond = 0;
    bool HasChangedJump = false;

    // Collisions and level objects
    bool ShouldCheckCollisions = true;
    bool IsInModifier = false; // set this to false to release the runner, which then jumps
    void ChangeDirection(bool noAnimation);
    void PlayRididiCollisionFX();
    static void Play(AudioList::Sounds sound); // NONE plays nothing
    static void Play(ParticleList::ParticleSystems effect, Vector3 where, Vector3 normal);

    Ref<RigidBody> MovableRoot() const override { return Puppet->PuppetSetup()->PlayerCapsule; }
    bool IsUsingRagdoll() const override { return false; }   // stays on its feet when thrown
    bool BouncesOffOthers() const override { return false; } // turns round instead
    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void OnPlayerInitialized() override;
    void OnPlayerSpawned() override;
    void Respawn() override { ChangeState(RESPAWN); }
    void Reset() override;
    void ChangeToDefaultState() override { ChangeState(RUN); }
    void InitiateFreeze() override;
    void ResetAllAnimationTriggers() override;

    void OnCreate() override;
    void OnPhysicsStep() override;

protected:
    // What its states do
    virtual Routine OnIdleEnter(FSMState* from);
    virtual void OnIdleUpdate() {}
    virtual void OnIdleExit(FSMState* to);
    virtual void OnRunEnter(FSMState* from);
    virtual void OnRunUpdate();
    virtual void OnJumpEnter(FSMState* from);
    virtual void OnJumpUpdate();
    virtual void OnDoubleJumpEnter(FSMState* from);
    virtual void OnDoubleJumpUpdate();
    virtual void OnFallingEnter(FSMState* from);
    virtual void OnFallingUpdate();
    virtual void OnLandingEnter(FSMState* from);
    virtual void OnLandingUpdate();
    virtual void OnInModifierEnter(FSMState* from);
    virtual void OnInModifierUpdate();
    virtual void OnInModifierExit(FSMState* to) {}
    Routine OnRespawnEnterCR(FSMState* from) override;
    virtual void OnRespawnUpdate() {}
    virtual void OnRespawnExit(FSMState* to); // also called if something interrupts the respawn
    void OnResultEnter(FSMState* from) override;

    // What it touches
    virtual void OnCapsuleHitEventHandler(const Contact& contact, Ref<SceneObject> sender) { CollisionCheckManager(contact, true); }
    virtual void OnCapsuleStayEventHandler(const Contact& contact, Ref<SceneObject> sender) { CollisionCheckManager(contact, false); }
    virtual void CollidedWithPlayer(HoldJumpPlayer& other, bool changeDirection);
    virtual void CollidedWithWall();

    virtual void JumpParticles();
    virtual void DoubleJumpParticles();
    void PlayTowardsCamera(ParticleList::ParticleSystems effect) const; // at the runner's centre

    virtual void FaceCamera();
    void FaceDirection(Quaternion rotation) { MovableRoot()->transform().SetRotation(rotation); }
    void SetAnimatorTrigger(const std::string& name);

    virtual void RunTowardsMiddle(); // runners on the right half of the screen start to the left

    Quaternion initialRotation{1, 0, 0, 0}; // rotation with which it starts to run

private:
    void Leap(bool isSecond);
    void EndLeap();
    void PutFeetOnGround();
    Routine OnStunnedEnter(FSMState* from);
    void OnStunnedExit(FSMState* to);
    void OnGameOver(const GameplayEnterResultEvent& event);

    void CollisionCheckManager(const Contact& contact, bool isNew);
    bool RunsInto(const Contact& contact) const;

    Vector3 m_ExtraForceSpan{2, 0, 0}; // metres per second, after hitting another runner: x away from it, y up
    float m_ExtraForceMultiplier = 1;

    bool m_GroundCheckAnim = false;       // near enough to the ground to start landing
    double m_LandedAt = -1;               // game time
    double m_WallTurnsAgainAt = 0;        // game time
    std::map<int, double> m_MeetsAgainAt; // by the other runner's PlayerID, in game time

    CLASS(HoldJumpPlayer, ServerPlayer, m_ExtraForceSpan, m_ExtraForceMultiplier)
};

// The runner to whom the touching body part belongs, or null.
template<class Runner = HoldJumpPlayer>
Ref<Runner> RunnerOf(const SceneObject& touching)
{
    return touching.tag == "Player" ? touching.InParents<Runner>() : nullptr;
}
