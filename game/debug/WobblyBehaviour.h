#pragma once
#include "engine/animation/Animator.h"
#include "engine/physics/Joints.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RagdollRig.h"
#include "game/foundation/BRFiniteStateMachine.h"

// For scenes in which swaying is tried out, simpler than in games: a body that sticks where it lands on level ground, held by a hinge that
// draws it upright, and that leaps the way it leans.
class HingedBody {
public:
    HingedBody() = default;
    HingedBody(Ref<HingeJoint> hinge, Ref<RigidBody> body) : m_Hinge(hinge), m_Body(body), m_Limits(hinge->limits) {}

    // Looks down from so far above the place, as a share of the way.
    bool FindsGround(Vector3 place, float above, float way, LayerMask layers, RayHit& ground) const;
    void Land();
    void Leap(float force); // newton seconds
    void LetGoForFrames(int frames) { m_LandsFrom = Time::frame + frames; }
    bool CanLand() const { return Time::frame >= m_LandsFrom; }
    void GlideToHeight(float y, Component& on) const; // a routine of that component

private:
    Ref<HingeJoint> m_Hinge;
    Ref<RigidBody> m_Body;
    Limits m_Limits; // of who stands upright
    int m_LandsFrom = 0;
};

// Any body; the space bar lets it leap from the ground.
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
    void SetOnlyHandsRagdoll(float stiffness); // 0: limp hands, 1: as firm as all else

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

// Drives the ape beside it by the space bar, from the ground and in the air.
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
