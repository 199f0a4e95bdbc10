#include "FlagPullLeapSign.h"
#include "FlagObject.h"
#include "game/characters/PlayerRenderers.h"

REGISTER(FlagPullLeapSign)

void FlagPullLeapSign::OnFirstFrame()
{
    WobbleLeapSign::OnFirstFrame();
    m_Shine->Get<PlayerColoredRenderer>()->SetPlayer(m_Player->playerData);
}

void FlagPullLeapSign::OnAfterFrame()
{
    WobbleLeapSign::OnAfterFrame();
    const bool flies = m_Player->PlayerInputEnabled && m_Player->IsInState(WobbleJumpPlayer::EPlayerState::IN_AIR);
    const Ref<FlagRing> ring = flies || MayLeap() ? m_Player.As<FlagPullPlayer>()->RingAhead() : nullptr;
    m_Shine->SetActive(ring != nullptr);
    if (!ring)
        return;
    constexpr float behind = .1f; // metres
    m_Shine->transform().SetPosition(ring->Middle() + Forward * behind);
    m_Shine->transform().SetRotation(LookRotation(-Forward));
}
