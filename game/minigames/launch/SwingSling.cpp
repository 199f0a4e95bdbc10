#include "SwingSling.h"
#include "game/foundation/D.h"
#include "SwingPlayer.h"
#include "SwingRope.h"

REGISTER(SwingSling)
REGISTER(PlayerColliderAttachedToSlingCondition)

Ref<SwingRope> SwingSling::RopeOf(const SwingPlayer& player) const
{
    const auto found = m_Ropes.find(player.PlayerID);
    return found == m_Ropes.end() ? nullptr : found->second;
}

void SwingSling::AttachPlayer(SwingPlayer& player, bool useFakeRope, bool rotateDefaultDirection)
{
    if (HasPlayer(player))
        return;
    const Ref<SwingRope> rope = Instantiate(m_RopeTemplate, transform().Position(), Quaternion(1, 0, 0, 0))->Get<SwingRope>();
    rope->transform().SetParent(transform(), true); // keeps its size and rotation: apes whirl the same on small, large and rotated slings
    while (std::ranges::any_of(m_Ropes, [&](const auto& other) { return other.second->slot == rope->slot; }))
        ++rope->slot;
    m_Ropes[player.PlayerID] = rope;
    rope->AttachPlayer(player, useFakeRope, rotateDefaultDirection ? m_InitialRotation : ESwingSlingRotation::Auto);
    if (m_VisualAnim && !useFakeRope)
        m_VisualAnim->SetBool("Swing", true);
}

void SwingSling::ReattachPlayer(SwingPlayer& player)
{
    if (const Ref<SwingRope> rope = RopeOf(player))
        rope->ReattachPlayer();
    else
        D::GameError("Reattach failed");
}

void SwingSling::ReleasePlayer(SwingPlayer& player)
{
    const Ref<SwingRope> rope = RopeOf(player);
    if (!rope)
        return;
    m_Ropes.erase(player.PlayerID);
    rope->ReleasePlayer();
    if (m_VisualAnim && m_Ropes.empty()) {
        m_VisualAnim->SetBool("Swing", false);
        m_VisualAnim->SetTrigger("Spring");
    }
}

void SwingSling::PlayPlayerParticles(const SwingPlayer& player)
{
    constexpr float pulse = .3f; // seconds
    if (!m_AttachParticles || Time::game < m_GlowsUntil)
        return;
    m_GlowsUntil = Time::game + pulse;
    m_AttachParticles->SetPlayerColor(player);
    m_AttachParticles->Play();
}

void PlayerColliderAttachedToSlingCondition::SetConditionFulfilled(bool remainFulfilled, Ref<SceneObject> triggeringObject,
                                                                   bool forcedFulfill)
{
    const Ref<SwingPlayer> player = triggeringObject ? triggeringObject->InParents<SwingPlayer>() : nullptr;
    if (player && m_Sling && m_Sling->HasPlayer(*player))
        PlayerColliderCondition::SetConditionFulfilled(remainFulfilled, triggeringObject, forcedFulfill);
}
