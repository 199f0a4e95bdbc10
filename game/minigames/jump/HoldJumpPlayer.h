#pragma once
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/players/ServerPlayer.h"
#include "HoldJumpPuppetBehaviour.h"
#include "HoldJumpRules.h"

// An ape that never stands still: it runs to the left or to the right by itself, jumps when its button is pressed, and once more in the
// air. Walls and other runners send it back.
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
        HIGHEST // games' own go on after it
    };
    using enum EHoldJumpPlayerState;

    // How it runs
    bool MovingLeft = false;
    float Direction() const { return MovingLeft ? -1.f : 1.f; }
    int JumpCounter = 0;          // since it last ran
    bool Landed = false;          // has not jumped since
    bool GroundCheck = false;     // stands
    float GroundDistance() const; // metres; infinite above nothing
    bool IsNearGround() const;
    bool IsOnItsWay() const; // runs, jumps or is held by something: it plays
    Vector3 Velocity() const { return MovableRoot()->Velocity(); }
    Vector3 VelocityAfterLeap(bool isSecond) const;
    Ref<HoldJumpRules> Rules() const { return sceneContext->GameRules().As<HoldJumpRules>(); }

    // Its own jumps, at first those of the rules. Things in the level may change them.
    float m_FirstJumpHeight = 0, m_SecondJumpHeight = 0, m_XAngleFirst = 0, m_XAngleSecond = 0;
    bool HasChangedJump = false;

    // What happens to it
    bool ShouldCheckCollisions = true;
    bool IsInModifier = false; // whoever clears it lets go of the runner, which jumps out
    void ChangeDirection(bool noAnimation);
    void PlayRididiCollisionFX();
    static void Play(AudioList::Sounds sound); // NONE, which rules may say, is nothing
    static void Play(ParticleList::ParticleSystems effect, Vector3 where, Vector3 normal);

    Ref<RigidBody> MovableRoot() const override { return Puppet->PuppetSetup()->PlayerCapsule; }
    bool IsUsingRagdoll() const override { return false; }   // whatever throws it leaves it on its feet
    bool BouncesOffOthers() const override { return false; } // it turns round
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
    virtual void OnRespawnExit(FSMState* to); // whatever ends it
    void OnResultEnter(FSMState* from) override;

    // What it touches
    virtual void OnCapsuleHitEventHandler(const Contact& contact, Ref<SceneObject> sender) { CollisionCheckManager(contact, true); }
    virtual void OnCapsuleStayEventHandler(const Contact& contact, Ref<SceneObject> sender) { CollisionCheckManager(contact, false); }
    virtual void CollidedWithPlayer(HoldJumpPlayer& other, bool changeDirection);
    virtual void CollidedWithWall();

    virtual void JumpParticles();
    virtual void DoubleJumpParticles();
    void PlayTowardsCamera(ParticleList::ParticleSystems effect) const; // at its middle

    virtual void FaceCamera();
    void FaceDirection(Quaternion rotation) { MovableRoot()->transform().SetRotation(rotation); }
    void SetAnimatorTrigger(const std::string& name);

    virtual void RunTowardsMiddle(); // of the picture: whoever stands on its right half begins to the left

    Quaternion initialRotation{1, 0, 0, 0}; // that it begins to run with

private:
    void Leap(bool isSecond);
    void EndLeap();
    void PutFeetOnGround();
    Routine OnStunnedEnter(FSMState* from);
    void OnStunnedExit(FSMState* to);
    void OnGameOver(const GameplayEnterResultEvent& event);

    void CollisionCheckManager(const Contact& contact, bool isNew);
    bool RunsInto(const Contact& contact) const;

    Vector3 m_ExtraForceSpan{2, 0, 0}; // metres a second: away from a runner whom it has met, and up
    float m_ExtraForceMultiplier = 1;

    bool m_GroundCheckAnim = false; // near enough to see the landing
    double m_LandedAt = -1;         // game time, like those below
    double m_WallTurnsAgainAt = 0;
    std::map<int, double> m_MeetsAgainAt; // by the other's PlayerID

    CLASS(HoldJumpPlayer, ServerPlayer, m_ExtraForceSpan, m_ExtraForceMultiplier)
};

// Whose body touches something; none: it is no runner's.
template<class Runner = HoldJumpPlayer>
Ref<Runner> RunnerOf(const SceneObject& touching)
{
    return touching.tag == "Player" ? touching.InParents<Runner>() : nullptr;
}
