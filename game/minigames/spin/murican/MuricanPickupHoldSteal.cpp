#include "MuricanPickupHoldSteal.h"
#include "game/fx/ParticleHelper.h"

REGISTER(MuricanPickupHoldSteal)

// Whichever way it runs, the hands are on the left and the right of the ball as we see it, and the arms behind the head: before it they
// would hide the face.
void MuricanPickupHoldSteal::OnAfterFrame()
{
    m_Left.Relax();
    m_Right.Relax();
    if (!HasObject())
        return;
    constexpr float beside = .55f, behind = .45f; // metres from the ball's middle
    const Vector3 ball = GetObjectPos(), toCamera = ParticleHelper::ToCamera(ball), middle = SeenAt(ball) - toCamera * behind;
    const Vector3 across = Normalize(glm::cross(Up, toCamera)) * beside;
    const bool isLeftFirst = glm::dot(m_Right.Shoulder() - m_Left.Shoulder(), across) > 0;
    (isLeftFirst ? m_Left : m_Right).Reach(middle - across);
    (isLeftFirst ? m_Right : m_Left).Reach(middle + across);
}
