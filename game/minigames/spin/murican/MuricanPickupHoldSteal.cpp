#include "MuricanPickupHoldSteal.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/fx/ParticleHelper.h"

REGISTER(MuricanPickupHoldSteal)

void MuricanPickupHoldSteal::OnFirstFrame()
{
    m_Player = object->Get<ServerPlayer>();
    m_Left = RubberArm(*m_Player->Puppet, true);
    m_Right = RubberArm(*m_Player->Puppet, false);
}

// Whichever way it runs, the hands are on the left and the right of the ball as we see it, and the arms behind the head: before it they would
// hide the face.
void MuricanPickupHoldSteal::OnAfterFrame()
{
    m_Left.Relax();
    m_Right.Relax();
    if (!HasObject())
        return;
    constexpr float beside = .55f, behind = .45f; // metres from the ball's middle
    const Vector3 ball = GetObjectPos(), toCamera = ParticleHelper::ToCamera(ball), aside = m_Player->AvatarView->Aside;
    const Vector3 middle = ball + toCamera * (glm::length(aside) - behind) - aside;
    const Vector3 across = Normalize(glm::cross(Up, toCamera)) * beside;
    const bool isLeftFirst = glm::dot(m_Right.Shoulder() - m_Left.Shoulder(), across) > 0;
    (isLeftFirst ? m_Left : m_Right).Reach(middle - across);
    (isLeftFirst ? m_Right : m_Left).Reach(middle + across);
}
