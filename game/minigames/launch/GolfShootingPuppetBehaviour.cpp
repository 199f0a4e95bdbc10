#include "GolfShootingPuppetBehaviour.h"
#include "engine/render/Camera.h"
#include "game/framework/contacts/CollisionEventSender.h"

REGISTER(GolfShootingPuppetBehaviour)

void GolfShootingPuppetBehaviour::OnCreate()
{
    BasePuppetBehaviour::OnCreate();
    for (Group trunk : {Group::Hips, Group::Spine, Group::Head})
        for (const Muscle* muscle : GetMuscle(trunk))
            muscle->joint->Add<CollisionEventSender>()->CollisionEnterEvent.Add(this, &GolfShootingPuppetBehaviour::OnBumped);
    EnablePlayerCapsule(false); // nothing can push the ape off its position
    SetRagdollRigMode(RagdollRigMode::Kinematic);
    ChangeState(EBasePuppetState::Animated);
}

void GolfShootingPuppetBehaviour::OnAfterFrame()
{
    BasePuppetBehaviour::OnAfterFrame();
    Transform& pelvis = Pelvis()->transform();
    const Vector3 place = pelvis.Position();
    if (Rig()->Mode() == RagdollRigMode::Active && place.z != 0)
        pelvis.SetPosition({place.x, place.y, 0});
    Rig()->shownRotation = TurnToViewer();
    if (Face)
        Face->turned = Rig()->shownRotation;
}

// Extra rotation of the visible ape: a tumbling ape shows its front, and is upside down for a shorter time than its physics bodies, which
// are not affected.
Quaternion GolfShootingPuppetBehaviour::TurnToViewer()
{
    constexpr float hurries = .6f, quick = 5, turns = 900; // share of its lean that is hidden; blend weight per second; degrees per second
    const bool flies = IsInState(EBasePuppetState::Unpinned) && Rig()->Mode() == RagdollRigMode::Active;
    m_Shows = MoveTowards(m_Shows, flies ? 1.f : 0.f, quick * Time::delta);
    const Ref<Camera> camera = Camera::Main();
    if (m_Shows == 0 || !camera) {
        m_Turn = 0;
        return {1, 0, 0, 0};
    }
    const Quaternion lies = Pelvis()->Rotation();
    const Vector3 head = lies * Up;
    const Quaternion upright = AngleAxis(glm::degrees(hurries * m_Shows * head.x), Forward);
    const Vector3 spine = upright * head, belly = upright * lies * Forward;
    const Vector3 eye = Normalize(camera->transform().Position() - Pelvis()->Position());
    const float aside = glm::degrees(std::atan2(glm::dot(glm::cross(belly, eye), spine), glm::dot(belly, eye)));
    const float most = turns * Time::delta;
    m_Turn += std::clamp(DeltaAngle(m_Turn, aside), -most, most);
    return AngleAxis(m_Turn * m_Shows, spine) * upright;
}

void GolfShootingPuppetBehaviour::ShootCharacter(Vector3 force, bool stopRigidbodies)
{
    StartRoutine(GiveImpulsToMuslesByGroupCR(Group::Spine, force, stopRigidbodies, "Flying"));
}

Routine GolfShootingPuppetBehaviour::GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup group, Vector3 force, bool stopRigidbodies,
                                                                 std::string triggerAnimation)
{
    ResetPinObject();
    m_IsCurledUp = false;
    m_IsLandingFinished = false; // set immediately, because the player may query it in this frame
    co_await BasePuppetBehaviour::GiveImpulsToMuslesByGroupCR(group, force, stopRigidbodies, std::move(triggerAnimation));
}

void GolfShootingPuppetBehaviour::LandAt(Vector3 place)
{
    constexpr float around = .3f; // metres
    RayHit ground;
    const Vector3 above{place.x, place.y + around, 0};
    if (!Physics::CastRay(above, -Up, ground, 2 * around, PuppetSetup()->GroundLayerMask, Triggers::Ignore))
        return;
    m_LastValidGroundHit = ground;
    ChangeState(EBasePuppetState::Landing);
}

// Stiffens the limbs. Loose limbs drag, and the ape would slide like a fish.
void GolfShootingPuppetBehaviour::CurlUp()
{
    m_IsCurledUp = true;
    TriggerAnimation("Rolling");
    for (Group group : {Group::Head, Group::Arm, Group::Hand, Group::Leg, Group::Foot})
        SetMuscleGroupWeights(group, {1, 0});
}

void GolfShootingPuppetBehaviour::OnBumped(const Contact& contact, Ref<SceneObject>)
{
    if (IsInState(EBasePuppetState::Unpinned))
        BumpedEvent(contact);
}

Routine GolfShootingPuppetBehaviour::RespawnOnEnterCR(FSMState* from)
{
    SetRagdollRigMode(RagdollRigMode::Kinematic);
    EnablePlayerCapsule(false);
    TriggerAnimation("Idle");
    Rig()->pinWeight = 1;
    SetAllMuscleWeights(1, 1);
    Root()->SetPosition(transform().Position());
    Root()->SetRotation(transform().Rotation());
    co_await BasePuppetBehaviour::RespawnOnEnterCR(from);
    ChangeState(EBasePuppetState::Animated);
}

// After a weak shot, the ape stays close to the ground for long, so it can land only while it falls.
void GolfShootingPuppetBehaviour::UnpinnedOnFixedUpdate()
{
    if (Pelvis()->Velocity().y < 0)
        BasePuppetBehaviour::UnpinnedOnFixedUpdate();
}
