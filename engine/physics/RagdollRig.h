#pragma once
#include "Colliders.h"
#include "RigidBody.h"

namespace engine {
class Bones;
struct RigState;

enum class RagdollRigMode {
    Active,    // bodies are simulated, and pulled towards the animation by the weights
    Kinematic, // bodies follow the animation and push others
    Disabled   // bodies follow the animation and touch nothing
};
enum class RagdollMuscleGroup { Hips, Spine, Head, Arm, Hand, Leg, Foot, Tail, Prop };

// One body of a character and the animated bone that it follows.
struct Muscle {
    RagdollMuscleGroup group = RagdollMuscleGroup::Hips;
    Ref<SceneObject> joint;  // "b_…", which has the body; props, ropes and sticks are attached to it
    Ref<SceneObject> target; // the animated, visible bone
    Ref<RigidBody> body;
    std::vector<Ref<Collider>> colliders;
    float muscleWeight = 1;  // how strongly the body's rotation relative to its parent follows that of its target
    float pinWeight = 1;     // how strongly the body is pulled to its target's position
    float mappingWeight = 1; // how far the visible bone takes the body's rotation
    float damper = 1;        // multiplies the friction of its joint, which slows the rotation relative to the parent

    RECORD(group, joint, target, body, colliders, muscleWeight, pinWeight, mappingWeight, damper)
};

// A character's second skeleton, made of rigid bodies. It follows the animated skeleton, or moves it as a ragdoll.
class RagdollRig : public Component {
public:
    static constexpr int order = AllHaveMoved;

    std::vector<Muscle> muscles;           // [0] is the pelvis, [8] the left lower arm, by which apes hang
    Ref<Transform> targetRoot;             // the object with the animator, and usually the player's capsule
    float pinWeight = 1, muscleWeight = 1; // multiply the weights of all muscles
    float blendTime = .25f;                // seconds in which the visible bones blend back to the animation after Active mode
    Quaternion shownRotation{1, 0, 0, 0};  // visual only: rotates the ragdoll pose about the pelvis, for instance to face the camera
    Quaternion shownTilt{1, 0, 0, 0};      // visual only: tilts every pose about the pelvis, animated ones too; the bodies stay upright

    RagdollRigMode Mode() const { return m_Mode; }
    void SetMode(RagdollRigMode mode); // changes the bodies immediately
    void SetGroupWeights(RagdollMuscleGroup group, float muscle, float pin, float mapping = 1, float damper = 1);
    // Pushes the whole character, with `impulse` times the number of muscles in the group.
    void AddImpulse(RagdollMuscleGroup group, Vector3 impulse);

    // Creates the joint objects below this one for the skeleton of `bones`. None of their hooks runs before the tree is woken.
    void Build(Bones& bones);

    RagdollRig();
    ~RagdollRig() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnAfterFrame() override; // poses the visible bones like the bodies
    void MoveJointsToBones();     // call it after posing an arm, so that objects in its hand follow

    static void RestoreAnimatedPose(); // called once per frame, before the animators: restores the animated pose of the visible bones

private:
    friend struct World;
    friend struct RigState;
    RagdollRigMode m_Mode = RagdollRigMode::Active;
    std::vector<Ref<Transform>> m_Joints, m_Bones; // all joint objects, and the visible bone of each
    const std::unique_ptr<RigState> m_State;

    CLASS(RagdollRig, Component, muscles, targetRoot, pinWeight, muscleWeight, blendTime, m_Mode, m_Joints, m_Bones)
};
}
