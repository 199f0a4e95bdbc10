#pragma once
#include "AvatarCustomizeProps.h"
#include "engine/animation/Animator.h"
#include "engine/physics/RagdollRig.h"
#include "game/foundation/BRFiniteStateMachine.h"
#include "game/foundation/ETheme.h"
#include "game/level/hazards/TeleportParams.h"
#include "PuppetSetup.h"

enum class EBasePuppetState {
    Animated, // on its feet: the bodies follow the animation
    Unpinned, // thrown: the ragdoll flies, and the animated root follows it
    Respawn,  // newly placed, at rest
    Hanging,  // limp, held by one hand
    Landing,  // back on the ground, getting up
    HIGHEST   // derived classes number their own states from 6
};

// In which directions rays search for the ground.
enum class EGroundRayMode {
    None = -1,
    WorldDown,
    AllLocal // down, up and to both sides, relative to the body, which may lie at any angle
};

// Makes an ape stand, fly, hang and land by changing the weights of its ragdoll. All code that throws, stuns or moves a character uses it.
// Weights are pairs: x is the strength of the muscles, y how firmly the bodies are pinned to the animated pose.
class BasePuppetBehaviour : public BRFiniteStateMachine {
public:
    // Called when its capsule touches another player's capsule.
    Delegate<const Contact&, Ref<BasePuppetBehaviour>> OnCapsuleCollisionEvent;

    Ref<::PuppetSetup> PuppetSetup() const { return m_PuppetSetup; }
    Ref<Transform> Root() const { return m_RagdollRig->targetRoot; } // of the animated character
    Ref<Animator> TargetAnimator() const { return Root()->object->Get<Animator>(); }
    Ref<RagdollRig> Rig() const { return m_RagdollRig; }

    // Thrown, hung, placed and landed

    void Respawn() { ChangeState(EBasePuppetState::Respawn); }
    void AttachHang() { ChangeState(EBasePuppetState::Hanging); }
    // Throws the ape. The caller has to run the routine: `StartRoutine(puppet->GiveImpulsToMuslesByGroupCR(…))`.
    virtual Routine GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup group, Vector3 force, bool stopRigidbodies,
                                                std::string triggerAnimation);

    EGroundRayMode GroundRayMode = EGroundRayMode::None;
    bool showDebug = false; // draws the rays
    bool LandsWhenNearGround = true, CanLandWhenHanging = false;
    bool HasLandingGroundHeight() const; // the ground is near enough to land
    bool IsLandingFinished() const { return m_IsLandingFinished; }

    bool GroundPinning = false; // stands firmly on ground that moves
    bool IsPinned() const { return m_IsPinned; }
    void GetPinned(); // to the ground below
    void ResetPinObject();

    void TeleportTo(Vector3 position, const TeleportParams& params, Callback<void()> callback = {}); // replaces a teleport in progress
    // Moves the animated body and all limbs to `place` and stops them. The ape may be far away from its player's object.
    void ReturnTo(const Transform& place);
    void StabilizeRagdoll(); // limp for two frames, so that it does not twitch after being moved

    // Animation

    virtual void ResetAllTriggers();
    void TriggerAnimation(const std::string& name) { TargetAnimator()->SetTrigger(name); }
    void ResetAnimationTrigger(const std::string& name) { TargetAnimator()->ResetTrigger(name); }
    void Squash(float amount); // flattens it for a moment, by this share of its height; below 0: stretches it
    void SetAnimationParameter(const std::string& name, int value) { TargetAnimator()->SetInteger(name, value); }
    void SetAnimationParameter(const std::string& name, float value) { TargetAnimator()->SetFloat(name, value); }
    void SetAnimationParameter(const std::string& name, bool value) { TargetAnimator()->SetBool(name, value); }

    // Muscles

    using Group = RagdollMuscleGroup;
    using Bone = AvatarSkeletonInfo::SkeletonBones;
    const std::vector<Ref<RigidBody>>& GetMuscleBodies(Group group) const; // empty, with an error, if it has no such muscles
    Ref<RigidBody> Pelvis() const { return GetMuscleBodies(Group::Hips).at(0); }
    std::vector<Muscle*> GetMuscle(Group group) const; // all of the group; valid as long as the puppet exists
    Ref<SceneObject> GetBoneTransform(Bone bone) const { return AvatarSkeletonInfo::GetBoneInCharacter(*object, bone); }

    std::map<Group, Vector2> GetAllMuscleGroupWeights() const; // those of each group's first muscle
    void SetMuscleGroupWeights(Group group, Vector2 weights);
    void SetBulkMuscleGroupWeights(const std::map<Group, Vector2>& weights);
    std::map<Bone, Vector2> GeAllBoneWeights() const;
    void SetBoneWeight(Bone bone, Vector2 weights);
    void SetBulkBoneWeights(const std::map<Bone, Vector2>& weights);
    // Sets all muscles except those of tail and props. A pin weight of 0 also disables the player's capsule.
    void SetAllMuscleWeights(float muscleWeight, float pinWeight);
    void SetMasterPuppetWeights(float pinWeight, float muscleWeight); // −1: unchanged

    void SetRagdollRigMode(RagdollRigMode mode) { m_RagdollRig->SetMode(mode); }
    Routine SetRagdollRigModeInstantly(RagdollRigMode mode); // without blending; ignored while another call runs

    // Bodies

    bool PlayerCapsuleEnabled() const;
    void EnablePlayerCapsule(bool enable);
    void StopRigidbodies();
    void MultiplyRigidbodyVelocities(Vector3 scale);
    void AddVelocity(Vector3 change);                               // to all bodies, in metres per second
    void SetLegsWeight(float upperLegWeight, float lowerLegWeight); // kilograms, for each leg
    void AlignPlayerCapsuleWithRagdoll();                           // puts the animated character where its ragdoll is
    void AlignRagdollWithPlayerCapsule();

    void SetPlayersCollision(bool on, bool affectRagdoll, bool affectCapsule); // collisions between players
    void SetLayerForMuscles(const std::map<Group, int>& layers);
    void SetRagdollLayer(int layer);
    void IgnoreCollisionByGroup(Collider& collider, Group group, bool ignore);
    Ref<::PhysicsMaterial> PhysicMaterial() const { return m_PhysicMaterial; }
    void SetPhysicMaterial(Ref<::PhysicsMaterial> material);

    void OnCreate() override;
    void OnPhysicsStep() override;
    void OnDestroy() override;

protected:
    // Locked axes for bodies that stay in the plane of the screen: no movement in depth, and rotation only about the z axis.
    static constexpr int staysInPlane = RigidBody::AlongZ | RigidBody::AboutX | RigidBody::AboutY;

    virtual Routine RespawnOnEnterCR(FSMState* from);
    virtual Routine AnimatedOnEnterCR(FSMState* from);
    virtual Routine UnpinnedOnEnterCR(FSMState* from);
    virtual void UnpinnedOnLateUpdate();
    virtual void UnpinnedOnFixedUpdate();
    virtual void HangingFixedUpdate();
    virtual void HangingOnExit(FSMState* to);
    void HangLimply(); // all muscles except the arm by which it hangs
    virtual Routine TeleportToCR(Vector3 position, TeleportParams params, Callback<void()> callback);
    virtual void OnCapsuleCollision(const Contact& contact, Ref<SceneObject> sender);

    bool m_HasJumped = false; // thrown since it last stood
    bool m_IsLandingFinished = false;
    float m_GroundHeight = Infinity; // metres from the start of the last ray to the ground
    RayHit m_LastValidGroundHit;

private:
    Routine HangingOnEnterCR(FSMState* from);
    void HangingLateUpdate() { AlignPlayerCapsuleWithRagdoll(); }
    Routine LandingOnEnterCR(FSMState* from);
    Routine StabilizeRagdollCR();
    bool CheckForGroundHit(RayHit& hit) const;
    void FindMuscles();
    void MoveRagdoll(Vector3 by);
    Vector3 ToPelvis() const;

    Ref<RagdollRig> m_RagdollRig;
    Ref<::PuppetSetup> m_PuppetSetup;
    std::vector<Ref<RigidBody>> m_RagdollRigidbodies;
    std::map<Group, std::vector<Ref<RigidBody>>> m_MuscleBodies;
    std::map<Bone, size_t> m_MuscleBones; // indices into the rig's muscles
    Ref<::PhysicsMaterial> m_PhysicMaterial;

    bool m_IsPinned = false;
    Ref<Transform> m_PinnedTransform; // child of the ground on which the ape stands, so that it moves along

    std::optional<float> m_originalBlendTime; // set while the mode changes without blending
    std::optional<Vector2> m_MasterWeights;   // set while the ragdoll is limp after being moved
    RoutineHandle m_StabilizeCoroutine, m_TeleportCoroutine;

    CLASS(BasePuppetBehaviour, BRFiniteStateMachine)
};

// Adds the puppet class for a control mechanic to an ape.
struct GubboPuppetBehaviourFactory {
    static Ref<BasePuppetBehaviour> AddToGameObject(SceneObject& ape, ECoreMechanic coreMechanic, bool isExperimental = false);
};
