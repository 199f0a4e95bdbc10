#pragma once
#include "engine/animation/Animator.h"
#include "engine/physics/Joints.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RagdollRig.h"
#include "game/foundation/BRFiniteStateMachine.h"

// For scenes that try out swaying with simpler physics than the games: a body that sticks where it lands on flat ground, is pulled upright
// by a hinge and leaps in the direction it leans.
class HingedBody {
public:
    HingedBody() = default;
    HingedBody(Ref<HingeJoint> hinge, Ref<RigidBody> body) : m_Hinge(hinge), m_Body(body), m_Limits(hinge->limits) {}

    // Casts a ray of length `way` downwards. The ray starts `above` × `way` metres above `place`.
    bool FindsGround(Vector3 place, float above, float way, LayerMask layers, RayHit& ground) const;
    void Land();
    void Leap(float force); // newton seconds
    void DelayLanding(int frames) { m_CanLandFrom = Time::frame + frames; }
    bool CanLand() const { return Time::frame >= m_CanLandFrom; }
    void GlideToHeight(float y, Component& on) const; // runs as a routine of that component

private:
    Ref<HingeJoint> m_Hinge;
    Ref<RigidBody> m_Body;
    Limits m_Limits; // the hinge's limits while the body is upright
    int m_CanLandFrom = 0;
};

// Makes any body leap from the ground when the space bar is pressed.
class WobbleSimple : public Component {
public:
    bool IsOnGround() const { return m_OnGround; }
    void OnCreate() override { m_Hinged = {hingeJointAttached, object->Get<RigidBody>()}; }
    void OnFrame() override;

private:
    float jumpForce = 0;            // newton seconds
    float groundCheckRaySize = .5f; // metres
    Ref<HingeJoint> hingeJointAttached;

    HingedBody m_Hinged;
    bool m_OnGround = false;

    CLASS(WobbleSimple, Component, jumpForce, groundCheckRaySize, hingeJointAttached)
};

// An ape with its ragdoll.
class WobblyBehaviour : public BRFiniteStateMachine {
public:
    enum class EWobblyState { OnTheGround, InTheAir };

    Ref<Animator> TargetAnimator() const { return m_Puppet->targetRoot->object->Get<Animator>(); }
    void ShootPlayer();
    void SetPlayersCollision(bool on);         // with each other
    void SetOnlyHandsRagdoll(float stiffness); // 0: limp hands, 1: as stiff as the rest of the body

    void OnCreate() override;

private:
    Routine WaitCR(FSMState*) { co_await NextFrame(); }
    void LookForGround();

    Ref<RagdollRig> m_Puppet;
    Ref<HingeJoint> m_HingeJoint;
    Ref<RigidBody> m_WobblyRigidBody;
    Ref<Transform> m_GroundCheckTransform;
    LayerMask m_GroundLayer = AllLayers;
    float m_JumpForce = 0, groundCheckRaySize = .3f;

    std::vector<Ref<RigidBody>> m_Bodies; // the ragdoll's
    HingedBody m_Hinged;

    CLASS(WobblyBehaviour, BRFiniteStateMachine, m_Puppet, m_HingeJoint, m_WobblyRigidBody, m_GroundCheckTransform, m_GroundLayer,
          m_JumpForce, groundCheckRaySize)
};

// Makes the ape on the same object jump when the space bar is pressed, on the ground and in the air.
class WobblyJumpTest : public Component {
public:
    bool IsOnGround() const { return m_OnGround; }
    void OnCreate() override { m_Hinged = {HingeJoint, WobblyRigidBody}; }
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Ref<engine::HingeJoint> HingeJoint;
    Ref<RigidBody> WobblyRigidBody;
    Ref<Transform> groundCheckTransform;
    LayerMask groundLayer = AllLayers;
    float m_JumpForce = 0, groundCheckRaySize = .5f;

    HingedBody m_Hinged;
    bool m_OnGround = false;

    CLASS(WobblyJumpTest, Component, HingeJoint, WobblyRigidBody, groundCheckTransform, groundLayer, m_JumpForce, groundCheckRaySize)
};
