#include "BasePuppetBehaviour.h"
#include "engine/render/Graphics.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/minigames/jump/HoldJumpPuppetBehaviour.h"
#include "game/minigames/jump/WobblePuppetBehaviour.h"
#include "game/minigames/launch/GolfShootingPuppetBehaviour.h"
#include "game/minigames/launch/SwingPuppetBehaviour.h"
#include "game/minigames/tug/TugNTugPlayer.h"

REGISTER(PuppetSetup)
REGISTER(BasePuppetBehaviour)

Ref<BasePuppetBehaviour> GubboPuppetBehaviourFactory::AddToGameObject(SceneObject& ape, ECoreMechanic coreMechanic, bool isExperimental)
{
    switch (coreMechanic) {
    case ECoreMechanic::RunNJump:
        return ape.Add<HoldJumpPuppetBehaviour>();
    case ECoreMechanic::Wobble:
        return ape.Add<WobblePuppetBehaviour>();
    case ECoreMechanic::TugNTug:
        return ape.Add<TugNTugPuppetBehaviour>();
    case ECoreMechanic::GolfShooting:
        return ape.Add<GolfShootingPuppetBehaviour>();
    case ECoreMechanic::Swing:
        return ape.Add<SwingPuppetBehaviour>();
    default:
        return ape.Add<BasePuppetBehaviour>();
    }
}

void BasePuppetBehaviour::OnCreate()
{
    BRFiniteStateMachine::OnCreate();
    using P = BasePuppetBehaviour;
    CreateCoroutineState(EBasePuppetState::Respawn, {}, {this, &P::RespawnOnEnterCR});
    CreateCoroutineState(EBasePuppetState::Animated, {}, {this, &P::AnimatedOnEnterCR});
    CreateCoroutineState(EBasePuppetState::Hanging, {}, {this, &P::HangingOnEnterCR}, {this, &P::HangingOnExit},
                         {this, &P::HangingFixedUpdate}, {this, &P::HangingLateUpdate});
    CreateCoroutineState(EBasePuppetState::Unpinned, {}, {this, &P::UnpinnedOnEnterCR}, {}, {this, &P::UnpinnedOnFixedUpdate},
                         {this, &P::UnpinnedOnLateUpdate});
    CreateCoroutineState(EBasePuppetState::Landing, {}, {this, &P::LandingOnEnterCR});

    m_RagdollRig = object->InChildren<RagdollRig>();
    m_PuppetSetup = object->Get<::PuppetSetup>();
    using Setup = ::PuppetSetup; // its lengths are for an ape of natural size
    for (const auto length : {&Setup::GroundCheckRaySize, &Setup::GroundLandingDistance, &Setup::GroundCheckRaySizeAnimOffset})
        (*m_PuppetSetup).*length *= Root()->WorldScale().y;
    m_RagdollRigidbodies = m_RagdollRig->object->AllInChildren<RigidBody>();
    ResetPinObject();
    FindMuscles();
    m_PuppetSetup->PlayerCapsule->object->Get<CollisionEventSender>()->CollisionEnterEvent.Add(this, &P::OnCapsuleCollision);
}

void BasePuppetBehaviour::FindMuscles()
{
    for (size_t i = 0; i < m_RagdollRig->muscles.size(); ++i) {
        const Muscle& muscle = m_RagdollRig->muscles[i];
        m_MuscleBodies[muscle.group].push_back(muscle.body);
        for (const EnumMember& bone : EnumMembers<Bone>())
            if (AvatarSkeletonInfo::GetBoneName(static_cast<Bone>(bone.value)) == muscle.joint->name)
                m_MuscleBones.emplace(static_cast<Bone>(bone.value), i);
    }
}

void BasePuppetBehaviour::OnDestroy()
{
    if (m_PuppetSetup && m_PuppetSetup->PlayerCapsule)
        if (const auto sender = m_PuppetSetup->PlayerCapsule->object->Get<CollisionEventSender>())
            sender->CollisionEnterEvent.Remove(this, &BasePuppetBehaviour::OnCapsuleCollision);
    if (m_PinnedTransform)
        Destroy(m_PinnedTransform->object);
    BRFiniteStateMachine::OnDestroy();
}

void BasePuppetBehaviour::OnPhysicsStep()
{
    BRFiniteStateMachine::OnPhysicsStep(); // the states use the ground found in the previous step
    RayHit hit;
    m_GroundHeight = Infinity;
    if (CheckForGroundHit(hit)) {
        m_LastValidGroundHit = hit;
        m_GroundHeight = hit.distance;
    }
    if (GroundPinning && m_IsPinned && m_PinnedTransform) {
        Root()->SetPosition(m_PinnedTransform->Position());
        Root()->SetRotation(m_PinnedTransform->Rotation());
    }
}

// The ground

static constexpr float raisedBy = .5f; // metres: rays that point straight down start above the body, which may be partly in the ground

bool BasePuppetBehaviour::HasLandingGroundHeight() const
{
    return m_GroundHeight < m_PuppetSetup->GroundLandingDistance + (GroundRayMode == EGroundRayMode::WorldDown ? raisedBy : 0);
}

bool BasePuppetBehaviour::CheckForGroundHit(RayHit& hit) const
{
    const RigidBody& pelvis = *m_RagdollRig->muscles.at(0).body;
    const float length = m_PuppetSetup->GroundCheckRaySize;
    const auto cast = [&](Vector3 from, Vector3 direction, float length) {
        if (showDebug)
            Graphics::DebugLine(from, from + direction * length, Color::FromHex(0x00ff00));
        return Physics::CastRay(from, direction, hit, length, m_PuppetSetup->GroundLayerMask, Triggers::Ignore);
    };
    if (GroundRayMode == EGroundRayMode::None)
        return false;
    if (GroundRayMode == EGroundRayMode::WorldDown)
        return cast(pelvis.Position() + Up * raisedBy, -Up, length + raisedBy);

    Vector3 up = pelvis.Rotation() * Up;
    up.z = 0; // the game is played in the plane that the camera sees
    const Vector3 right = glm::cross(up, Forward);
    for (Vector3 direction : {-up, up, -right, right})
        if (direction != Vector3(0) && cast(pelvis.Position(), Normalize(direction), length))
            return true;
    return false;
}

void BasePuppetBehaviour::GetPinned()
{
    const bool stands =
        IsInState(EBasePuppetState::Animated) || IsInState(EBasePuppetState::Landing) || IsInState(EBasePuppetState::Respawn);
    if (!GroundPinning || !stands || !m_LastValidGroundHit.collider)
        return;
    if (!m_PinnedTransform)
        ResetPinObject();
    m_IsPinned = true;
    m_PinnedTransform->object->SetActive(true);
    m_PinnedTransform->SetParent(m_LastValidGroundHit.collider->transform());
    m_PinnedTransform->SetPosition(m_LastValidGroundHit.point);
    m_PinnedTransform->SetRotation(Root()->Rotation());
}

void BasePuppetBehaviour::ResetPinObject()
{
    m_IsPinned = false;
    if (!m_PinnedTransform) { // first call, or the ground that the object was attached to was destroyed
        const Ref<ServerPlayer> player = object->InParents<ServerPlayer>(true);
        m_PinnedTransform = New<SceneObject>((player ? player->object : object)->name + "PinObject")->transform();
    }
    m_PinnedTransform->SetParent(Root());
    m_PinnedTransform->SetPosition(Vector3(0));
    m_PinnedTransform->SetRotation(Quaternion(1, 0, 0, 0));
    m_PinnedTransform->SetLocalScale(Vector3(1));
    m_PinnedTransform->object->SetActive(false);
}

// States

Routine BasePuppetBehaviour::RespawnOnEnterCR(FSMState*)
{
    StopRigidbodies();
    m_HasJumped = m_IsLandingFinished = false;
    co_await NextFrame();
}

Routine BasePuppetBehaviour::AnimatedOnEnterCR(FSMState*) { co_await NextFrame(); }
Routine BasePuppetBehaviour::UnpinnedOnEnterCR(FSMState*) { co_await NextFrame(); }

void BasePuppetBehaviour::UnpinnedOnFixedUpdate()
{
    constexpr float leavingGround = .25f; // seconds after a jump in which the ground is still near
    if (LandsWhenNearGround && m_HasJumped && stateTime() > leavingGround && HasLandingGroundHeight())
        ChangeState(EBasePuppetState::Landing);
}

void BasePuppetBehaviour::UnpinnedOnLateUpdate() { AlignPlayerCapsuleWithRagdoll(); }

Routine BasePuppetBehaviour::HangingOnEnterCR(FSMState*)
{
    HangLimply();
    StopRigidbodies();
    co_await NextFrame();
}

void BasePuppetBehaviour::HangLimply()
{
    m_RagdollRig->pinWeight = 0;
    SetAllMuscleWeights(0, 0);
    SetMuscleGroupWeights(Group::Spine, {.1f, 1});
    SetMuscleGroupWeights(Group::Hips, {.1f, 1});
    m_RagdollRig->SetGroupWeights(Group::Head, 0, 0, 0, 1);
    constexpr size_t leftLowerArm = 8;
    Muscle& grip = m_RagdollRig->muscles.at(leftLowerArm);
    grip.muscleWeight = grip.pinWeight = grip.mappingWeight = grip.damper = 1;
    SetAnimationParameter("LeftHandClosed", true);
}

void BasePuppetBehaviour::HangingFixedUpdate()
{
    const bool isFalling = m_RagdollRig->muscles.at(0).body->Velocity().y < 0;
    if (CanLandWhenHanging && LandsWhenNearGround && m_HasJumped && isFalling && HasLandingGroundHeight())
        ChangeState(EBasePuppetState::Landing);
}

void BasePuppetBehaviour::HangingOnExit(FSMState*)
{
    TriggerAnimation("Idle");
    m_RagdollRig->pinWeight = 1;
    SetAnimationParameter("LeftHandClosed", false);
}

Routine BasePuppetBehaviour::GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup group, Vector3 force, bool stopRigidbodies,
                                                         std::string triggerAnimation)
{
    if (m_RagdollRig->Mode() == RagdollRigMode::Kinematic) {
        SetRagdollRigMode(RagdollRigMode::Active);
        TriggerAnimation("LookAround");
        SetPlayersCollision(true, true, false);
        co_await EndOfFrame();
    }
    ResetAllTriggers();
    TriggerAnimation(triggerAnimation);

    for (Group trunk : {Group::Spine, Group::Hips})
        SetMuscleGroupWeights(trunk, {1, 0});
    m_RagdollRig->SetGroupWeights(Group::Head, 0, 0, 0, 0);
    for (Group limb : {Group::Arm, Group::Hand, Group::Leg, Group::Foot})
        SetMuscleGroupWeights(limb, {.25f, 0});

    if (stopRigidbodies)
        StopRigidbodies();
    m_RagdollRig->AddImpulse(group, force);
    ChangeState(EBasePuppetState::Unpinned);
    m_HasJumped = true;
    m_IsLandingFinished = false;
    co_await Seconds(.2f);
}

Routine BasePuppetBehaviour::LandingOnEnterCR(FSMState*)
{
    const Vector3 ground = m_LastValidGroundHit.point;
    Root()->SetPosition({ground.x, ground.y, Root()->Position().z});
    Root()->SetRotation(LookRotation(-Forward, m_LastValidGroundHit.normal));
    GetPinned();

    m_RagdollRig->pinWeight = 1;
    StopRigidbodies();
    SetRagdollRigMode(RagdollRigMode::Kinematic);
    ResetAllTriggers();
    TriggerAnimation("Landing");
    m_HasJumped = false;

    for (float remaining = .25f - Time::delta; remaining > 0; remaining -= Time::delta) {
        SetAllMuscleWeights(1, 1 - remaining);
        co_await NextFrame();
    }
    SetAllMuscleWeights(1, 1);

    constexpr float up = .4f; // share of the clip after which the ape can move again
    const auto isGettingUp = [this] {
        const StateInfo state = TargetAnimator()->Current();
        return state.tag == "Landing" && state.time < up;
    };
    do
        co_await Seconds(.05f);
    while (isGettingUp());
    m_IsLandingFinished = true;
    ChangeState(EBasePuppetState::Animated);
}

void BasePuppetBehaviour::ResetAllTriggers()
{
    for (const char* name : {"Flying", "Jump", "Landing", "Idle"})
        ResetAnimationTrigger(name);
}

void BasePuppetBehaviour::OnCapsuleCollision(const Contact& contact, Ref<SceneObject>)
{
    const SceneObject& touched = *contact.collider->object;
    const Ref<BasePuppetBehaviour> other = touched.InParents<BasePuppetBehaviour>();
    if (other && other != this && touched.layer == m_PuppetSetup->PlayerCapsule->object->layer)
        OnCapsuleCollisionEvent(contact, other);
}
