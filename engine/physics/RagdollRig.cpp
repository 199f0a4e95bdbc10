#include "RigState.h"
#include "TurnSpring.h"
#include <btBulletDynamicsCommon.h>

namespace engine {
static constexpr float muscleFrequency = 120; // radians a second at full weight
static constexpr float jointFriction = 5;     // of the speed between two limbs, a second; limp apes come to lie still by it
static constexpr float placement = 1;         // metres: a root that moves further at once was put there
static constexpr float farthestBlend = 3;     // metres: beyond it the picture jumps too

REGISTER(RagdollRig)

RagdollRig::RagdollRig() : m_State(std::make_unique<RigState>(*this)) {}
RagdollRig::~RagdollRig() { std::erase(World::Get().rigs, this); }

void RagdollRig::OnEnable()
{
    World& world = World::Get();
    world.rigs.push_back(this);
    world.SettleAnew();
}

void RagdollRig::OnDisable()
{
    m_State->Leave();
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
    m_State->Settle();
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

// Shared by all bodies: on one alone the same push would whip the limbs about.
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

void RagdollRig::OnAfterFrame() { m_State->Show(); }

void RagdollRig::TakeOff()
{
    for (RagdollRig* rig : World::Get().rigs)
        rig->m_State->TakeOff();
}

RigState::RigState(RagdollRig& rig) : rig(rig) {}
RigState::~RigState() = default;

BodyPose RigState::RootPose() const
{
    const Transform* root = rig.targetRoot.Get();
    return root ? BodyPose{root->Position(), root->Rotation()} : m_LastRoot;
}

void RigState::Loosen(Limb& limb)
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

void RigState::Adopt()
{
    if (IsUpToDate())
        return;
    World& world = World::Get();
    std::vector<Limb> old = std::move(m_Limbs);
    for (Limb& limb : old)
        Loosen(limb);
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
            limb.target = RootPose().Inverse() * BodyPose{bone.Position(), bone.Rotation()};
        }
        limb.muscle = &muscle;
        limb.body = body;
        limb.parent = -1;
        limb.link = nullptr;
        world.SetFamily(*body, rig.id);
        const Ref<Joint> joint = body->sceneObject.Get<Joint>();
        for (size_t i = 0; joint && joint->connectedBody && i + 1 < m_Limbs.size(); ++i)
            if (m_Limbs[i].muscle->body == joint->connectedBody) {
                limb.parent = i;
                limb.link = &World::StateOf(*joint);
                limb.link->isGuided = true;
            }
    }
    Settle();
}

void RigState::Forget(BodyState& body)
{
    if (m_Root == &body)
        m_Root = nullptr;
    for (Limb& limb : m_Limbs)
        if (limb.body == &body || (limb.parent >= 0 && m_Limbs[limb.parent].body == &body))
            Loosen(limb);
    if (std::erase_if(m_Limbs, [&](const Limb& limb) { return limb.body == &body; }))
        for (Limb& limb : m_Limbs)
            limb.parent = -1; // until they are adopted anew
}

void RigState::Leave()
{
    TakeOff();
    for (Limb& limb : m_Limbs) {
        Loosen(limb);
        limb.body->isGuided = limb.body->isUntouchable = false;
        if (limb.link)
            limb.link->isGuided = false;
    }
    m_Limbs.clear();
    m_IsBlendDue = false;
}

void RigState::Settle()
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
            Loosen(limb);
            if (limb.link)
                limb.link->isLoose = true;
        }
        if (isActive && wasGuided) { // the only way in which a body leaves it with its speed
            body.SetVelocity(velocity);
            body.SetSpin(spin);
        } else if (!isActive && !wasGuided) {
            body.now = body.before = body.stepped = root * limb.target;
            world.Place(body);
        }
    }
}

// Steps

void RigState::Place()
{
    World& world = World::Get();
    const BodyPose root = RootPose();
    const BodyPose moved = root * m_LastRoot.Inverse();
    const bool isPlaced = glm::distance(root.position, m_LastRoot.position) > placement;
    m_RootVelocity = m_RootSpin = Vector3(0);
    if (!m_Root && !isPlaced)
        m_RootVelocity = (root.position - m_LastRoot.position) / Time::step;
    m_RootOnBody = m_Root ? m_Root->now.Inverse() * root : BodyPose();

    for (Limb& limb : m_Limbs) {
        BodyState& body = *limb.body;
        limb.pin = Clamp01(rig.pinWeight * limb.muscle->pinWeight);
        limb.strength = Clamp01(rig.muscleWeight * limb.muscle->muscleWeight);
        const BodyPose goal = root * limb.target;
        if (!IsActive()) {
            body.now = goal;
            world.Place(body);
            continue;
        }
        if (root == m_LastRoot || limb.pin == 0)
            continue;
        // The root was put elsewhere: what is pinned goes along, unless it has been moved already.
        BodyPose along = moved * body.now;
        const auto error = [&](const BodyPose& pose) {
            return glm::distance(pose.position, goal.position) + 1 - std::abs(glm::dot(pose.rotation, goal.rotation));
        };
        if (error(along) >= error(body.now))
            continue;
        const float share = isPlaced ? 1 : limb.pin * limb.pin;
        along = {Lerp(body.now.position, along.position, share), Slerp(body.now.rotation, glm::normalize(along.rotation), share)};
        const BodyPose shift = along * body.now.Inverse();
        body.before = shift * body.before;
        body.now = along;
        world.Place(body);
    }
}

static Vector3 TurnVector(Quaternion turn) // its axis, as long as its angle in radians
{
    if (turn.w < 0)
        turn = -turn;
    const Vector3 axis(turn.x, turn.y, turn.z);
    const float sine = glm::length(axis);
    return sine > 1e-8f ? axis * (2 * std::atan2(sine, turn.w) / sine) : axis * 2.f;
}
static Quaternion TurnBy(Vector3 vector)
{
    const float angle = glm::length(vector);
    return angle > 1e-8f ? glm::angleAxis(angle, vector / angle) : Quaternion(1, 0, 0, 0);
}

void RigState::Aim()
{
    if (!IsActive())
        return;
    constexpr float step = Time::step;
    const BodyPose root = RootPose();
    Vector3 center = root.position;
    if (m_Root) {
        const btRigidBody& object = *m_Root->object;
        center = m_Root->now * m_Root->core.position;
        m_RootVelocity = m_Root->Velocity() + FromBullet(object.getTotalForce()) * (object.getInvMass() * step);
        m_RootSpin = m_Root->Spin();
    }
    const Quaternion turn = TurnBy(m_RootSpin * step);
    m_Foreseen = {center + m_RootVelocity * step + turn * (root.position - center), glm::normalize(turn * root.rotation)};

    for (Limb& limb : m_Limbs) {
        BodyState& body = *limb.body;
        btRigidBody& object = *body.object;
        limb.correction = limb.spinCorrection = Vector3(0);
        if (limb.pin > 0) {
            // Each step takes away this share of what is wrong in speed and place.
            const float share = limb.pin * limb.pin, turnShare = share * limb.strength * limb.strength;
            const BodyPose goal = m_Foreseen * limb.target;
            const Vector3 at = body.now * body.core.position, goalAt = goal * body.core.position;
            const Vector3 wanted = m_RootVelocity + glm::cross(m_RootSpin, goalAt - center) + root.rotation * limb.targetVelocity;
            Vector3 velocity = body.Velocity(), spin = body.Spin();
            velocity += (wanted - velocity) * share;
            spin += (m_RootSpin + root.rotation * limb.targetSpin - spin) * turnShare;
            limb.correction = (goalAt - at - velocity * step) * (share / step);
            const Quaternion turned = TurnBy(spin * step) * body.now.rotation;
            limb.spinCorrection = TurnVector(goal.rotation * glm::conjugate(turned)) * (turnShare / step);
            body.Wake();
            body.SetVelocity(velocity + limb.correction);
            body.SetSpin(spin + limb.spinCorrection);
            const btVector3 forces = object.getTotalForce() * (1 - limb.pin);
            object.clearForces();
            object.applyCentralForce(forces);
        }
        limb.aimedVelocity = body.Velocity();
        limb.aimedSpin = body.Spin();
        if (limb.parent < 0)
            continue;

        // Between two that are fully pinned a joint would only fight the pose.
        const Limb& parent = m_Limbs[limb.parent];
        const bool isFree = limb.pin < 1 || parent.pin < 1;
        if (limb.link) {
            limb.link->isLoose = !isFree;
            limb.link->isUnlimited = limb.pin > 0 || parent.pin > 0;
        }
        if (!isFree) {
            Loosen(limb);
            continue;
        }
        if (!limb.spring) {
            limb.spring = MakeTurnSpring(*parent.body, body);
            World::Get().Bullet().addConstraint(limb.spring.get());
        }
        const Quaternion goal = parent.body->now.rotation * glm::conjugate(parent.target.rotation) * limb.target.rotation;
        AimAsMuscle(*limb.spring, TurnVector(goal * glm::conjugate(body.now.rotation)), muscleFrequency * limb.strength,
                    jointFriction * std::max(0.f, limb.muscle->damper));
    }
    World::Get().SyncLinks();
}

// What made up for a wrong place is no speed to keep, as far as nothing has stopped it.
static Vector3 Without(Vector3 velocity, Vector3 aimed, Vector3 correction)
{
    const float length = glm::length(correction);
    if (length < 1e-6f)
        return velocity;
    const Vector3 way = correction / length;
    const float lost = std::clamp(-glm::dot(velocity - aimed, way), 0.f, length);
    return velocity - way * (length - lost);
}

void RigState::Follow()
{
    World& world = World::Get();
    const BodyPose root = m_Root ? m_Root->now * m_RootOnBody : RootPose();
    const BodyPose moved = root * m_Foreseen.Inverse();
    for (Limb& limb : m_Limbs) {
        BodyState& body = *limb.body;
        if (!IsActive()) {
            body.before = body.now;
            body.now = root * limb.target;
            world.Place(body);
        } else if (limb.pin > 0) {
            body.SetVelocity(Without(body.Velocity(), limb.aimedVelocity, limb.correction));
            body.SetSpin(Without(body.Spin(), limb.aimedSpin, limb.spinCorrection));
            const float share = limb.pin * limb.pin;
            const BodyPose along = moved * body.now;
            body.now = {Lerp(body.now.position, along.position, share), Slerp(body.now.rotation, glm::normalize(along.rotation), share)};
            world.Place(body);
        }
    }
    m_LastRoot = root;
}

// Frames

void RigState::TakeTargets()
{
    const BodyPose back = RootPose().Inverse();
    for (Limb& limb : m_Limbs) {
        const Transform& bone = limb.muscle->target->transform();
        const BodyPose target = back * BodyPose{bone.Position(), bone.Rotation()};
        if (Time::delta > 0) {
            limb.targetVelocity = (target.position - limb.target.position) / Time::delta;
            limb.targetSpin = TurnVector(target.rotation * glm::conjugate(limb.target.rotation)) / Time::delta;
        }
        limb.target = {target.position, glm::normalize(target.rotation)};
    }
}

void RigState::TakeOff()
{
    if (!std::exchange(m_IsMapped, false))
        return;
    for (Limb& limb : m_Limbs)
        if (limb.muscle->target) {
            Transform& bone = limb.muscle->target->transform();
            bone.SetLocalRotation(limb.animatedRotation);
            if (&limb == &m_Limbs[0])
                bone.SetLocalPosition(limb.animatedPosition);
        }
}

void RigState::Show()
{
    World& world = World::Get();
    world.Sync();
    if (m_Limbs.empty())
        return;
    TakeTargets();
    m_IsMapped = true;

    // Out of the simulation the picture passes from how the body lay to how it stands, against the root. Into it there is nothing to pass:
    // the bodies begin as they were seen.
    const BodyPose root = RootPose();
    if (std::exchange(m_IsBlendDue, false)) {
        const BodyPose lay = root.Inverse() * m_ShownPelvis;
        m_BlendLeft = glm::length(lay.position) < farthestBlend ? rig.blendTime : 0;
        for (Limb& limb : m_Limbs)
            limb.left = limb.shown;
        m_LeftPelvis = lay;
    }
    const float left = rig.blendTime > 0 ? Clamp01(m_BlendLeft / rig.blendTime) : 0, part = left * left * (3 - 2 * left);
    m_BlendLeft = std::max(0.f, m_BlendLeft - Time::delta);

    for (Limb& limb : m_Limbs) {
        const bool isPelvis = &limb == &m_Limbs[0];
        Transform& bone = limb.muscle->target->transform();
        limb.animatedRotation = bone.LocalRotation();
        limb.animatedPosition = bone.LocalPosition();
        const float mapping = IsActive() ? Clamp01(limb.muscle->mappingWeight) : 0;
        const BodyPose body = world.ShownPose(*limb.body);
        if (mapping > 0) {
            if (isPelvis)
                bone.SetPosition(Lerp(bone.Position(), body.position, mapping));
            bone.SetRotation(Slerp(bone.Rotation(), body.rotation, mapping));
        }
        if (part > 0 && isPelvis) {
            const BodyPose lay = root * m_LeftPelvis;
            bone.SetPosition(Lerp(bone.Position(), lay.position, part));
            bone.SetRotation(Slerp(bone.Rotation(), lay.rotation, part));
        } else if (part > 0)
            bone.SetLocalRotation(Slerp(bone.LocalRotation(), limb.left, part));
        limb.shown = bone.LocalRotation();
        if (isPelvis)
            m_ShownPelvis = {bone.Position(), bone.Rotation()};
    }

    for (size_t i = 0; i < rig.m_Joints.size() && i < rig.m_Bones.size(); ++i)
        if (Transform* joint = rig.m_Joints[i].Get(), *bone = rig.m_Bones[i].Get(); joint && bone) {
            joint->SetPosition(bone->Position());
            joint->SetRotation(bone->Rotation());
        }
    for (Limb& limb : m_Limbs)
        world.Remember(*limb.body);
}
}
