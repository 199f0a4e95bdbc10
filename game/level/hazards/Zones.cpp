#include "Zones.h"
#include "game/characters/AvatarCustomizeProps.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(GenericForceApplier)
REGISTER(GenericTimedForceApplier)
REGISTER(CyclingForceApplier)
REGISTER(FastTrack, SetCanBoost)
REGISTER(PlayerRespawnTrigger)
REGISTER(RespawnTrigger)

// Pushes

void GenericForceApplier::ProcessCollision(Collider& other)
{
    const Ref<RigidBody> body = other.Body();
    if (body && LayerFilter.Has(other.object->layer))
        ProcessCollision(*body);
}

void GenericForceApplier::ProcessCollision(RigidBody& body)
{
    Vector3 force = scaleForceWithMass ? AppliedForce * body.mass : AppliedForce;
    if (forceInLocalSpace)
        force = transform().ToWorldVector(force);
    if (m_StopBeforeApplying)
        body.SetVelocity({});
    body.AddForce(force, forceMode);
}

void GenericForceApplier::OnTriggerStay(Collider& other)
{
    const bool isNew = m_InTriggerColliders.insert(other).second;
    if (isNew || !applyOncePerEnter)
        ProcessCollision(other);
}

void GenericTimedForceApplier::OnTriggerEnter(Collider& other)
{
    ProcessCollision(other);
    m_TimeOfEntry = Time::game;
}

void GenericTimedForceApplier::OnTriggerStay(Collider& other)
{
    if (Time::game - m_TimeOfEntry < MaxTimeInTrigger)
        ProcessCollision(other);
}

void CyclingForceApplier::OnCreate()
{
    GenericTimedForceApplier::OnCreate();
    m_Trigger = object->Get<Collider>();
    m_Animator = object->InParents<Animator>();
    if (m_Animator)
        m_particles = m_Animator->object->InChildren<ParticleSystem>();
}

void CyclingForceApplier::OnEnable()
{
    GenericTimedForceApplier::OnEnable();
    m_ChangesAt = Time::game + m_CycleInterval;
}

void CyclingForceApplier::OnPhysicsStep()
{
    GenericTimedForceApplier::OnPhysicsStep();
    if (!m_ShouldCycleApplier || Time::game < m_ChangesAt)
        return;
    m_ChangesAt = Time::game + m_CycleInterval;
    m_Blows = !m_Blows;
    Blow(m_Blows);
}

void CyclingForceApplier::Blow(bool on)
{
    if (m_Animator)
        m_Animator->SetEnabled(on);
    if (m_Trigger)
        m_Trigger->SetEnabled(on);
    if (m_particles && on)
        m_particles->Play();
    else if (m_particles)
        m_particles->Stop();
}

void FastTrack::SetCanBoost(bool canBoost)
{
    m_CanBoost = canBoost;
    if (m_ActiveVisuals)
        m_ActiveVisuals->SetActive(canBoost);
}

void FastTrack::OnTriggerStay(Collider& other)
{
    const Ref<RigidBody> body = other.object->Get<RigidBody>();
    if (m_CanBoost && body && other.object->layer == Layer("GamePlayer"))
        body->AddForce(transform().Forward() * m_BoostMagnitude);
}

// Respawning

void PlayerRespawnTrigger::OnTriggerStay(Collider& other)
{
    const Ref<ServerPlayer> player = other.trigger ? nullptr : other.object->InParents<ServerPlayer>();
    if (player && !player->IsInState(ServerPlayer::EState::RESPAWN))
        player->Respawn();
}

void RespawnTrigger::OnTriggerEnter(Collider& other)
{
    const bool isHead = other.object->name == AvatarSkeletonInfo::GetBoneName(AvatarSkeletonInfo::SkeletonBones::HEAD);
    if (const Ref<ServerPlayer> player = isHead ? other.object->InParents<ServerPlayer>() : nullptr)
        player->Respawn();
}
