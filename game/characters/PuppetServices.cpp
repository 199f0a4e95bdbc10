#include "BasePuppetBehaviour.h"
#include "engine/animation/Tween.h"
#include "engine/data/Bones.h"
#include "game/foundation/D.h"

// Services with which game code controls an ape's muscles and bodies, whatever its state.

// Muscles

const std::vector<Ref<RigidBody>>& BasePuppetBehaviour::GetMuscleBodies(Group group) const
{
    static const std::vector<Ref<RigidBody>> none;
    if (const auto found = m_MuscleBodies.find(group); found != m_MuscleBodies.end())
        return found->second;
    D::CoreError(object->name + " does not contain muscle group " + std::string(EnumValue(group).Name()));
    return none;
}

std::vector<Muscle*> BasePuppetBehaviour::GetMuscle(Group group) const
{
    std::vector<Muscle*> muscles;
    for (Muscle& muscle : m_RagdollRig->muscles)
        if (muscle.group == group)
            muscles.push_back(&muscle);
    return muscles;
}

auto BasePuppetBehaviour::GetAllMuscleGroupWeights() const -> std::map<Group, Vector2>
{
    std::map<Group, Vector2> weights;
    for (const Muscle& muscle : m_RagdollRig->muscles)
        weights.emplace(muscle.group, Vector2(muscle.muscleWeight, muscle.pinWeight));
    return weights;
}

void BasePuppetBehaviour::SetMuscleGroupWeights(Group group, Vector2 weights)
{
    m_RagdollRig->SetGroupWeights(group, weights.x, weights.y);
}

void BasePuppetBehaviour::SetBulkMuscleGroupWeights(const std::map<Group, Vector2>& weights)
{
    for (const auto& [group, weight] : weights)
        SetMuscleGroupWeights(group, weight);
}

auto BasePuppetBehaviour::GeAllBoneWeights() const -> std::map<Bone, Vector2>
{
    std::map<Bone, Vector2> weights;
    for (const auto& [bone, index] : m_MuscleBones) {
        const Muscle& muscle = m_RagdollRig->muscles[index];
        weights[bone] = {muscle.muscleWeight, muscle.pinWeight};
    }
    return weights;
}

void BasePuppetBehaviour::SetBoneWeight(Bone bone, Vector2 weights)
{
    const auto found = m_MuscleBones.find(bone);
    if (found == m_MuscleBones.end()) {
        D::CoreWarning("Trying to set muscle weight for bone " + std::string(EnumValue(bone).Name()) +
                       " but the muscle for that bone doesn't exist.");
        return;
    }
    Muscle& muscle = m_RagdollRig->muscles[found->second];
    muscle.muscleWeight = weights.x;
    muscle.pinWeight = weights.y;
}

void BasePuppetBehaviour::SetBulkBoneWeights(const std::map<Bone, Vector2>& weights)
{
    for (const auto& [bone, weight] : weights)
        SetBoneWeight(bone, weight);
}

void BasePuppetBehaviour::SetAllMuscleWeights(float muscleWeight, float pinWeight)
{
    for (Group group : {Group::Spine, Group::Hips, Group::Head, Group::Arm, Group::Hand, Group::Leg, Group::Foot})
        SetMuscleGroupWeights(group, {muscleWeight, pinWeight});
    if (pinWeight == 0)
        EnablePlayerCapsule(false);
}

void BasePuppetBehaviour::SetMasterPuppetWeights(float pinWeight, float muscleWeight)
{
    const auto set = [](float& weight, float value) {
        if (std::abs(value + 1) > 1e-5f)
            weight = Clamp01(value);
    };
    set(m_RagdollRig->pinWeight, pinWeight);
    set(m_RagdollRig->muscleWeight, muscleWeight);
}

Routine BasePuppetBehaviour::SetRagdollRigModeInstantly(RagdollRigMode mode)
{
    if (m_originalBlendTime)
        co_return;
    m_originalBlendTime = std::exchange(m_RagdollRig->blendTime, 0.f);
    SetRagdollRigMode(mode);
    co_await EndOfFrame();
    co_await EndOfFrame();
    m_RagdollRig->blendTime = *std::exchange(m_originalBlendTime, {});
}

void BasePuppetBehaviour::Squash(float amount)
{
    constexpr float seconds = .45f, swings = 8, broader = .6f;
    PunchScale(m_RagdollRig->muscles.at(0).target->transform(), {amount * broader, -amount, amount * broader}, seconds, swings)
        .SetClock(Clock::Game);
}

// Being moved

void BasePuppetBehaviour::TeleportTo(Vector3 position, const TeleportParams& params, Callback<void()> callback)
{
    m_TeleportCoroutine.Stop();
    const RoutineHandle teleport = StartRoutine(TeleportToCR(position, params, callback));
    if (teleport.IsActive()) // otherwise it has already finished, and its callback may have started another one
        m_TeleportCoroutine = teleport;
}

// Offset from the feet, where the capsule's origin is, to the pelvis. A pelvis at the origin would leave the legs in the floor.
Vector3 BasePuppetBehaviour::ToPelvis() const { return Root()->ToWorldVector(Root()->object->Get<Bones>()->skeleton->bones.at(0).offset); }

Routine BasePuppetBehaviour::TeleportToCR(Vector3 position, TeleportParams params, Callback<void()> callback)
{
    MoveRagdoll(position + (PlayerCapsuleEnabled() ? ToPelvis() : Vector3(0)) - m_RagdollRig->muscles.at(0).joint->transform().Position());
    for (const Muscle& muscle : m_RagdollRig->muscles)
        params.Apply(*muscle.body);
    if (PlayerCapsuleEnabled()) {
        m_PuppetSetup->PlayerCapsule->transform().SetPosition(position);
        params.Apply(*m_PuppetSetup->PlayerCapsule, false); // the capsule stays upright
        co_await StabilizeRagdollCR();
        co_await NextFrame();
    }
    callback();
}

void BasePuppetBehaviour::ReturnTo(const Transform& place)
{
    if (m_IsPinned)
        ResetPinObject();
    Root()->SetPosition(place.Position());
    Root()->SetRotation(place.Rotation());
    if (const Ref<RigidBody> capsule = m_PuppetSetup->PlayerCapsule)
        capsule->Stop();
    MoveRagdoll(place.Position() + ToPelvis() - m_RagdollRig->muscles.at(0).joint->transform().Position());
    StopRigidbodies();
}

void BasePuppetBehaviour::StabilizeRagdoll()
{
    if (!m_StabilizeCoroutine.IsActive())
        m_StabilizeCoroutine = StartRoutine(StabilizeRagdollCR());
}

Routine BasePuppetBehaviour::StabilizeRagdollCR()
{
    if (!m_MasterWeights) // a previous call that was stopped or is still running has already saved the real weights
        m_MasterWeights = Vector2(m_RagdollRig->pinWeight, m_RagdollRig->muscleWeight);
    m_RagdollRig->pinWeight = m_RagdollRig->muscleWeight = 0;
    co_await NextFrame();
    co_await NextFrame();
    if (const auto weights = std::exchange(m_MasterWeights, {})) {
        m_RagdollRig->pinWeight = weights->x;
        m_RagdollRig->muscleWeight = weights->y;
    }
}

void BasePuppetBehaviour::MoveRagdoll(Vector3 by)
{
    std::vector<Vector3> places; // read all positions first, because moving a body also moves its children
    for (const Muscle& muscle : m_RagdollRig->muscles)
        places.push_back(muscle.body->Position());
    for (size_t i = 0; i < places.size(); ++i)
        m_RagdollRig->muscles[i].body->SetPosition(places[i] + by);
}

void BasePuppetBehaviour::AlignPlayerCapsuleWithRagdoll()
{
    const Muscle& pelvis = m_RagdollRig->muscles.at(0);
    Root()->SetPosition(Root()->Position() + pelvis.joint->transform().Position() - pelvis.target->transform().Position());
}

void BasePuppetBehaviour::AlignRagdollWithPlayerCapsule()
{
    MoveRagdoll(m_PuppetSetup->PlayerCapsule->transform().Position() + ToPelvis() -
                m_RagdollRig->muscles.at(0).joint->transform().Position());
}

// Bodies

bool BasePuppetBehaviour::PlayerCapsuleEnabled() const { return m_PuppetSetup->PlayerCapsule && !m_PuppetSetup->PlayerCapsule->kinematic; }

void BasePuppetBehaviour::EnablePlayerCapsule(bool enable)
{
    const Ref<RigidBody> capsule = m_PuppetSetup->PlayerCapsule;
    if (!capsule)
        return;
    capsule->kinematic = !enable;
    if (const auto collider = capsule->object->Get<Collider>())
        collider->SetEnabled(enable);
    if (enable)
        capsule->SetVelocity(m_RagdollRig->muscles.at(0).body->Velocity());
}

void BasePuppetBehaviour::StopRigidbodies()
{
    for (const Ref<RigidBody>& body : m_RagdollRigidbodies)
        body->Stop();
}

void BasePuppetBehaviour::MultiplyRigidbodyVelocities(Vector3 scale)
{
    for (const Ref<RigidBody>& body : m_RagdollRigidbodies)
        body->SetVelocity(body->Velocity() * scale);
}

void BasePuppetBehaviour::AddVelocity(Vector3 change)
{
    for (const Ref<RigidBody>& body : m_RagdollRigidbodies)
        body->AddForce(change, ForceMode::VelocityChange);
}

void BasePuppetBehaviour::SetLegsWeight(float upperLegWeight, float lowerLegWeight)
{
    for (const Muscle* muscle : GetMuscle(Group::Leg)) {
        const std::string name = LowerCase(muscle->target->name);
        if (name.find("lower") != name.npos)
            muscle->body->mass = lowerLegWeight;
        else if (name.find("upper") != name.npos)
            muscle->body->mass = upperLegWeight;
    }
}

void BasePuppetBehaviour::SetPlayersCollision(bool on, bool affectRagdoll, bool affectCapsule)
{
    const int players = Layer(on ? "GamePlayer" : "NoPlayerCollision"), limbs = Layer("GroundOnlyCollision"); // limbs touch no players
    if (affectRagdoll)
        SetLayerForMuscles({{Group::Hips, players},
                            {Group::Spine, players},
                            {Group::Head, players},
                            {Group::Tail, players},
                            {Group::Prop, players},
                            {Group::Arm, limbs},
                            {Group::Hand, limbs},
                            {Group::Leg, limbs},
                            {Group::Foot, limbs}});
    if (affectCapsule)
        m_PuppetSetup->PlayerCapsule->object->layer = players;
}

void BasePuppetBehaviour::SetLayerForMuscles(const std::map<Group, int>& layers)
{
    for (const Muscle& muscle : m_RagdollRig->muscles)
        if (const auto found = layers.find(muscle.group); found != layers.end())
            muscle.joint->layer = found->second;
}

void BasePuppetBehaviour::SetRagdollLayer(int layer)
{
    for (const Muscle& muscle : m_RagdollRig->muscles)
        muscle.joint->layer = layer;
}

void BasePuppetBehaviour::IgnoreCollisionByGroup(Collider& collider, Group group, bool ignore)
{
    for (const Muscle* muscle : GetMuscle(group))
        Physics::IgnorePair(collider, *muscle->colliders.at(0), ignore);
}

void BasePuppetBehaviour::SetPhysicMaterial(Ref<::PhysicsMaterial> material)
{
    m_PhysicMaterial = material;
    for (const Muscle& muscle : m_RagdollRig->muscles)
        muscle.joint->Get<Collider>()->material = material;
}
