#include "RunJumpTimedForceApplier.h"

REGISTER(RunJumpTimedForceApplier)

void RunJumpTimedForceApplier::OnCreate()
{
    GenericTimedForceApplier::OnCreate();
    m_Trigger = object->Get<Collider>();
    m_Animator = object->InParents<Animator>();
    if (m_Animator)
        m_particles = m_Animator->object->InChildren<ParticleSystem>();
}

void RunJumpTimedForceApplier::OnEnable()
{
    GenericTimedForceApplier::OnEnable();
    m_ChangesAt = Time::game + m_CycleInterval;
}

void RunJumpTimedForceApplier::OnPhysicsStep()
{
    GenericTimedForceApplier::OnPhysicsStep();
    if (m_ShouldCycleApplier && Time::game >= m_ChangesAt) {
        m_ChangesAt = Time::game + m_CycleInterval;
        Blow(!m_Blows);
    }
    for (const auto& [player, until] : std::map(m_Players))
        if (player && Time::game >= until)
            ResetFlag(*player);
}

void RunJumpTimedForceApplier::OnDisable() { LetAllGo(); }

void RunJumpTimedForceApplier::Blow(bool on)
{
    m_Blows = on;
    if (m_Animator)
        m_Animator->SetEnabled(on);
    if (m_Trigger)
        m_Trigger->SetEnabled(on);
    if (m_particles && on)
        m_particles->Play();
    else if (m_particles)
        m_particles->Stop();
    if (!on)
        LetAllGo();
}

void RunJumpTimedForceApplier::LetAllGo()
{
    for (const auto& [player, until] : std::exchange(m_Players, {}))
        if (player)
            player->IsInModifier = false;
}

void RunJumpTimedForceApplier::OnTriggerEnter(Collider& other)
{
    if (other.object->tag == "Player")
        OnTriggerStay(other);
    else
        GenericTimedForceApplier::OnTriggerEnter(other);
}

void RunJumpTimedForceApplier::OnTriggerStay(Collider& other)
{
    const Ref<HoldJumpPlayer> player = other.object->tag == "Player" ? other.object->InParents<HoldJumpPlayer>() : nullptr;
    if (!player || m_Players.contains(player))
        return;
    ProcessCollision(*player->MovableRoot());
    ChangeState(*player);
}

void RunJumpTimedForceApplier::OnTriggerExit(Collider& other)
{
    constexpr float holdsFor = 1; // seconds
    if (other.object->tag != "Player")
        return GenericTimedForceApplier::OnTriggerExit(other);
    if (const auto held = m_Players.find(other.object->InParents<HoldJumpPlayer>()); held != m_Players.end())
        held->second = Time::game + holdsFor;
}

void RunJumpTimedForceApplier::ChangeState(HoldJumpPlayer& player)
{
    if (player.IsInState(HoldJumpPlayer::IN_MODIFIER))
        return;
    player.ChangeState(HoldJumpPlayer::IN_MODIFIER);
    m_Players[player] = Infinity;
    if (m_ChangeDirectionOnEnter)
        player.ChangeDirection(false);
}

void RunJumpTimedForceApplier::ResetFlag(HoldJumpPlayer& player)
{
    player.IsInModifier = false;
    m_Players.erase(player);
}
