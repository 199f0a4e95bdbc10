#include "WobbleLeapSign.h"
#include "game/characters/PlayerRenderers.h"

REGISTER(WobbleLeapSign)

void WobbleLeapSign::OnFirstFrame()
{
    m_Player = object->InParents<WobbleJumpPlayer>();
    for (const Ref<SceneObject>& mark : m_Marks)
        mark->Get<PlayerColoredRenderer>()->SetPlayer(m_Player->playerData);
}

// Who hangs on something has other things to watch.
bool WobbleLeapSign::MayLeap() const
{
    return m_Player->AvatarView->RenderersEnabled() && m_Player->PlayerInputEnabled && !m_Player->IsFrozen() &&
           m_Player->IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND) && m_Player->GetShootDirection().y > 0 &&
           m_Player->Wobbler()->SurfaceNormal().y > .5f;
}

// Arrows of two partners who stand close would lie on each other: one of them reaches farther.
float WobbleLeapSign::Stretch() const
{
    constexpr float close = 2.3f, apart = 2.7f; // metres
    const Vector3 place = m_Player->Puppet->Pelvis()->Position();
    float stretch = 1;
    m_Player->sceneContext->PlayerManager()->ForEach([&](const ServerPlayer& other) {
        if (other.Team == m_Player->Team && other.PlayerID < m_Player->PlayerID)
            stretch += m_Longer * InverseLerp(apart, close, glm::distance(other.Puppet->Pelvis()->Position(), place));
    });
    return stretch;
}

void WobbleLeapSign::OnAfterFrame()
{
    constexpr float behind = .6f; // metres: no mark covers a face
    const bool mayLeap = MayLeap();
    Vector3 last = m_Player->Puppet->Pelvis()->transform().Position() + Forward * behind;
    const Vector3 from = last;
    const float apart = mayLeap ? m_Apart * Stretch() : 0;
    for (size_t i = 0; i < m_Marks.size(); ++i) {
        m_Marks[i]->SetActive(mayLeap);
        if (!mayLeap)
            continue;
        const Vector3 place = m_Player->InLeap(from, m_Clear + apart * static_cast<float>(i));
        m_Marks[i]->transform().SetPosition(place);
        m_Marks[i]->transform().SetRotation(LookRotation(-Forward, place - std::exchange(last, place)));
    }
}
