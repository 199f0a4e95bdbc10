#include "WobbleLeapArrow.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/characters/PlayerRenderers.h"
#include "game/framework/players/ServerPlayerManager.h"

REGISTER(WobbleLeapArrow)

void WobbleLeapArrow::OnFirstFrame()
{
    m_Player = object->InParents<WobbleJumpPlayer>();
    m_Arrow->object->Get<PlayerColoredRenderer>()->SetPlayer(m_Player->playerData);
}

// Whether to show the arrow. Apes that cling to a wall or hang from a ceiling have none, because their players have other things to watch.
bool WobbleLeapArrow::MayLeap() const
{
    return m_Player->AvatarView->RenderersEnabled() && m_Player->PlayerInputEnabled && !m_Player->IsFrozen() &&
           m_Player->IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND) && m_Player->GetShootDirection().y > 0 &&
           m_Player->Wobbler()->SurfaceNormal().y > .5f;
}

// Stretches the arrow of one of two teammates who stand close together, so that their arrows don't overlap.
float WobbleLeapArrow::Stretch() const
{
    constexpr float close = 2.3f, apart = 2.7f; // metres
    const Vector3 place = m_Player->Puppet->Pelvis()->Position();
    float stretch = 1;
    m_Player->sceneContext->PlayerManager()->ForEach([&](const ServerPlayer& other) {
        if (other.Team == m_Player->Team && other.PlayerID < m_Player->PlayerID)
            stretch += m_Stretch * InverseLerp(apart, close, glm::distance(other.Puppet->Pelvis()->Position(), place));
    });
    return stretch;
}

void WobbleLeapArrow::PointTo(float seconds)
{
    constexpr float behind = .6f; // metres behind the ape, so that the arrow covers no face
    const Vector3 from = m_Player->Puppet->Pelvis()->transform().Position() + Forward * behind;
    const Vector3 place = m_Player->InLeap(from, seconds);
    m_Arrow->SetPosition(place);
    m_Arrow->SetRotation(LookRotation(-Forward, place - from));
}

void WobbleLeapArrow::OnAfterFrame()
{
    const bool mayLeap = MayLeap();
    m_Arrow->object->SetActive(mayLeap);
    if (mayLeap)
        PointTo(m_LeapTime * Stretch());
}
