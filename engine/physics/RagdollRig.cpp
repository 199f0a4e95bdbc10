#include "AngularSpring.h"
#include "RigState.h"
#include <btBulletDynamicsCommon.h>

namespace engine {
REGISTER(RagdollRig)

RagdollRig::RagdollRig() : m_State(std::make_unique<RigState>(*this)) {}
RagdollRig::~RagdollRig() { std::erase(World::Get().rigs, this); }

void RagdollRig::OnEnable()
{
    // Scale the rig to the size of the animated bones. Its bodies are enabled after it, and use this scale.
    if (const Vector3 size = transform().WorldScale(); targetRoot && HasChanged(targetRoot->WorldScale(), size))
        transform().SetLocalScale(transform().LocalScale() * targetRoot->WorldScale() / glm::max(glm::abs(size), Vector3(1e-6f)));
    World& world = World::Get();
    world.rigs.push_back(this);
    world.InvalidateHierarchy();
}

void RagdollRig::OnDisable()
{
    m_State->Release();
    std::erase(World::Get().rigs, this);
}

void RagdollRig::SetMode(RagdollRigMode mode)
{
    if (mode == m_Mode)
        return;
    const bool wasActive = std::exchange(m_Mode, mode) == RagdollRigMode::Active;
    if (!IsActiveAndEnabled())
        return;
    m_State->m_IsBlendDue = wasActive;
    World::Get().Sync();
    m_State->ApplyMode();
}

void RagdollRig::SetGroupWeights(RagdollMuscleGroup group, float muscle, float pin, float mapping, float damper)
{
    for (Muscle& one : muscles)
        if (one.group == group) {
            one.muscleWeight = muscle;
            one.pinWeight = pin;
            one.mappingWeight = mapping;
            one.damper = damper;
        }
}

// Distributes the impulse over all bodies. On a single one, it would whip the limbs around.
void RagdollRig::AddImpulse(RagdollMuscleGroup group, Vector3 impulse)
{
    float mass = 0;
    int pushed = 0;
    for (const Muscle& muscle : muscles)
        if (muscle.body) {
            mass += muscle.body->mass;
            pushed += muscle.group == group;
        }
    if (mass <= 0 || pushed == 0)
        return;
    for (const Muscle& muscle : muscles)
        if (muscle.body)
            muscle.body->AddForce(impulse * (pushed / mass), ForceMode::VelocityChange);
}

void RagdollRig::OnAfterFrame() { m_State->ShowPose(); }
void RagdollRig::MoveJointsToBones() { m_State->MoveJointsToBones(); }

void RagdollRig::RestoreAnimatedPose()
{
    for (RagdollRig* rig : World::Get().rigs)
        rig->m_State->RestoreAnimatedPose();
}

RigState::RigState(RagdollRig& rig) : rig(rig) {}
RigState::~RigState() = default;

BodyPose RigState::RootPose() const
{
    const Transform* root = rig.targetRoot.Get();
    return root ? BodyPose{root->Position(), root->Rotation()} : m_LastRoot;
}

void RigState::RemoveSpring(Limb& limb)
{
    if (limb.spring)
        World::Get().Bullet().removeConstraint(limb.spring.get());
    limb.spring = nullptr;
}

bool RigState::IsUpToDate() const
{
    if (m_Root != (rig.targetRoot ? World::BodyOf(*rig.targetRoot->object) : nullptr))
        return false;
    size_t next = 0;
    for (const Muscle& muscle : rig.muscles)
        if (muscle.body && World::StateOf(*muscle.body).object && muscle.target)
            if (next == m_Limbs.size() || m_Limbs[next].muscle != &muscle || m_Limbs[next++].body != &World::StateOf(*muscle.body))
                return false;
    return next == m_Limbs.size();
}

void RigState::FindBodies()
{
    if (IsUpToDate())
        return;
    World& world = World::Get();
    std::vector<Limb> old = std::move(m_Limbs);
    for (Limb& limb : old)
        RemoveSpring(limb);
    m_Limbs.clear();
    m_Root = rig.targetRoot ? World::BodyOf(*rig.targetRoot->object) : nullptr;
    if (m_Root)
        world.SetFamily(*m_Root, rig.id);
    if (old.empty())
        m_LastRoot = RootPose();
    for (Muscle& muscle : rig.muscles) {
        BodyState* body = muscle.body ? &World::StateOf(*muscle.body) : nullptr;
        if (!body || !body->object || !muscle.target)
            continue;
        Limb& limb = m_Limbs.emplace_back();
        const auto known = std::find_if(old.begin(), old.end(), [&](const Limb& one) { return one.body == body; });
        if (known != old.end())
            limb = std::move(*known);
        else {
            const Transform& bone = muscle.target->transform();
            const BodyPose place{bone.Position(), bone.Rotation()};
            limb.target = RootPose().Inverse() * place;
            world.ReadTransform(*body); // otherwise a position written to its object meanwhile would be applied later
            body->now = body->before = body->lastStepped = place;
            world.UpdatePose(*body);
        }
        limb.muscle = &muscle;
        limb.body = body;
        limb.parent = -1;
        limb.joint = nullptr;
        world.SetFamily(*body, rig.id);
        const Ref<Joint> joint = body->sceneObject.Get<Joint>();
        for (size_t i = 0; joint && joint->connectedBody && i + 1 < m_Limbs.size(); ++i)
            if (m_Limbs[i].muscle->body == joint->connectedBody) {
                limb.parent = i;
                limb.joint = joint;
                World::StateOf(*joint).isGuided = true;
            }
    }
    ApplyMode();
}

void RigState::Forget(BodyState& body)
{
    if (m_Root == &body)
        m_Root = nullptr;
    for (Limb& limb : m_Limbs)
        if (limb.body == &body || (limb.parent >= 0 && m_Limbs[limb.parent].body == &body))
            RemoveSpring(limb);
    if (std::erase_if(m_Limbs, [&](const Limb& limb) { return limb.body == &body; }))
        for (Limb& limb : m_Limbs)
            limb.parent = -1; // until FindBodies finds the parents again
}

void RigState::Release()
{
    RestoreAnimatedPose();
    for (Limb& limb : m_Limbs) {
        RemoveSpring(limb);
        limb.body->isGuided = limb.body->isUntouchable = false;
        if (limb.joint)
            World::StateOf(*limb.joint).isGuided = false;
    }
    m_Limbs.clear();
    m_IsBlendDue = false;
}

void RigState::ApplyMode()
{
    World& world = World::Get();
    const bool isActive = IsActive();
    const BodyPose root = RootPose();
    for (Limb& limb : m_Limbs) {
        BodyState& body = *limb.body;
        const Vector3 velocity = body.Velocity(), spin = body.Spin();
        const bool wasGuided = std::exchange(body.isGuided, !isActive);
        body.component->kinematic = !isActive;
        world.SetUntouchable(body, rig.m_Mode == RagdollRigMode::Disabled);
        world.SyncFor(body);
        if (!isActive) {
            RemoveSpring(limb);
            if (limb.joint)
                World::StateOf(*limb.joint).isLoose = true;
        }
        if (isActive && wasGuided) { // other bodies lose their velocity when they become dynamic, but a thrown ape's limbs keep it
            body.SetVelocity(velocity);
            body.SetSpin(spin);
        } else if (!isActive && !wasGuided) {
            body.now = body.before = body.lastStepped = root * limb.target;
            world.UpdatePose(body);
        }
    }
}
}
