#pragma once
#include "engine/physics/Physics.h"
#include "game/foundation/BRMonoBehaviour.h"

// Events on the bus for bodies that jump, dash and are thrown: requests to them, and what they report.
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
    }; // the body counts as landed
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
        Contact collisionInfo;     // valid only while the event is handled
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

    Ref<SceneObject> Spawn(Vector3 at) const; // null if there is no effect
    RECORD(effect, time, offset)
};

// A body that jumps, dashes and is thrown when an event on the bus requests it (see JumpEvents).
class GenericPhysicsController : public BRMonoBehaviour {
public:
    int PlayerID = 0; // ignores jumps and dashes requested for other IDs
    Ref<RigidBody> PhysicsRigidbody;
    Ref<Collider> PhysicsCollider;

    bool CanJump = false, OnlyJumpIfGrounded = false;
    bool StayGroundedAfterLand = false; // freezes the body's height once it touches the ground
    int JumpsBeforeCooldown = 1;
    // JumpForce in metres per second. JumpCooldownTime in seconds; it only prevents jumps in the air.
    float JumpForce = 5, JumpCooldownTime = .5f;
    bool JumpCooldownActive = false, InAir = false;

    bool DashStopOnCollision = false;
    float DashDurationTime = .7f;
    bool DashDurationActive = false; // true while it dashes
    bool DashCooldownActive = true;

    void callJump();
    void callDash();
    void DashBreak(); // ends a dash and slows the body down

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
    bool m_DashDuration = true;                                               // false: a dash never ends
    float m_DashForceF = 5, m_DashCooldownTime = .5f, m_DashBreakPower = .7f; // m_DashBreakPower: share of the speed lost when a dash ends
    MomentaryEffect m_JumpStartEffect, m_DashStartEffect, m_ThrowStartEffect;

    int m_JumpsCount = 0; // since the last cooldown
    float m_JumpCooldownTimer = 0, m_DashCooldownTimer = 0, m_DashDurationTimer = 0;

    CLASS(GenericPhysicsController, BRMonoBehaviour, PlayerID, PhysicsRigidbody, PhysicsCollider, CanJump, OnlyJumpIfGrounded,
          StayGroundedAfterLand, JumpsBeforeCooldown, JumpForce, JumpCooldownTime, InAir, DashStopOnCollision, DashDurationTime,
          DashCooldownActive, m_CanDashForward, m_CanBeThrown, m_DashDuration, m_DashForceF, m_DashCooldownTime, m_DashBreakPower,
          m_JumpStartEffect, m_DashStartEffect, m_ThrowStartEffect)
};
