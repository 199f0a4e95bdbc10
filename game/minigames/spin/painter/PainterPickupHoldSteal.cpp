#include "PainterPickupHoldSteal.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(PainterPickupHoldSteal)

// The ape is seen turned to us, and the bucket is not: whichever hand is nearer holds it, and takes it before the other lets go.
void PainterPickupHoldSteal::OnAfterFrame()
{
    constexpr Vector3 middleOfHandle{0, .24f, .48f};
    constexpr float speed = 8; // arms a second
    const bool holds = HasObject() && !m_ObjectJumpCoroutine.IsActive();
    const Vector3 handle = holds ? m_Object->transform().ToWorldPoint(middleOfHandle) : Vector3(0);
    const bool isLeft = holds && m_Player->VisualsRoot()->ToLocalPoint(handle).x < 0;
    const bool left = holds && (isLeft || m_RightHolds < 1), right = holds && (!isLeft || m_LeftHolds < 1);
    m_LeftHolds = MoveTowards(m_LeftHolds, left ? 1 : 0, speed * Time::delta);
    m_RightHolds = MoveTowards(m_RightHolds, right ? 1 : 0, speed * Time::delta);
    m_Left.Relax();
    m_Right.Relax();
    if (!holds)
        return;
    const Vector3 seen = SeenAt(handle);
    m_Left.Reach(seen, m_LeftHolds);
    m_Right.Reach(seen, m_RightHolds);
}
