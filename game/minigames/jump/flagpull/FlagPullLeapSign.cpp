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

// Its head points at the ring: behind that nobody would see it.
void FlagPullLeapSign::EndBefore(Vector3 ring)
{
    constexpr float clear = 1.15f, apart = .45f; // metres: from the ring's middle; between a dot and the head
    Transform& head = m_Marks.back()->transform();
    ring.z = head.Position().z;
    const auto isNear = [&](const Ref<SceneObject>& mark) { return glm::distance(mark->transform().Position(), ring) < clear; };
    const auto reaches = std::ranges::find_if(m_Marks, isNear);
    if (reaches == m_Marks.end())
        return;
    const Vector3 last = (reaches == m_Marks.begin() ? *reaches : *std::prev(reaches))->transform().Position();
    const Vector3 way = Normalize(ring - last);
    head.SetPosition(ring - way * clear);
    head.SetRotation(LookRotation(-Forward, way));
    for (auto mark = m_Marks.begin(); mark != std::prev(m_Marks.end()); ++mark)
        (*mark)->SetActive(mark < reaches && glm::distance((*mark)->transform().Position(), head.Position()) > apart);
}

void FlagPullLeapSign::OnAfterFrame()
{
    constexpr float elsewhere = .6f; // as large as a way to a ring
    const Ref<FlagRing> ring = MayLeap() ? m_Player.As<FlagPullPlayer>()->RingAhead() : nullptr;
    transform().SetLocalScale(Vector3(ring ? 1 : elsewhere));
    WobbleLeapSign::OnAfterFrame();
    if (ring)
        EndBefore(ring->Middle());
    const bool isFree = ring && !ring->Holder();
    m_Shine->SetActive(isFree);
    if (!isFree)
        return;
    constexpr float behind = .1f, quickness = 12, most = .15f; // metres; radians a second; of its size
    const float beat = most * std::abs(std::sin(static_cast<float>(Time::game) * quickness));
    m_Shine->transform().SetLocalScale(m_Size * (1 + beat));
    m_Shine->transform().SetPosition(ring->Middle() + Forward * behind);
    m_Shine->transform().SetRotation(LookRotation(-Forward));
}
