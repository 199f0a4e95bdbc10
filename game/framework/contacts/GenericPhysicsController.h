#pragma once
#include "engine/physics/Physics.h"
#include "game/foundation/BRMonoBehaviour.h"

// What bodies that jump, dash and are thrown ask for and tell on the bus.
struct JumpEvents {
    struct OfPlayer : BRBaseEvent {
        int m_PlayerID = 0;
        OfPlayer(int player) : m_PlayerID(player) {}
    };
    // Requests
    struct CallJump : OfPlayer {
        using OfPlayer::OfPlayer;
    };
    struct InterruptJump : OfPlayer {
        using OfPlayer::OfPlayer;
    }; // counts as landed
    struct DashForward : OfPlayer {
        using OfPlayer::OfPlayer;
    };
    struct CallThrow : BRBaseEvent {
        Ref<SceneObject> objectToThrow;
        Vector3 direction;
        float magnitude = 0;
        ForceMode forceMode = ForceMode::Force;
    };
    // What has happened
    struct JumpStart : OfPlayer {
        using OfPlayer::OfPlayer;
    };
    struct JumpEnd : OfPlayer {
        using OfPlayer::OfPlayer;
    };
    struct DashForwardStart : OfPlayer {
        using OfPlayer::OfPlayer;
    };
    struct DashForwardEnd : OfPlayer {
        using OfPlayer::OfPlayer;
    };
    struct ThrowStart : BRBaseEvent {
        Ref<SceneObject> objectToThrow;
    };
    struct Hit : OfPlayer {
        int m_HittedPlayerID = -1; // −1: no player
        Contact collisionInfo;     // as long as the event lasts
        Hit(int player, int hitted, const Contact& contact) : OfPlayer(player), m_HittedPlayerID(hitted), collisionInfo(contact) {}
    };
    struct DashCollision : Hit {
        using Hit::Hit;
    };
    struct OtherPlayerCollision : Hit {
        using Hit::Hit;
    };
};

// An object that appears somewhere for a moment.
struct MomentaryEffect {
    Ref<SceneObject> effect;
    float time = 1.1f; // seconds
    Vector3 offset;

    Ref<SceneObject> Spawn(Vector3 at) const; // none without an effect
    RECORD(effect, time, offset)
};

// A body that jumps, dashes and is thrown when somebody asks for it on the bus.
class GenericPhysicsController : public BRMonoBehaviour {
public:
    int PlayerID = 0; // requests for others are not for this one
    Ref<RigidBody> PhysicsRigidbody;
    Ref<Collider> PhysicsCollider;

    bool CanJump = false, OnlyJumpIfGrounded = false;
    bool StayGroundedAfterLand = false; // cannot leave the ground's height any more
    int JumpsBeforeCooldown = 1;
    float JumpForce = 5, JumpCooldownTime = .5f; // metres a second; seconds without a jump from the air
    bool JumpCooldownActive = false, InAir = false;

    bool DashStopOnCollision = false;
    float DashDurationTime = .7f;
    bool DashDurationActive = false; // it dashes
    bool DashCooldownActive = true;

    void callJump();
    void callDash();
    void DashBreak(); // ends a dash, and takes speed away

    void SetMass(float mass) { PhysicsRigidbody->mass = mass; }
    void SetRigidBodyConstraints(int constraints) { PhysicsRigidbody->constraints = constraints; }
    float GetSpeed() const { return glm::length(PhysicsRigidbody->Velocity()); }
    void ZeroAllVelocity();

    void OnCreate() override;
    void OnFrame() override;
    void OnPhysicsStep() override;

private:
    void OnCallJump(const JumpEvents::CallJump& event);
    void OnDashForward(const JumpEvents::DashForward& event);
    void OnCallThrow(const JumpEvents::CallThrow& event);
    void OnInterruptJump(const JumpEvents::InterruptJump& event);

    bool m_CanDashForward = false, m_CanBeThrown = false;
    bool m_DashDuration = true;                                               // dashes can be broken off
    float m_DashForceF = 5, m_DashCooldownTime = .5f, m_DashBreakPower = .7f; // the last: the share of speed that it takes
    MomentaryEffect m_JumpStartEffect, m_DashStartEffect, m_ThrowStartEffect;

    int m_JumpsCount = 0; // since the last cooldown
    float m_JumpCooldownTimer = 0, m_DashCooldownTimer = 0, m_DashDurationTimer = 0;

    CLASS(GenericPhysicsController, BRMonoBehaviour, PlayerID, PhysicsRigidbody, PhysicsCollider, CanJump, OnlyJumpIfGrounded,
          StayGroundedAfterLand, JumpsBeforeCooldown, JumpForce, JumpCooldownTime, InAir, DashStopOnCollision, DashDurationTime,
          DashCooldownActive, m_CanDashForward, m_CanBeThrown, m_DashDuration, m_DashForceF, m_DashCooldownTime, m_DashBreakPower,
          m_JumpStartEffect, m_DashStartEffect, m_ThrowStartEffect)
};
