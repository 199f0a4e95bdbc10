#include "RunJumpTimedForceApplier.h"

REGISTER(RunJumpTimedForceApplier)

void RunJumpTimedForceApplier::OnPhysicsStep()
{
    CyclingForceApplier::OnPhysicsStep();
    for (const auto& [player, until] : std::map(m_Players))
        if (player && Time::game >= until)
            ResetFlag(*player);
}

void RunJumpTimedForceApplier::OnDisable() { LetAllGo(); }

void RunJumpTimedForceApplier::Blow(bool on)
{
    CyclingForceApplier::Blow(on);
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
        CyclingForceApplier::OnTriggerEnter(other);
}

void RunJumpTimedForceApplier::OnTriggerStay(Collider& other)
{
    const Ref<HoldJumpPlayer> player = RunnerOf(*other.object);
    if (!player || m_Players.contains(player) || player->IsInState(ServerPlayer::EState::RESULT))
        return;
    ProcessCollision(*player->MovableRoot());
    ChangeState(*player);
}

void RunJumpTimedForceApplier::OnTriggerExit(Collider& other)
{
    constexpr float holdsFor = 1; // seconds
    if (other.object->tag != "Player")
        return CyclingForceApplier::OnTriggerExit(other);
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
