#include "FlagPullLeapSign.h"
#include "FlagObject.h"
#include "game/characters/PlayerRenderers.h"

REGISTER(FlagPullLeapSign)

void FlagPullLeapSign::OnFirstFrame()
{
    WobbleLeapSign::OnFirstFrame();
    m_Shine->Get<PlayerColoredRenderer>()->SetPlayer(m_Player->playerData);
    m_Size = m_Shine->transform().LocalScale();
}

// Behind the ring nobody would see it: it stops where the leap comes near.
void FlagPullLeapSign::EndBefore(Vector3 ring)
{
    constexpr float clear = 1.15f, step = .001f; // metres from the ring's middle; seconds
    ring.z = m_Arrow->Position().z;
    for (float seconds = m_Clear - step; seconds > step && glm::distance(m_Arrow->Position(), ring) < clear; seconds -= step)
        PointTo(seconds);
}

void FlagPullLeapSign::OnAfterFrame()
{
    constexpr float elsewhere = .6f; // as large as a way to a ring
    const Ref<FlagRing> ring = MayLeap() ? m_Player.As<FlagPullPlayer>()->RingAhead() : nullptr;
    transform().SetLocalScale(Vector3(ring ? 1 : elsewhere));
    WobbleLeapSign::OnAfterFrame();
    const bool isFree = ring && !ring->Holder();
    m_Shine->SetActive(isFree);
    if (!isFree) // whoever holds it may have pulled it past the arrow
        return;
    EndBefore(ring->Middle());
    constexpr float behind = .1f, quickness = 12, most = .15f; // metres; radians a second; of its size
    const float beat = most * std::abs(std::sin(static_cast<float>(Time::game) * quickness));
    m_Shine->transform().SetLocalScale(m_Size * (1 + beat));
    m_Shine->transform().SetPosition(ring->Middle() + Forward * behind);
    m_Shine->transform().SetRotation(LookRotation(-Forward));
}
