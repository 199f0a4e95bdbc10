#pragma once
#include "World.h"

namespace engine {
// What moves a ragdoll rig: its part in each step, and what it shows in each frame.
struct RigState {
    RagdollRig& rig;

    explicit RigState(RagdollRig& rig);
    ~RigState();

    void Adopt();  // finds its bodies, after some have come or gone
    void Settle(); // as its mode says
    void Forget(BodyState& body);
    void Leave();

    void Place();  // before forces: bodies that follow are put in place
    void Aim();    // after forces: pins and muscles
    void Follow(); // after the step: the root went elsewhere than foreseen

    void TakeTargets(); // of the animation, as it is now
    void TakeOff();
    void Show();
    void ShowOnJoints();

private:
    struct Limb {
        Muscle* muscle = nullptr;
        BodyState* body = nullptr;
        int parent = -1;  // the limb it is joined to
        Ref<Joint> joint; // to the parent
        std::unique_ptr<btTypedConstraint> spring;

        bool isNew = true;
        BodyPose target; // of the animated bone, against the root
        Vector3 targetVelocity{0}, targetSpin{0};
        float pin = 0, strength = 0;              // effective weights
        Vector3 correction{0}, spinCorrection{0}; // the part of its speed that only makes up for a wrong place
        Vector3 aimedVelocity{0}, aimedSpin{0};

        Vector3 animatedPosition{0}; // local, before the body was mapped onto the bone
        Quaternion animatedRotation{1, 0, 0, 0};
        Quaternion shown{1, 0, 0, 0}, left{1, 0, 0, 0}; // the bone's turn as last seen, and when the rig left the simulation
    };
    std::vector<Limb> m_Limbs;       // parents first
    BodyState* m_Root = nullptr;     // that carries the target's root
    BodyPose m_RootOnBody;           // the target's root against it
    BodyPose m_LastRoot, m_Foreseen; // in the world
    Vector3 m_RootVelocity{0}, m_RootSpin{0};
    bool m_IsMapped = false, m_IsBlendDue = false;
    float m_BlendLeft = 0;                 // seconds
    std::optional<BodyPose> m_ShownPelvis; // in the world; none: nobody has seen it yet
    BodyPose m_LeftPelvis;                 // against the root

    friend class RagdollRig;
    bool IsUpToDate() const;
    bool IsActive() const { return rig.m_Mode == RagdollRigMode::Active; }
    BodyPose RootPose() const;
    void Loosen(Limb& limb);
};
}
