#pragma once
#include "Colliders.h"
#include "RigidBody.h"

namespace engine {
class Bones;
struct RigState;

enum class RagdollRigMode {
    Active,    // bodies are simulated, as strongly drawn to the animation as the weights say
    Kinematic, // bodies follow the animation and push others
    Disabled   // bodies follow the animation and touch nothing
};
enum class RagdollMuscleGroup { Hips, Spine, Head, Arm, Hand, Leg, Foot, Tail, Prop };

// One body of a character and the animated bone that it follows.
struct Muscle {
    RagdollMuscleGroup group = RagdollMuscleGroup::Hips;
    Ref<SceneObject> joint;  // "b_…": carries the body; props, ropes and sticks hang on it
    Ref<SceneObject> target; // the animated, visible bone
    Ref<RigidBody> body;
    std::vector<Ref<Collider>> colliders;
    float muscleWeight = 1;  // turns the body as its target is turned against the parent
    float pinWeight = 1;     // pulls the body to its target's place
    float mappingWeight = 1; // how far the visible bone takes the body's turn
    float damper = 1;

    RECORD(group, joint, target, body, colliders, muscleWeight, pinWeight, mappingWeight, damper)
};

// A character's second skeleton, made of bodies, which follows the animated one or throws it about.
class RagdollRig : public Component {
public:
    static constexpr int order = AllHaveMoved;

    std::vector<Muscle> muscles;           // the pelvis first; the ninth is the left lower arm, by which apes hang
    Ref<Transform> targetRoot;             // the object that carries the animator, and mostly the player's capsule
    float pinWeight = 1, muscleWeight = 1; // multiply those of all muscles
    float blendTime = .25f;                // seconds in which the picture passes from one mode to the next
    Quaternion turned{1, 0, 0, 0};         // the picture of its bodies, about the pelvis: it may show a face that they hide
    Quaternion leans{1, 0, 0, 0};          // … of whatever moves it: its bodies stand upright meanwhile

    RagdollRigMode Mode() const { return m_Mode; }
    void SetMode(RagdollRigMode mode); // acts on the bodies at once
    void SetGroupWeights(RagdollMuscleGroup group, float muscle, float pin, float mapping = 1, float damper = 1);
    void AddImpulse(RagdollMuscleGroup group, Vector3 impulse); // throws the whole character

    // Makes the joint objects below this one, in silence, for the skeleton of the given bones.
    void Make(Bones& bones);

    RagdollRig();
    ~RagdollRig() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnAfterFrame() override; // shows the bodies on the visible bones
    void ShowOnJoints();          // once more, after an arm was posed: what its hand holds goes along

    static void TakeOff(); // the frame's, before the animators: gives the visible bones their animated pose back

private:
    friend struct World;
    friend struct RigState;
    RagdollRigMode m_Mode = RagdollRigMode::Active;
    std::vector<Ref<Transform>> m_Joints, m_Bones; // all joint objects, and the visible bones that they show
    const std::unique_ptr<RigState> m_State;

    CLASS(RagdollRig, Component, muscles, targetRoot, pinWeight, muscleWeight, blendTime, m_Mode, m_Joints, m_Bones)
};
}
