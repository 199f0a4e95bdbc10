#include "PainterPickupHoldSteal.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(PainterPickupHoldSteal)

// The ape is shown turned towards the camera, but the bucket is not. So the nearer hand holds the bucket, and takes it before the other
// hand lets go.
void PainterPickupHoldSteal::OnAfterFrame()
{
    constexpr Vector3 middleOfHandle{0, .24f, .48f};
    constexpr float speed = 8; // how much `m_LeftHolds` and `m_RightHolds` change per second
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
    const Vector3 seen = HandTargetFor(handle);
    m_Left.Reach(seen, m_LeftHolds);
    m_Right.Reach(seen, m_RightHolds);
}
