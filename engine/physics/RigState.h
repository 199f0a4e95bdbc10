#pragma once
#include "World.h"

namespace engine {
// Runs a ragdoll rig: drives its bodies in each physics step, and poses the visible bones in each frame.
struct RigState {
    RagdollRig& rig;

    explicit RigState(RagdollRig& rig);
    ~RigState();

    void FindBodies(); // finds its bodies again after some were added or removed
    void ApplyMode();  // applies the rig's mode to the bodies
    void Forget(BodyState& body);
    void Release(); // gives up its bodies when the rig is disabled

    void BeforeForces(); // moves kinematic bodies to their targets, and pinned bodies along with a repositioned root
    void AfterForces();  // applies pins and muscles
    void AfterStep();    // removes corrective velocities, and moves the bodies if the root is not where it was predicted

    void ReadTargets(); // reads the targets from the current pose of the animated bones
    void RestoreAnimatedPose();
    void ShowPose();
    void MoveJointsToBones();

private:
    struct Limb {
        Muscle* muscle = nullptr;
        BodyState* body = nullptr;
        int parent = -1;  // index of the limb that it is joined to; −1: none
        Ref<Joint> joint; // to the parent
        std::unique_ptr<btTypedConstraint> spring;

        bool isNew = true;
        BodyPose target; // pose of the animated bone, relative to the root
        Vector3 targetVelocity{0}, targetSpin{0};
        float pin = 0, strength = 0;              // effective weights
        Vector3 correction{0}, spinCorrection{0}; // the part of its speed that only corrects its pose, and is removed after the step
        Vector3 aimedVelocity{0}, aimedSpin{0};

        Vector3 animatedPosition{0}; // the bone's local pose in the animation, before the body's pose replaces it
        Quaternion animatedRotation{1, 0, 0, 0};
        Quaternion shown{1, 0, 0, 0}, left{1, 0, 0, 0}; // the bone's rotation as last shown, and when the rig left Active mode
    };
    std::vector<Limb> m_Limbs;            // parents first
    BodyState* m_Root = nullptr;          // the body that `targetRoot` belongs to, or null
    BodyPose m_RootOnBody;                // pose of `targetRoot` relative to that body
    BodyPose m_LastRoot, m_PredictedRoot; // of `targetRoot` in the world: after the last step, and predicted after this one
    Vector3 m_RootVelocity{0}, m_RootSpin{0};
    bool m_IsMapped = false, m_IsBlendDue = false;
    float m_BlendLeft = 0;                 // seconds
    std::optional<BodyPose> m_ShownPelvis; // in the world; empty before the rig is first shown
    BodyPose m_LeftPelvis;                 // relative to the root, when the rig left Active mode

    friend class RagdollRig;
    bool IsUpToDate() const;
    bool IsActive() const { return rig.m_Mode == RagdollRigMode::Active; }
    BodyPose RootPose() const;
    void RemoveSpring(Limb& limb);
};
}
