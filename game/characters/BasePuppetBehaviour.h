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
    Unpinned, // thrown: it flies, and its animated root follows
    Respawn,  // newly placed, at rest
    Hanging,  // limp, held by one hand
    Landing,  // back on the ground, getting up
    HIGHEST   // variants number theirs from 6
};

// How the ground is looked for.
enum class EGroundRayMode {
    None = -1,
    WorldDown,
    AllLocal // down, up and to both sides of the body, which may lie as it likes
};

// Lets an ape stand, fly, hang and land, by the weights of its ragdoll. Whoever throws, stuns or moves a character does it here.
// Weights are pairs: x is the muscles' strength, y how firmly bodies are held to the animation's place.
class BasePuppetBehaviour : public BRFiniteStateMachine {
public:
    // With another player's capsule.
    Delegate<const Contact&, Ref<BasePuppetBehaviour>> OnCapsuleCollisionEvent;

    Ref<::PuppetSetup> PuppetSetup() const { return m_PuppetSetup; }
    Ref<Transform> Root() const { return m_RagdollRig->targetRoot; } // of the animated character
    Ref<Animator> TargetAnimator() const { return Root()->object->Get<Animator>(); }
    Ref<RagdollRig> Rig() const { return m_RagdollRig; }

    // Thrown, hung, placed and landed

    void Respawn() { ChangeState(EBasePuppetState::Respawn); }
    void AttachHang() { ChangeState(EBasePuppetState::Hanging); }
    // The way to throw it. Run by the caller: `StartRoutine(puppet->GiveImpulsToMuslesByGroupCR(…))`.
    virtual Routine GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup group, Vector3 force, bool stopRigidbodies,
                                                std::string triggerAnimation);

    EGroundRayMode GroundRayMode = EGroundRayMode::None;
    bool showDebug = false; // draws the rays
    bool LandsWhenNearGround = true, CanLandWhenHanging = false;
    bool HasLandingGroundHeight() const; // the ground is near enough
    bool IsLandingFinished() const { return m_IsLandingFinished; }

    bool GroundPinning = false; // stands firmly on ground that moves
    bool IsPinned() const { return m_IsPinned; }
    void GetPinned(); // to the ground below
    void ResetPinObject();

    void TeleportTo(Vector3 position, const TeleportParams& params, Callback<void()> callback = {}); // in place of one that is under way
    void ReturnTo(const Transform& place); // at rest, with its animated body and all limbs: it may have run away from its player
    void StabilizeRagdoll();               // limp for two frames, so that it does not twitch after it was moved

    // Animation

    virtual void ResetAllTriggers();
    void TriggerAnimation(const std::string& name) { TargetAnimator()->SetTrigger(name); }
    void ResetAnimationTrigger(const std::string& name) { TargetAnimator()->ResetTrigger(name); }
    void Squash(float amount); // flat and broad for a moment, by this part of its height; below 0: long and thin
    void SetAnimationParameter(const std::string& name, int value) { TargetAnimator()->SetInteger(name, value); }
    void SetAnimationParameter(const std::string& name, float value) { TargetAnimator()->SetFloat(name, value); }
    void SetAnimationParameter(const std::string& name, bool value) { TargetAnimator()->SetBool(name, value); }

    // Muscles

    using Group = RagdollMuscleGroup;
    using Bone = AvatarSkeletonInfo::SkeletonBones;
    const std::vector<Ref<RigidBody>>& GetMuscleBodies(Group group) const; // none, with an error, when it has no such muscles
    Ref<RigidBody> Pelvis() const { return GetMuscleBodies(Group::Hips).at(0); }
    std::vector<Muscle*> GetMuscle(Group group) const; // all of the group, as long as the puppet lives
    Ref<SceneObject> GetBoneTransform(Bone bone) const { return AvatarSkeletonInfo::GetBoneInCharacter(*object, bone); }

    std::map<Group, Vector2> GetAllMuscleGroupWeights() const; // those of each group's first muscle
    void SetMuscleGroupWeights(Group group, Vector2 weights);
    void SetBulkMuscleGroupWeights(const std::map<Group, Vector2>& weights);
    std::map<Bone, Vector2> GeAllBoneWeights() const;
    void SetBoneWeight(Bone bone, Vector2 weights);
    void SetBulkBoneWeights(const std::map<Bone, Vector2>& weights);
    void SetAllMuscleWeights(float muscleWeight, float pinWeight); // without tail and what is carried; pinned to nothing it has no capsule
    void SetMasterPuppetWeights(float pinWeight, float muscleWeight); // −1 leaves that one alone

    void SetRagdollRigMode(RagdollRigMode mode) { m_RagdollRig->SetMode(mode); }
    Routine SetRagdollRigModeInstantly(RagdollRigMode mode); // the picture does not pass over; nothing happens while another one runs

    // Bodies

    bool PlayerCapsuleEnabled() const;
    void EnablePlayerCapsule(bool enable);
    void StopRigidbodies();
    void MultiplyRigidbodyVelocities(Vector3 scale);
    void AddVelocity(Vector3 change);                               // to all of it, metres a second
    void SetLegsWeight(float upperLegWeight, float lowerLegWeight); // kilograms, each
    void AlignPlayerCapsuleWithRagdoll();                           // puts the animated character where its ragdoll is
    void AlignRagdollWithPlayerCapsule();

    void SetPlayersCollision(bool on, bool affectRagdoll, bool affectCapsule); // with each other
    void SetLayerForMuscles(const std::map<Group, int>& layers);
    void SetRagdollLayer(int layer);
    void IgnoreCollisionByGroup(Collider& collider, Group group, bool ignore);
    Ref<::PhysicsMaterial> PhysicMaterial() const { return m_PhysicMaterial; }
    void SetPhysicMaterial(Ref<::PhysicsMaterial> material);

    void OnCreate() override;
    void OnPhysicsStep() override;
    void OnDestroy() override;

protected:
    // For bodies that stay in the plane of the picture: no depth, and turning only about it.
    static constexpr int staysInPlane = RigidBody::AlongZ | RigidBody::AboutX | RigidBody::AboutY;

    virtual Routine RespawnOnEnterCR(FSMState* from);
    virtual Routine AnimatedOnEnterCR(FSMState* from);
    virtual Routine UnpinnedOnEnterCR(FSMState* from);
    virtual void UnpinnedOnLateUpdate();
    virtual void UnpinnedOnFixedUpdate();
    virtual void HangingFixedUpdate();
    virtual void HangingOnExit(FSMState* to);
    void HangLimply(); // all of it but the arm that holds
    virtual Routine TeleportToCR(Vector3 position, TeleportParams params, Callback<void()> callback);
    virtual void OnCapsuleCollision(const Contact& contact, Ref<SceneObject> sender);

    bool m_HasJumped = false; // thrown since it last stood
    bool m_IsLandingFinished = false;
    float m_GroundHeight = Infinity; // metres to the ground, from where the last rays began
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
    std::map<Bone, size_t> m_MuscleBones; // places in the rig's list
    Ref<::PhysicsMaterial> m_PhysicMaterial;

    bool m_IsPinned = false;
    Ref<Transform> m_PinnedTransform; // lies on the ground that the ape stands on, and goes with it

    std::optional<float> m_originalBlendTime; // while a mode changes instantly
    std::optional<Vector2> m_MasterWeights;   // while it is limp after being moved
    RoutineHandle m_StabilizeCoroutine, m_TeleportCoroutine;

    CLASS(BasePuppetBehaviour, BRFiniteStateMachine)
};

// Adds the puppet that a control mechanic wants to an ape.
struct GubboPuppetBehaviourFactory {
    static Ref<BasePuppetBehaviour> AddToGameObject(SceneObject& ape, ECoreMechanic coreMechanic, bool isExperimental = false);
};
