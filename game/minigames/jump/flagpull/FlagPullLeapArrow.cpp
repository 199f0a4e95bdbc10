#include "FlagPullLeapArrow.h"
#include "FlagObject.h"
#include "game/characters/PlayerRenderers.h"

REGISTER(FlagPullLeapArrow)

void FlagPullLeapArrow::OnFirstFrame()
{
    WobbleLeapArrow::OnFirstFrame();
    m_Shine->Get<PlayerColoredRenderer>()->SetPlayer(m_Player->playerData);
    m_Size = m_Shine->transform().LocalScale();
}

// Ends the arrow shortly before the ring, because nobody would see it behind the ring.
void FlagPullLeapArrow::EndBefore(Vector3 ring)
{
    constexpr float clear = 1.15f, step = .001f; // metres from the ring's middle; seconds
    ring.z = m_Arrow->Position().z;
    for (float seconds = m_LeapTime - step; seconds > step && glm::distance(m_Arrow->Position(), ring) < clear; seconds -= step)
        PointTo(seconds);
}

void FlagPullLeapArrow::OnAfterFrame()
{
    constexpr float elsewhere = .6f; // scale of an arrow that doesn't lead to a ring
    const auto ringIn = [&](float seconds) { return MayLeap() ? m_Player.As<FlagPullPlayer>()->RingAhead(seconds) : nullptr; };
    const Ref<FlagRing> ring = ringIn(0);
    const float size = ring ? 1 : elsewhere;
    transform().SetLocalScale(Vector3(size));
    WobbleLeapArrow::OnAfterFrame();
    if (ring && !ring->Holder()) // a player who holds the ring may have pulled it past the arrow
        EndBefore(ring->Middle());

    constexpr float thumb = .25f, late = .35f; // seconds: the fastest reaction to the shine, and a slow one
    const Ref<FlagRing> next = ringIn(thumb);
    const bool isFree = next && !next->Holder() && ringIn(late) == next;
    m_Shine->SetActive(isFree);
    if (!isFree)
        return;
    // The shine pulses. Metres behind the ring; radians per second; share of its size by which it grows.
    constexpr float behind = .1f, quickness = 12, most = .15f;
    const float beat = most * std::abs(std::sin(static_cast<float>(Time::game) * quickness));
    m_Shine->transform().SetLocalScale(m_Size * ((1 + beat) / size));
    m_Shine->transform().SetPosition(next->Middle() + Forward * behind);
    m_Shine->transform().SetRotation(LookRotation(-Forward));
}
