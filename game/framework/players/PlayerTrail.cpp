#include "PlayerTrail.h"
#include "game/characters/PlayerAvatarView.h"
#include "ServerPlayer.h"

REGISTER(PlayerTrail)

void PlayerTrail::OnFirstFrame()
{
    m_Player = object->InParents<ServerPlayer>();
    m_Ribbon = object->Get<TrailRenderer>();
    transform().SetParent(m_Player->VisualsCenter, false);
    m_Ribbon->startColor = m_Player->avatarInfo->AvatarColor().WithAlpha(.8f);
    m_Ribbon->endColor = m_Player->avatarInfo->AvatarColor().WithAlpha(0);
    m_Ribbon->Clear();
}

// Draws no ribbon between two teleport doors, nor to the position where the player waits for the game to begin.
void PlayerTrail::OnFrame()
{
    if (m_Player->IsTeleporting() || !m_Player->CurrentState())
        m_Ribbon->Clear();
    transform().SetPosition(m_Player->VisualsCenter->Position() + m_Player->AvatarView->DrawOffset); // where the ape is drawn
}
