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

// It points at the ring: behind that nobody would see it.
void FlagPullLeapSign::EndBefore(Vector3 ring)
{
    constexpr float clear = 1.15f; // metres from the ring's middle
    ring.z = m_Arrow->Position().z;
    if (glm::distance(m_Arrow->Position(), ring) >= clear)
        return;
    const Vector3 way = Normalize(ring - m_Arrow->Position());
    m_Arrow->SetPosition(ring - way * clear);
    m_Arrow->SetRotation(LookRotation(-Forward, way));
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
