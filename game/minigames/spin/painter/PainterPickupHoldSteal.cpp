#include "PainterPickupHoldSteal.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/fx/ParticleHelper.h"
#include "PainterPlayer.h"

REGISTER(PainterPickupHoldSteal)

void PainterPickupHoldSteal::OnFirstFrame()
{
    m_Player = object->Get<PainterPlayer>();
    m_Left = RubberArm(*m_Player->Puppet, true);
    m_Right = RubberArm(*m_Player->Puppet, false);
}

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
    const Vector3 aside = m_Player->AvatarView->Aside;
    const Vector3 seen = handle + ParticleHelper::ToCamera(handle) * glm::length(aside) - aside;
    m_Left.Reach(seen, m_LeftHolds);
    m_Right.Reach(seen, m_RightHolds);
}
